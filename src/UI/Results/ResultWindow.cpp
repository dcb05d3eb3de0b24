#include "UI/Results/ResultWindow.h"

#include "Battle/Rules/PassPointStatistics.h"
#include "Battle/World/GameControllBase.h"
#include "Battle/World/SpriteManage.h"
#include "Battle/World/World.h"
#include "Global/Device/AudioMgr.h"
#include "Global/Device/PlatformCheck.h"
#include "Global/Scene/PopupQueue.h"
#include "Global/State/BattleMode.h"
#include "Global/Text/LangMgr.h"
#include "Global/Util/Timer.h"
#include "Global/View/WinAction.h"
#include "UI/BattleHud/WndBattlePause.h"
#include "UI/Challenge/CellLimitsMode.h"
#include "UI/Elite/WndElite.h"
#include "UI/Item/CellEquipment.h"
#include "UI/Item/WndPopupBox.h"
#include "UI/Stages/WndPointDetail.h"
#include "UI/Treasure/WndTreasurePop.h"
#include "platform/ui/containers.h"
#include "platform/ui/widgets.h"

SCP_METHODS(ResultWindow, onExperienceTick, onBackTown, onAgain)

namespace {
/// A result covers the pause window, and its buttons need a battle that runs.
void endPause() {
  if (WndBattlePause::isExist()) WndBattlePause::instance()->dismiss(GlobalDefine::MsgBoxRet::RET_CONFIRM);
}

/// Who starts the last battle of the running mode anew, and takes the reply; null where nobody does.
std::function<void()> starter() {
  switch (SpriteManage::getCurBattleMode()) {
    case BT_MODE_NORMAL:
      return WndPointDetail::_gotoBattle;
    case BT_MODE_ELITE:
      return WndElite::_gotoBattle;
    case BT_MODE_ULTIMATE:
      return CellLimitsMode::beginToTD;
    case BT_MODE_MINE_PVE:
      return WndTreasurePop::onStartChallenge;
    default:
      return nullptr;
  }
}
}  // namespace

void ResultWindow::endControls() {
  endPause();
  if (GameControllBase* controller = SpriteManage::getCurGameCtrl()) controller->hideCompassAndOper();
}

void ResultWindow::whileInBattle(double seconds, std::function<void()> work) {
  GameControllBase* battle = SpriteManage::getCurGameCtrl();
  if (!battle || battle->inf().m_bIsTown) return;
  if (seconds <= 0) return work();
  ::after(battle, seconds, [battle, work = std::move(work)] {
    if (battle != SpriteManage::getCurGameCtrl()) return;
    endPause();
    work();
  });
}

// ---- experience

void ResultWindow::showExperience(const Table& result, int steps) {
  m_experience.emplace(result, steps);
  drawExperience();
  if (result["sExpVipText"].isNil()) return;
  const char* vipColor = result["nExpVipAdd"].numberOr(0) > 0 ? "0,255,0" : "170,170,170";
  setText("txtExp", LangMgr::format("WNDBATTLERESULT_EXP", result["nExpBonus"].integerOr(0), vipColor,
                                    GlobalFunc::chkNotNeedVip() ? Value("") : result["sExpVipText"]));
}

void ResultWindow::drawExperience() {
  setText("txtLevel", LangMgr::format("WNDBATTLERESULT_LEVEL", m_experience->level));
  setText("txtExpProg", std::to_string(m_experience->value) + "/" + std::to_string(m_experience->needed));
  child<HXUIProgress>("prog").setPercentage(m_experience->percentage());
}

void ResultWindow::runExperience(double secondsPerTick) {
  root().enableSchedule("onExperienceTick", secondsPerTick);
  onExperienceTick();
}

void ResultWindow::onExperienceTick() {
  m_experience->tick();
  drawExperience();
  if (m_experience->isTold) GlobalFuncOrder::startRecordSpecial();
  if (m_experience->isOver) root().disableSchedule();
}

// ---- what the battle brought

void ResultWindow::showDrops(const Table& items, const Callback& shown) {
  if (items.length() == 0) shown();
  for (int i = 1; i <= items.length(); ++i) {
    auto [element, icon] = CellEquipment::createElement();
    icon->setWndData(1, items[i], GlobalDefine::ItemWndType::GOODSCOUNT, callback<&WndPopupBox::showOther>(),
                     items[i]);
    child<HXUITableContainer>("conFallItem").setCellElement(element);
    WinAction::scaleEffectInWithSprite(*element, {0.7, 0.7}, {1, 1}, 0.5,
                                       i == items.length() ? shown : Callback());
  }
}

void ResultWindow::showStatistics() {
  const PassPointStatistics counted = World::current() ? world().statistics : PassPointStatistics();
  const Value values[] = {std::max(0, counted.m_nConsumeTime), counted.m_nMaxDoubleKill,
                          std::to_string(counted.getLeftHpPercentage()) + "%", counted.m_nKillMonsterNum,
                          counted.m_nBeHitNum};
  for (int row = 1; const Value& value : values) {
    const std::string number = std::to_string(row++);
    setText("ttfMidDes" + number, LangMgr::get("WNDBATTLERESULT_NORMAL_DES" + number));
    setText("ttfMidNum" + number, value);
  }
}

// ---- buttons

void ResultWindow::onBackTown(HXUIElement& button) {
  if (!chkClickInterval(3)) return;
  button.setTouchEnable(false);
  AudioMgr::playClick();
  remove();
  if (GameControllBase* controller = SpriteManage::getCurGameCtrl()) controller->onClickBackTownPro();
}

bool ResultWindow::canPlayAgain() { return starter() != nullptr; }

void ResultWindow::onAgain() {
  if (!chkClickInterval(1)) return;
  AudioMgr::playClick();
  if (canPlayAgain()) starter()();
}
