// The talks of tasks: with the NPC who offers one or takes it, with one on the way, and before a battle.
#include "ClientData/Tables/NpcData.h"
#include "Global/Text/LangMgr.h"
#include "Global/Text/Text.h"
#include "UI/Talk/WndTalking.h"
#include "UI/Task/TaskGuide.h"

namespace {
/// The members of a task that hold one of its talks.
struct TalkMembers {
  const char *npc, *player, *firstSpeaker;
};
constexpr TalkMembers atStart{"TaskNpcText", "TaskPlayerText", "TaskTextPriority"},
    atHandIn{"TaskCompleteNpcText", "TaskCompletePlayerText", "TaskCompleteTextPriority"},
    atMeeting{"BattleNpcContent", "BattlePlayerContent", "BattleControrler"};

TalkMembers talkOf(const Record& task) {
  if (TaskProcess::isFinished(task)) return atHandIn;
  return TaskProcess::hasBattleTalk(task) && TaskProcess::isNextTargetAnNpc(task) ? atMeeting : atStart;
}

std::string withPlayerName(std::string line) {
  constexpr std::string_view slot = "{0}";
  const std::string name = playerRecord("PlayerInfoBase").get("PlayerName").textOr("");
  for (size_t at = line.find(slot); at != line.npos; at = line.find(slot, at + name.size()))
    line.replace(at, slot.size(), name);
  return line;
}
}  // namespace

std::vector<TaskProcess::SpokenLine> TaskProcess::setSpeakText(const Record* task) {
  if (!task) return {};
  const TalkMembers talk = talkOf(*task);
  if (GlobalFunc::chkQuickGm()) return {{false, LangMgr::get("TESTER_TALK")}};
  const auto ofNpc = Util::Split(task->get(talk.npc).textOr(""), "|"),
             ofPlayer = Util::Split(task->get(talk.player).textOr(""), "|");
  const bool playerBegins = task->get(talk.firstSpeaker).toNumber() != 0;
  std::vector<SpokenLine> lines;
  for (size_t i = 0; i < std::max(ofNpc.size(), ofPlayer.size()); ++i)
    for (bool isPlayer : {playerBegins, !playerBegins})
      if (const auto& own = isPlayer ? ofPlayer : ofNpc; i < own.size() && !own[i].empty())
        lines.push_back({isPlayer, withPlayerName(own[i])});
  return lines;
}

void TaskProcess::showMainTalking(const Value& chapterId, const Value& stageId, const Callback& done) {
  const std::optional<MainTalk> talk = chkMainTalking(chapterId, stageId);
  if (!talk) {
    done();
    return;
  }
  const BattleUtil::NpcData npc = BattleUtil::getNpcDataByScene(talk->m_sNPCID);
  GlobalData.m_tNPCTalkInfo = NPCTalkInfo{std::to_string(talk->m_sNPCID), npc.name, npc.bodyImg, nil};
  const auto story = table({{"m_sTaskNpcText", talk->m_sTaskNpcText},
                            {"m_sTaskPlayerText", talk->m_sTaskPlayerText},
                            {"m_nTaskTextPriority", talk->m_nTaskTextPriority},
                            {"m_nTaskType", GlobalDefine::TaskType::MAINLINE},
                            {"m_nTaskStatus", GlobalDefine::TaskStatus::ACCEPTED}});
  WndTalking::onOpenWndDetailForNew(Record::create("PlayerTaskInfo", story), done, 0.05);
}
