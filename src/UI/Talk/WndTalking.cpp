#include "UI/Talk/WndTalking.h"

#include <utility>

#include "Global/Device/AudioMgr.h"
#include "Global/State/GlobalData.h"
#include "Global/State/ThePlayer.h"
#include "Global/Util/Timer.h"
#include "Protocol/Player/PlayerPictures.h"
#include "UI/Player/Figure.h"
#include "core/registry.h"
#include "platform/ui/containers.h"
#include "platform/ui/touch.h"
#include "platform/ui/widgets.h"

SCP_METHODS(WndTalking, onNext, onSkip)

namespace {

OFFER(WndTalking, onOpenWndDetailForNew, onOpenWndShort, onCloseWndOut, isExist)

const Record& player() { return playerRecord("PlayerInfoBase"); }

/// What the task service finds out about a task replaces the guide that the player follows.
class KeepGuide {
 public:
  KeepGuide() = default;
  KeepGuide(const KeepGuide&) = delete;
  ~KeepGuide() { GlobalData.m_tTaskGuideInfo = guide_; }

 private:
  Ref<Table> guide_ = GlobalData.m_tTaskGuideInfo;
};

std::vector<Talk::Line> linesOf(const Record* task) {
  KeepGuide keep;
  return TaskProcess::setSpeakText(task);
}

// ---- what an NPC has to say

/// The task that can be had from this NPC, the main line's first; or null.
Record* offeredTask(std::string_view npc) {
  Record* offered = nullptr;
  for (const Ref<Record>& task : TaskProcess::getTaskListByNpcId(npc, {.CanAccept = true}))
    if (task->get("TaskStatus") == GlobalDefine::TaskStatus::CANACCEPT &&
        (!offered || task.get() == TaskProcess::mainTask()))
      offered = task.get();
  return offered;
}

/// The lines and what follows once they have been heard.
std::pair<std::vector<Talk::Line>, std::function<void()>> talkOf(const NPCTalkInfo& npc) {
  KeepGuide keep;
  const std::string key = npc.m_sNPCID;
  if (Record* task = TaskProcess::isTaskFinishedByNpcId(key))
    return {linesOf(task), [task = Ref(task)] { TaskProcess::commitTask(*task); }};
  if (Record* task = TaskProcess::getComeToNpcTaskInfo(key))
    return {linesOf(task), [key] { TaskProcess::finishTalkTask(key); }};
  if (Record* task = offeredTask(key))
    return {linesOf(task),
            [id = task->get("TaskId").integer()] { TaskProcess::receiveTask(ThePlayer::id(), id); }};
  std::vector<Talk::Line> lines;
  if (npc.m_tNPCTalkingInfo.isTable())
    for (const Value& line : npc.m_tNPCTalkingInfo.table().items())
      if (!line.textOr("").empty()) lines.push_back({false, line.toText()});
  return {lines, {}};
}
}  // namespace

// ---- opening

HXUIElement* WndTalking::layer() { return getRunningFrame(); }

void WndTalking::onOpenWndDetailForNew(const Value& task, const Callback& done, const Value& delay,
                                       const Value& talkTime) {
  removeOld(instance());
  Talk talk{.lines = linesOf(Record::from(task)), .ended = [done](bool) {
              GlobalData.m_tNPCTalkInfo.reset();  // the NPCs of a town take no notice while it is set
              done();
            }};
  talk.delay = delay.numberOr(0);
  if (talkTime.isNumber()) talk.talkTime = talkTime.number();
  open(std::move(talk));
}

void WndTalking::openWithNpc() {
  if (!GlobalData.m_tNPCTalkInfo) return;
  removeOld(instance());
  auto [lines, whenHeard] = talkOf(*GlobalData.m_tNPCTalkInfo);
  open(Talk{.lines = std::move(lines), .ended = [whenHeard](bool heard) {
              if (heard && whenHeard) whenHeard();
              // The player still stands there and may want to talk on.
              if (GlobalData.m_tNPCTalkInfo) GlobalData.m_bNPCTalkChg = true;
            }});
}

WndTalkingShort* WndTalking::onOpenWndShort() {
  auto [element, offer] = WndTalkingShort::createElement();
  layer()->addChild(element);
  return offer.get();
}

void WndTalking::onCloseWndOut() {
  if (WndTalking* talk = instance()) talk->close();
}

// ---- the talk

WndTalking::WndTalking(Talk talk)
    : PopUp({.closeAfter = {}, .order = Order::talk}), m_talk(std::move(talk)) {}

void WndTalking::onOpen() {
  GlobalData.m_bOpenTalkDetailWnd = true;
  if (m_talk.lines.empty()) {
    root().setVisible(false);
    return after(0, [this] { finish(true); });
  }
  if (m_talk.looks) {
    showFigure(child("conPlayerFigure"), m_talk.looks->player, UIRole::Facing::Left);
    showFigure(child("conNpcFigure"), m_talk.looks->partner, UIRole::Facing::Right);
  }
  showLine();
  if (m_talk.delay > 0) {
    root().setVisible(false);
    after(m_talk.delay, [this] { root().setVisible(true); });
  }
  if (m_talk.talkTime) after(m_talk.delay + *m_talk.talkTime, [this] { finish(true); });
}

void WndTalking::showLine() {
  const auto& [isPlayer, text] = m_talk.lines[m_line];
  for (auto part : {"imgNpc", "conNpc", "conNpcFigure"}) show(part, !isPlayer);
  for (auto part : {"imgPlayer", "conPlayer", "conPlayerFigure"}) show(part, isPlayer);
  if (m_talk.looks) show(isPlayer ? "imgPlayer" : "imgNpc", false);
  if (isPlayer) {
    child<HXUIImage>("imgPlayer").setFile(PlayerProcess::getHalfBodyImg());
    setText("txtPlayer", player().get("PlayerName"));
  } else if (const auto& npc = GlobalData.m_tNPCTalkInfo) {
    child<HXUIImage>("imgNpc").setFile(npc->m_sNPCImg);
    setText("txtNpc", npc->m_sNPCName);
  }
  setText("txtTalk", text);
}

void WndTalking::onNext() {
  AudioMgr::playClick();
  if (++m_line == m_talk.lines.size())
    finish(true);
  else
    showLine();
}

bool WndTalking::takeKey(int key) {
  WndTalking* talk = instance();
  if (!talk || !talk->root().getVisible() ||
      (key != ' ' && key != Keyboard::enter && key != Keyboard::escape))
    return false;
  key == Keyboard::escape ? talk->onSkip() : talk->onNext();
  return true;
}

void WndTalking::finish(bool heard) {
  auto ended = std::exchange(m_talk.ended, {});
  remove();
  if (ended) ended(heard);
}

void WndTalking::onClosed() {
  GlobalData.m_bOpenTalkDetailWnd = false;
  // Something else has removed it: whoever waits for its end is told.
  if (m_talk.ended && sceneStays()) ::after(0, [ended = std::exchange(m_talk.ended, {})] { ended(false); });
}
