#include "UI/Results/WndArenaResult.h"

#include "Global/Device/AudioMgr.h"
#include "Global/Text/LangMgr.h"
#include "Protocol/Login/SceneReturn.h"
#include "UI/Player/Figure.h"
#include "platform/ui/armature.h"

SCP_METHODS(WndArenaResult, onBackTown)

void WndArenaResult::onOpenWnd(const ArenaResult& result) {
  endControls();
  whileInBattle(1.5, [result] {
    if (!isExist()) open(result);
  });
}

void WndArenaResult::onOpen() {
  showSide("Left", m_result.left, m_result.m_bIsWin);
  showSide("Right", m_result.right, !m_result.m_bIsWin);
  setText("ttfLeftWinnerRank", LangMgr::get(m_result.m_bIsWin ? "ARENA_UPRANK" : "ARENA_DOWNRANK"));
  setText("ttfLeftWinnerRankNumber", m_result.m_nPlayerRankNumber);
  setText("ttfLeftWinnerHonor", LangMgr::get("ARENA_GETHONOR"));
  setText("ttfLeftWinnerHonorNumber", m_result.m_nPlayerHonor);
  if (m_result.m_bIsWin) return;
  for (auto label : {"ttfLeftWinnerRank", "ttfLeftWinnerRankNumber"}) child(label).setColor({255, 0, 0});
}

void WndArenaResult::showSide(const std::string& side, const ArenaResult::Side& player, bool hasWon) {
  if (player.look.body.empty())
    show("img" + side + (player.isMan ? "Boy" : "Girl"));
  else
    showFigure(child("con" + side + "Figure"), player.look,
               side == "Left" ? UIRole::Facing::Right : UIRole::Facing::Left);
  setText("ttf" + side + "PlayerName", player.name);
  show("img" + side + (hasWon ? "WinBg" : "LoseBg"));
  if (!hasWon) return;
  after(0.6, [this, laurel = "arm" + side + "Winner"] {
    show(laurel);
    child<HXArmature>(laurel).play(0);
  });
  after(0.9, [this, side] { show("par" + side + "Winner"); });
}

/// To where he stood, not to the portal.
void WndArenaResult::onBackTown() {
  if (!chkClickInterval(3)) return;
  AudioMgr::playEffectMusic(GlobalDefine::tAudioDefine::CURRENT_CLOSE, false);
  GlobalFunc::returnSceneTown({}, false);
}
