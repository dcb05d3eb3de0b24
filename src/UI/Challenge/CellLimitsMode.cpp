#include "UI/Challenge/CellLimitsMode.h"

#include "ClientData/Tables/VipPrivileges.h"
#include "Global/Device/AudioMgr.h"
#include "Global/State/GlobalData.h"
#include "Global/Text/LangMgr.h"
#include "Global/View/Tips.h"
#include "Protocol/ProtocolDefine.h"
#include "Protocol/Stages/LimitsStart.h"
#include "UI/Challenge/Challenges.h"
#include "UI/Challenge/WndOpenLimitsMode.h"
#include "UI/Stages/StageChecks.h"
#include "platform/ui/widgets.h"

SCP_METHODS(CellLimitsMode, gotoTD, gotoQuickTD)
SCP_METHODS(CellTDReward)

namespace {
constexpr int gap = 5;  // behind a reward's icon and its count

struct Difficulty {
  const char *word, *ground;
};
constexpr Difficulty difficulties[] = {
    {"challenge/text_putong_160.png", "common/other/bg_label_green_160.png"},
    {"challenge/text_kunnan_160.png", "common/other/bg_label_blue_160.png"},
    {"challenge/text_emeng_160.png", "common/other/bg_label_purple_160.png"},
    {"challenge/text_diyu_160.png", "common/other/bg_label_orange_160.png"}};

/// An unknown one looks like the hardest.
const Difficulty& lookOf(int difficulty) {
  constexpr int hardest = std::size(difficulties);
  return difficulties[(difficulty >= 1 && difficulty < hardest ? difficulty : hardest) - 1];
}

bool chkTries() {
  const bool hasTries = Challenges::counter("TdUltimateNum").integerOr(0) > 0;
  if (!hasTries) Tips::ask(LangMgr::get("TEXT_CHALLENGE_TDDONE"));
  return hasTries;
}

bool chkStamina() {
  return StageChecks::chkStamina(playerRecord("TDUltimate").get("QuickMobility").integerOr(0));
}
}  // namespace

void CellLimitsMode::updateUICell() {
  const Record& challenge = record();
  const Difficulty& look = lookOf(challenge.get("Difficulty").integerOr(0));
  child<HXUIImage>("imgChanllengeType").setFile(look.word);
  child<HXUIImage>("imgDifficultyBg").setFile(look.ground);
  setText("ttfTypeName", challenge.get("Title"));
  setText("ttfTypeDescribe", challenge.get("Remark"));
  setText("ttfRewardExplain", LangMgr::get("TEXT_CHALLENGE_REWARDEXPLAIN"));
  setText("freeContentReward", rewardText());
  updateBtnState(challenge.get("IsFinish").truthy());
}

std::string CellLimitsMode::rewardText() const {
  const WndOpenLimitsMode* window = parent<WndOpenLimitsMode>();
  std::string text;
  for (const Value& award : record().get("AwardItemList").itemsOrNone()) {
    const int count = award["m_nItemCount"].integerOr(0);
    text += LangMgr::format("TEXT_CHALLENGE_FREECONTENT", award["m_sItemIcon"], gap, count, gap);
    if (!window || !window->earnsBonus(award["m_nItemId"])) continue;
    const VipProcess::ShowText bonus =
        VipProcess::getShowText(VipProcess::VIPPRIVILAGE_YONGQIJIACHENG, count);
    text += LangMgr::format("OPENLITIMIS_EXTRACOURAGE", int{bonus.color.r}, int{bonus.color.g},
                            int{bonus.color.b}, bonus.show);
  }
  return text;
}

void CellLimitsMode::updateBtnState(bool isFinished) {
  show("imgHasGetReward", isFinished);
  show("imgGetRewardBg", isFinished);
  show("btnGotoTD", !isFinished);
  show("btnQuickTD", !isFinished);
}

void CellLimitsMode::gotoTD() {
  LimitsStart::choose(record().get("DataIndex").integer(), record().get("PointsId").integerOr(0));
  AudioMgr::playClick();
  if (chkTries() && chkStamina())
    Tips::ask(LangMgr::format("TEXT_CHALLENGE_BRGINTDCOPY", record().get("PointsName")),
              callback(this, [] { beginToTD(); }));
}

void CellLimitsMode::beginToTD() {
  AudioMgr::playEffectMusic(GlobalDefine::tAudioDefine::BUTTON_ENTER_GAME, false);
  LimitsStart::request();
}

void CellLimitsMode::gotoQuickTD() {
  AudioMgr::playClick();
  if (chkTries())
    VipProcess::doVipRaidsTD(VipProcess::VIPPRIVILAGE_ENDJIXIAN,
                             callback<&CellLimitsMode::chkVipRaids>(this));
}

void CellLimitsMode::chkVipRaids() {
  if (!m_root || !Challenges::chkSweepTickets(VipProcess::VIPPRIVILAGE_ENDJIXIAN) || !chkStamina()) return;
  ask(ProtocolDefine::TDDEKARON_QuickFinishUltimate, {{"nNumber", root().getTag()}},
      [this](const Table& reply) { parse_TDDEKARON_QuickFinishUltimateOk(reply); });
}

void CellLimitsMode::parse_TDDEKARON_QuickFinishUltimateOk(const Table& reply) {
  Record& player = playerRecord("PlayerInfoBase");
  player.set("PlayerTickets", reply["nRestTicket"]);
  player.set("PlayerMobility", reply["nRestMobility"]);
  Challenges::setCounter("TdUltimateNum", reply["nRestTimes"]);
  Challenges::setCounter("MedalForValorCount", reply["nCourage"]);
  Challenges::setCounter("RaidsVolume", reply["nRaidsVolume"]);
  record().set("IsFinish", true);
  updateUICell();

  const auto then = callback<&WndOpenLimitsMode::updateWndStuff>();  // a reward may be a courage token
  const Table& icons = reply["vsItemIcon"].table();
  if (icons.empty()) {
    then();
    return;
  }
  std::string text = LangMgr::get("TEXT_CHALLENGE_GETREWARDCONTENTS");
  for (int i = 1; i <= icons.length(); ++i)
    text +=
        LangMgr::format("TEXT_CHALLENGE_GETREWARDS", icons[i], gap, reply["vnItemNum"][i].integerOr(0), gap);
  Tips::tell(text, then);
}

void CellTDReward::updateUICell() {
  if (m_tDataIn.isNil()) return;
  child<HXUIImage>("imgReward").setFile(record().get("ItemIcon").textOr(""));
  setText("atlasFontReward", std::string("+").append(record().get("ItemCount").toText()));
}
