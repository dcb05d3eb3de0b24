/*
 * Lets a tester settle a stage or an achievement by request instead of playing it. The OK button
 * turns the checked index into either a settle request or the callback that starts normal play.
 * For stages, each of two replies updates the mobility and reports the outcome, and confirming
 * that report closes all windows. The subclasses supply the options and say what a victory
 * changes.
 */
#include "UI/Debug/QuickGm.h"

#include "Global/Text/LangMgr.h"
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

// The order of these arrays must match the check boxes, because the checked index is used directly
// as the array index. Playing by hand has no entry; it is the index just past the end.
constexpr Option byPower{"TESTER_BYPOWER", PassType::byPower}, defeat{"TESTER_DEFEAT", PassType::defeat};
constexpr Option normalOptions[] = {byPower,
                                    {"TESTER_ONESTAR", PassType::oneStar},
                                    {"TESTER_TWOSTARS", PassType::twoStars},
                                    {"TESTER_THREESTARS", PassType::threeStars},
                                    defeat};
constexpr Option eliteOptions[] = {byPower, {"TESTER_WON", PassType::threeStars}, defeat};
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
  // A negative index means that nothing is checked, and the dialog stays open.
  if (option < 0) return;
  // With the five normal options, 0 to 4 are settled by the server and 5 plays by hand. The elite
  // dialog has three, so there 3 plays.
  if (option < m_settleOptions) return settle(option);
  // The reference keeps this object alive through the callback, so that its members can still be
  // read afterwards. The root tells whether the window is still there to be removed.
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
  // The index is remembered because the report comes only with the reply and names the option that
  // was sent.
  m_nCheckIndex = option;
  send(POINTS_QuickPassPoints, {{"nPassType", m_options[option].passType}, {"nPointsId", m_nPointsId}});
}

void QuickGmStageDialog::tellResult(std::string_view result) {
  const std::string& chosen = LangMgr::get(m_options[m_nCheckIndex].text);
  Tips::tell(LangMgr::format("TESTER_RESULT", chosen, result), callback<&doNext>());
}

void QuickGmStageDialog::parse_POINTS_QuickPassPointsOk(const Table& reply) {
  PlayerProcess::setMobility(reply["nMobility"], reply["nMobilityTime"]);
  tellResult(LangMgr::get(reply["bIsPass"].truthy() ? "TESTER_WON" : "TESTER_DEFEAT"));
}

// A victory with rewards. The subclass takes up the pass first and supplies the words for the
// report; the window for changing equipment follows only if the reply brought something stronger.
void QuickGmStageDialog::parse_POINTS_PassPointsOk(Table& reply) {
  GlobalFunc::dealItemBuffOtherInfo(reply);
  PlayerProcess::setMobility(reply["nMobility"], reply["nMobilityTime"]);
  tellResult(notePass(reply));
  const Ref<Table> items = ProtocolProcessorBattleRelate::processMoreStronger(reply, true);
  if (!items->empty()) WndChangeEquip::onOpenWnd(items, "ShowGet");
}

// Static because it closes all windows, this dialog among them, and so must not depend on the
// dialog's members.
void QuickGmStageDialog::doNext() {
  GlobalFunc::clearAllWnd();
  TaskProcess::queueTaskHints();
}

WndDebugQuickGmNormal::WndDebugQuickGmNormal(const Value& chapterId, const Value& stageId, Callback play)
    : QuickGmStageDialog(normalOptions, stageId, std::move(play)), m_nSectionId(chapterId) {}

// The chapter was handed over when the dialog opened and is needed here to record the pass under
// the right chapter and stage.
std::string WndDebugQuickGmNormal::notePass(const Table& reply) {
  MapProcess::setSectionDataPassPoint(reply, m_nSectionId, m_nPointsId);
  return LangMgr::format("TESTER_STARS", reply["nStar"]);
}

WndDebugQuickGmElite::WndDebugQuickGmElite(const Value& stageId, Callback play)
    : QuickGmStageDialog(eliteOptions, stageId, std::move(play)) {}

// Elite stages have no stars to report, and nothing is recorded from the reply here.
std::string WndDebugQuickGmElite::notePass(const Table&) { return LangMgr::get("TESTER_WON"); }

// ---- achievements

WndDebugQuickGmBadge::WndDebugQuickGmBadge(const Value& achievementId, Callback finished, Callback play)
    : QuickGmDialog(1, std::move(play)), m_nAchievementId(achievementId), m_finished(std::move(finished)) {}

void WndDebugQuickGmBadge::onOpen() {
  regOne<&WndDebugQuickGmBadge::parse_MEDAL_QuickFinalAchievementOk>(MEDAL_QuickFinalAchievementOk);
}

// The index is ignored: with a single settle option it can only be 0.
void WndDebugQuickGmBadge::settle(int) {
  send(MEDAL_QuickFinalAchievement, {{"nAchievementId", m_nAchievementId}});
}

void WndDebugQuickGmBadge::parse_MEDAL_QuickFinalAchievementOk() {
  // The callback is a member of this dialog, so it is called before the dialog is removed.
  m_finished(GlobalDefine::AchievementTaskStatus::FINISHED);
  Tips::tell(LangMgr::get("TESTER_FINISHED"));
  remove();
}
