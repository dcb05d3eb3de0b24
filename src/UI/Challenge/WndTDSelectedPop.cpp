/*
 * Lets the player choose a difficulty for one wave mode and then starts a run or sweeps it. The
 * mode is fixed when the window is built, and its WaveModeInfo supplies the texts, privileges,
 * messages and start function. Both buttons check the selection and the tries. A sweep passes
 * further checks before its request is sent, and its reply updates the shared counters and lists
 * the rewards.
 */
#include "UI/Challenge/WndTDSelectedPop.h"

#include "ClientData/Tables/VipPrivileges.h"
#include "Global/Device/AudioMgr.h"
#include "Global/State/GlobalData.h"
#include "Global/State/ThePlayer.h"
#include "Global/Text/LangMgr.h"
#include "Global/View/ItemTexts.h"
#include "Global/View/Tips.h"
#include "Protocol/Stages/WaveStart.h"
#include "UI/Challenge/Challenges.h"
#include "UI/Teach/CellTeach.h"
#include "core/registry.h"
#include "platform/ui/containers.h"
#include "platform/ui/widgets.h"

SCP_METHODS(WndTDSelectedPop, onStart, onQuickStart)

namespace {
OFFER(WndTDSelectedPop, onOpenWnd, isExist, getPosition, getBtnLeadPos)

constexpr struct {
  const char *levelKey, *box, *picture, *lockTip;
} difficulties[] = {{"_nomal", "checkSimpleMode", "imgType1", "ttfSimpleDes"},
                    {"_hard", "checkNormalMode", "imgType2", "ttfNormalDes"},
                    {"_incubus", "checkDifficultMode", "imgType3", "ttfDifficultDes"},
                    {"_hell", "checkHardMode", "imgType4", "ttfHardDes"}};

struct LastOpening {
  int type = WaveModeInfo::Endless;
};
}  // namespace

void WndTDSelectedPop::onOpenWnd(const Value& type) {
  // This is a reference into data kept for the login, so the assignment below also remembers the
  // type for an opening without one. A type other than Dodge opens the endless mode.
  int& last = loginPart<LastOpening>().type;
  last = type.integerOr(last);
  open(last == WaveModeInfo::Dodge ? WaveModeInfo::dodge : WaveModeInfo::endless);
}

void WndTDSelectedPop::onOpen() {
  regOne<&WndTDSelectedPop::parseSweep>(m_mode.sweepOk);
  setText("txtTitle", LangMgr::get(m_mode.nameKey));
  showDifficulties();
  // An empty text for the sweep privilege means that sweeping isn't offered. The start button then
  // moves to the middle of the panel and keeps its height.
  if (VipProcess::getShowText(m_mode.sweepPrivilege).show.empty()) {
    show("btnQuickStart", false);
    HXUIElement& start = child("btnStart");
    start.setPosition({child("conPanel").getContentSize().w / 2, start.getPosition().y});
  }
  CellTeach::nextTeach();
}

/// Locks those above the player's level, and selects the hardest of the others.
void WndTDSelectedPop::showDifficulties() {
  for (int index = 0; const auto& each : difficulties) {
    // Each difficulty has its own key, made of the mode's feature and a suffix, such as
    // "TDChallengeDekaron_hard".
    const int level = Challenges::openLevel(std::string(m_mode.feature) + each.levelKey);
    const bool isLocked = ThePlayer::level() < level;
    child(each.box).setTouchEnable(!isLocked);
    child<HXUIImage>(each.picture).setGrayRender(isLocked);
    setText(each.lockTip, LangMgr::format("TEXT_CHALLENGE_OPENLEVEL", level));
    show(each.lockTip, isLocked);
    // Each open difficulty replaces the selection before it, so the last one stays. At level 25,
    // with opening levels 10, 20, 30 and 40, index 0 and then 1 is set, which makes difficulty 2.
    if (!isLocked) child<HXUICheckBoxGroup>("checkGroupOfMode").setCheckIndex(index);
    ++index;
  }
}

int WndTDSelectedPop::difficulty() const {
  return child<HXUICheckBoxGroup>("checkGroupOfMode").getCheckIndex() + 1;
}

bool WndTDSelectedPop::chkDifficulty() const {
  if (difficulty() == 0) Tips::ask(LangMgr::get("TEXT_CHALLENGE_TDTYPE"));
  return difficulty() > 0;
}

void WndTDSelectedPop::onStart() {
  if (!chkDifficulty()) return;
  if (m_mode.tries() <= 0)
    VipProcess::doShowTip(m_mode.triesPrivilege);
  else
    m_mode.start(difficulty());
}

void WndTDSelectedPop::onQuickStart() {
  AudioMgr::playClick();
  if (!chkDifficulty()) return;
  if (m_mode.tries() <= 0)
    Tips::tell(LangMgr::get(m_mode.doneKey));
  else
    VipProcess::doVipRaidsTD(m_mode.sweepPrivilege, callback<&WndTDSelectedPop::chkVipRaids>(this));
}

void WndTDSelectedPop::chkVipRaids() {
  if (Challenges::chkSweepTickets(m_mode.sweepPrivilege)) send(m_mode.sweep, {{"nDifficulty", difficulty()}});
}

void WndTDSelectedPop::parseSweep(const Table& reply) {
  if (m_mode.type == WaveModeInfo::Endless) GlobalFunc::updateWndStuff();
  // The try is taken off here, since the count isn't read from the reply. Tickets left and the
  // price of the next sweep do come from it, and must be stored for the next ticket check.
  m_mode.setTries(m_mode.tries() - 1);
  Challenges::setCounter("RaidsVolume", reply["nRaidsVolume"]);
  m_mode.setSweepCost(reply["nRaidsVolumeNext"]);
  std::string text = LangMgr::get("TEXT_TDRAIDS_REWARDS");
  for (int i = 1; i <= reply["vsItemName"].table().length(); ++i)
    text +=
        LangMgr::format("TEXT_TDRAIDS_REWARD", reply["vsItemName"][i], reply["vnItemNum"][i].integerOr(0));
  Tips::ask(text);
}
