#include "UI/Debug/QuickGm.h"

#include "Global/View/ItemTexts.h"
#include "Global/View/Tips.h"
#include "Protocol/Player/PlayerProcess.h"
#include "Protocol/ProtocolDefine.h"
#include "Protocol/Stages/MapProcess.h"
#include "Protocol/Stages/PassType.h"
#include "Protocol/Stages/ProtocolProcessorBattleRelate.h"
#include "UI/Item/WndChangeEquip.h"
#include "UI/Task/TaskGuide.h"
#include "UI/Teach/CellTeach.h"
#include "core/registry.h"
#include "platform/ui/containers.h"

namespace {
using namespace ProtocolDefine;
using Option = QuickGmStageDialog::Option;

constexpr Option byPower{"推荐战斗力智能结算", PassType::byPower}, defeat{"战斗失败", PassType::defeat};
constexpr Option normalOptions[] = {byPower,
                                    {"1星通关", PassType::oneStar},
                                    {"2星通关", PassType::twoStars},
                                    {"3星通关", PassType::threeStars},
                                    defeat};
constexpr Option eliteOptions[] = {byPower, {"成功通关", PassType::threeStars}, defeat};
}  // namespace

SCP_METHODS(QuickGmDialog, onOk)
SCP_METHODS(QuickGmStageDialog)
SCP_METHODS(WndDebugQuickGmNormal)
SCP_METHODS(WndDebugQuickGmElite)
SCP_METHODS(WndDebugQuickGmBadge)

QuickGmDialog::QuickGmDialog(int settleOptions, Callback play)
    : Window({.cover = Cover::Sprites}), m_settleOptions(settleOptions), m_play(std::move(play)) {
  CellTeach::closeTeach();
}

void QuickGmDialog::onOk() {
  const int option = child<HXUICheckBoxGroup>("chkGroup").getCheckIndex();
  if (option < 0) return;
  if (option < m_settleOptions) return settle(option);
  const Ref<Window> alive = this;  // playing may close all windows
  m_play();
  if (m_root) remove();
}

// ---- stages

QuickGmStageDialog::QuickGmStageDialog(std::span<const Option> options, const Value& stageId, Callback play)
    : QuickGmDialog(static_cast<int>(options.size()), std::move(play)),
      m_nPointsId(stageId),
      m_options(options) {}

void QuickGmStageDialog::onOpen() {
  regOne<&QuickGmStageDialog::parse_POINTS_QuickPassPointsOk>(POINTS_QuickPassPointsOk);
  regOne<&QuickGmStageDialog::parse_POINTS_PassPointsOk>(POINTS_PassPointsOk);
}

void QuickGmStageDialog::settle(int option) {
  m_nCheckIndex = option;
  send(POINTS_QuickPassPoints, {{"nPassType", m_options[option].passType}, {"nPointsId", m_nPointsId}});
}

void QuickGmStageDialog::tellResult(std::string_view result) {
  std::string text = "你选择[";
  text.append(m_options[m_nCheckIndex].name).append("],处理成功,得到结果[").append(result).append("]");
  Tips::tell(text, callback<&doNext>());
}

void QuickGmStageDialog::parse_POINTS_QuickPassPointsOk(const Table& reply) {
  PlayerProcess::setMobility(reply["nMobility"], reply["nMobilityTime"]);
  tellResult(reply["bIsPass"].truthy() ? "成功通关" : "战斗失败");
}

void QuickGmStageDialog::parse_POINTS_PassPointsOk(Table& reply) {
  GlobalFunc::dealItemBuffOtherInfo(reply);
  PlayerProcess::setMobility(reply["nMobility"], reply["nMobilityTime"]);
  tellResult(notePass(reply));
  const Ref<Table> items = ProtocolProcessorBattleRelate::processMoreStronger(reply, true);
  if (!items->empty()) WndChangeEquip::onOpenWnd(items, "ShowGet");
}

void QuickGmStageDialog::doNext() {
  GlobalFunc::clearAllWnd();
  TaskProcess::queueTaskHints();
}

WndDebugQuickGmNormal::WndDebugQuickGmNormal(const Value& chapterId, const Value& stageId, Callback play)
    : QuickGmStageDialog(normalOptions, stageId, std::move(play)), m_nSectionId(chapterId) {}

std::string WndDebugQuickGmNormal::notePass(const Table& reply) {
  MapProcess::setSectionDataPassPoint(reply, m_nSectionId, m_nPointsId);
  return reply["nStar"].toText().append("星通关");
}

WndDebugQuickGmElite::WndDebugQuickGmElite(const Value& stageId, Callback play)
    : QuickGmStageDialog(eliteOptions, stageId, std::move(play)) {}

// ---- achievements

WndDebugQuickGmBadge::WndDebugQuickGmBadge(const Value& achievementId, Callback finished, Callback play)
    : QuickGmDialog(1, std::move(play)), m_nAchievementId(achievementId), m_finished(std::move(finished)) {}

void WndDebugQuickGmBadge::onOpen() {
  regOne<&WndDebugQuickGmBadge::parse_MEDAL_QuickFinalAchievementOk>(MEDAL_QuickFinalAchievementOk);
}

void WndDebugQuickGmBadge::settle(int) {
  send(MEDAL_QuickFinalAchievement, {{"nAchievementId", m_nAchievementId}});
}

void WndDebugQuickGmBadge::parse_MEDAL_QuickFinalAchievementOk() {
  m_finished(GlobalDefine::AchievementTaskStatus::FINISHED);
  Tips::tell("你选择[直接完成],处理成功");
  remove();
}
