#include "UI/Results/WndBattleFailed.h"

#include <set>

#include "Battle/BattleDefine.h"
#include "Battle/World/SpriteManage.h"
#include "Global/Config/Config.h"
#include "Global/Device/AudioMgr.h"
#include "Global/Device/PlatformCheck.h"
#include "Global/State/BattleMode.h"
#include "Global/State/GlobalData.h"
#include "Global/State/ThePlayer.h"
#include "Global/Text/Text.h"
#include "Protocol/Stages/ProtocolProcessorBattleRelate.h"
#include "UI/Biobase/WndBiobase.h"
#include "core/random.h"
#include "platform/ui/widgets.h"

SCP_METHODS(WndBattleFailed, onEquipment, onSkill)

namespace {
/// Levels, and the places among the open entries of those that have been put first at that level.
struct ForcedTips : std::set<std::pair<int, int>> {};

/// Once a store's reviewer has been here, the tip on VIP levels stays away.
Ref<Table> configuredTips() {
  constexpr int vipTip = 4;
  static bool hidesVip = false;
  hidesVip = hidesVip || GlobalFunc::chkNotNeedVip();
  const Ref<Table> entries = listOf(Config::get("m_tCombatUpList").table().items());
  if (hidesVip && entries->length() >= vipTip) entries->removeAt(vipTip);
  return entries;
}

/// "5-9,1" or "12": the levels for which a tip is meant, and how much it insists.
struct LevelRule {
  enum Flag { FirstOnce = 1, AlwaysFirst = 2 };
  explicit LevelRule(std::string_view text) {
    const auto parts = Util::Split(text, ",");
    const auto levels = Util::Split(parts.empty() ? "" : parts[0], "-");
    low = numberAt(levels, 0, -1);
    high = numberAt(levels, 1, low);
    flag = numberAt(parts, 1, 0);
  }
  static int numberAt(const std::vector<std::string>& texts, size_t place, int otherwise) {
    return place < texts.size() ? Value(texts[place]).toNumber().integerOr(otherwise) : otherwise;
  }
  int low, high, flag;
};
}  // namespace

void WndBattleFailed::onOpenWnd(std::string_view sMsg) {
  if (isExist()) return;
  endControls();
  whileInBattle(1.5, [message = std::string(sMsg)] {
    if (!isExist()) open(message);
  });
}

/// The layout reveals its parts by itself.
void WndBattleFailed::onOpen() {
  AudioMgr::stopBackgroundMusic();
  AudioMgr::playEffectMusic(GlobalDefine::tAudioDefine::EFFECT_FIGHT_LOSE, false);
  show("btnAgain", canPlayAgain());
  if (!canPlayAgain())
    child("btnBackTown").setRelativePosition({0.5, child("btnBackTown").getRelativePosition().y});
  if (SpriteManage::getCurBattleMode() == BT_MODE_BIO) WndBiobase::noteDefeat();
  showTips(getCombatUpList(*configuredTips(), ThePlayer::level()));
  setText("ttfTipOther", m_sMsg);
}

std::vector<WndBattleFailed::Tip> WndBattleFailed::getCombatUpList(const Table& entries, int level) {
  std::vector<Tip> tips;
  auto& forcedBefore = loginPart<ForcedTips>();
  int place = 0;
  for (const Value& entry : entries.items()) {
    if (const std::string feature = entry["sOpenStatus"].textOr("");
        !feature.empty() && !GlobalData.isOpen(feature))
      continue;
    ++place;
    for (const std::string& segment : Util::Split(entry["sLevelInfo"].textOr(""), "|")) {
      const LevelRule rule(segment);
      if (level < rule.low || level > rule.high) continue;
      const bool isForced = rule.flag == LevelRule::AlwaysFirst ||
                            (rule.flag == LevelRule::FirstOnce && !forcedBefore.contains({level, place}));
      if (isForced) forcedBefore.insert({level, place});
      tips.insert(isForced ? tips.begin() : tips.end(), {entry, isForced});
    }
  }
  return tips;
}

void WndBattleFailed::showTips(const std::vector<Tip>& tips) {
  const int last = static_cast<int>(tips.size()) - 1;
  if (last < 0) return;
  show("ttfTip");
  const int left = tips[0].isForced || last == 0 ? 0 : Random::whole(0, last);
  m_left = showTip("Left", tips[left]);
  if (last == 0) return child("conLeft").setRelativePosition({0.5, child("conLeft").getRelativePosition().y});
  const bool drawsRight = tips[0].isForced && !tips[1].isForced;
  m_right = showTip("Right", tips[drawsRight ? Random::whole(1, last) : left < last ? left + 1 : left - 1]);
}

Value WndBattleFailed::showTip(const std::string& side, const Tip& tip) {
  show("con" + side);
  child<HXUIImage>("img" + side + "BG").setFile(tip.entry["sFileBG"].text());
  child<HXUIImage>("img" + side + "Text1").setFile(tip.entry["sFileText"].text());
  return tip.entry;
}

/// To the town, where the window opens that helps.
void WndBattleFailed::follow(const Value& entry) {
  if (!chkClickInterval(3)) return;
  AudioMgr::playClick();
  PopupEntry help = popupOf(entry["sClickTab"].toText() + ":" + entry["sClickFunc"].toText());
  help.fChkFinish = waitForWindow(entry["sChkExist"].text()).fChkFinish;
  GlobalFuncOrder::reSetRecord();
  GlobalFuncOrder::insertRecord(std::move(help));
  ProtocolProcessorBattleRelate::queueBetterEquipment(false);
  GlobalFuncOrder::startRecord(true);
}
