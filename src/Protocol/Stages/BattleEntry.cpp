/*
 * Carries a battle from the request to the scene change. A mode sends its request through ask,
 * whose reply handler builds the battle data with dataOf and ends in enter, directly or through
 * Kept, which finds the level in the reply or on the device. A step counter shared by all requests
 * sent through ask lets only the newest one lead on.
 */
#include "Protocol/Stages/BattleEntry.h"

#include "Global/Scene/SceneInf.h"
#include "Global/State/GlobalData.h"
#include "Global/Text/LangMgr.h"
#include "Global/Text/Text.h"
#include "Global/View/Tips.h"
#include "Protocol/ProtocolProcessorCommon.h"
#include "Protocol/Stages/MapCache.h"
#include "core/registry.h"

namespace {
struct Way {
  int steps = 0;
};
}  // namespace

void BattleEntry::ask(MessageId request, const Ref<Table>& fields, std::function<void(Table&)> then) {
  const int step = ++loginPart<Way>().steps;
  auto goOn = [step, then = std::move(then)](Table& reply) {
    // If request 4 is followed by request 5, the reply to 4 finds the counter at 5 and is dropped.
    if (step == loginPart<Way>().steps) then(reply);
  };
  ProtocolProcessorCommon::sendRequest(
      {.message = request, .fields = fields, .answered = callback(std::move(goOn))});
}

void BattleEntry::offer(const std::string& name, std::function<void()> start) {
  NamedFunctions::add("Enter:" + name, callback([start = std::move(start)] { start(); }));
}

void BattleEntry::offer(const std::string& name, MessageId list, std::function<void(Table&)> pick) {
  offer(name, [=] { ask(list, table(), pick); });
}

Value BattleEntry::Kept::updateTime() const {
  // The known time is sent only once the kept level has really been read as a table; otherwise the
  // current time takes its place.
  const bool reads = MapProcess::_readGeneralPointInfo(mapName, mode).isTable();
  return reads ? MapProcess::knownUpdateTime(id, mode) : MapProcess::_getCurTime();
}

Value BattleEntry::Kept::levelOf(const Table& reply) const {
  return MapProcess::mapOfReply(reply, "vbyPointsData", mapName, id, mode);
}

void BattleEntry::Kept::enter(const Table& reply, const Ref<Table>& battleData,
                              const Callback& entering) const {
  BattleEntry::enter({mode, reply["sFileName"]}, levelOf(reply), battleData, entering);
}

std::string BattleEntry::propertyAjustOf(const Table& reply) {
  return Util::deCryptByteVector(reply["vbyPropertyAjust"]).value_or("0|0|0");
}

Ref<Table> BattleEntry::dataOf(const Table& reply) {
  // A new table, so that fields added for the battle don't end up in the reply.
  Ref<Table> data = table();
  for (auto [name, value] : reply) data->set(name, value);
  return data;
}

void BattleEntry::enter(const Place& place, const Value& level, const Ref<Table>& battleData,
                        const Callback& entering) {
  // This must come before entering(), or a window would queue its return for a battle that never
  // begins.
  if (!level.isTable()) return Tips::tell(LangMgr::get("POINT_LEVELDATA_LOST"));
  entering();
  enterScene({.m_nChapterId = place.nChapterId,
              .m_nSceneId = place.nSceneId,
              .m_sFileName = place.sFileName.textOr(""),
              .m_nBattleMode = place.mode,
              .m_tBattleData = battleData},
             level);
}
