#include "Protocol/Stages/LimitsStart.h"

#include "Global/State/GlobalData.h"
#include "Global/Util/Modules.h"
#include "Protocol/ProtocolDefine.h"
#include "Protocol/Stages/BattleEntry.h"
#include "Protocol/Stages/MapCache.h"
#include "core/registry.h"

namespace {
using namespace ProtocolDefine;

struct Asked {
  int number = 0, pointId = 0;
};
Asked& asked() { return loginPart<Asked>(); }

Value knownUpdateTime() {
  const bool reads = MapProcess::keptPointMap(asked().pointId).isTable();
  const Value known = reads ? MapProcess::_readPointCacheData(asked().pointId)["sUpdateTime"] : nil;
  return known.isText() ? known : MapProcess::_getCurTime();
}

void enterUltimate(const Table& reply) {
  auto battle = table({{"nPointsId", asked().pointId},
                       {"nNumber", asked().number},
                       {"sPropertyAjust", BattleEntry::propertyAjustOf(reply)}});
  for (auto field : {"nPointsTime", "sFinishConditions", "nFinishNum", "sFinishRemark"})
    battle->set(field, reply[field]);
  BattleEntry::enter({BT_MODE_ULTIMATE, reply["sFileName"], 1, asked().pointId},
                     MapProcess::pointMapOfReply(reply, asked().pointId), battle,
                     callback([] { Modules::tell("WndOpenLimitsMode:backopenWnd"); }));
}

/// The first one that is still open.
void requestNext(const Table& list) {
  int place = 1;
  while (place < list["vnNumber"].table().length() && list["vbIsFinish"][place].truthy()) ++place;
  LimitsStart::request(list["vnNumber"][place].integer(), list["vnPointsId"][place].integer());
}

ON_LOAD(BattleEntry::offer("limits", TDDEKARON_GetUltimateInfo, TDDEKARON_GetUltimateInfoOk, requestNext);)
}  // namespace

void LimitsStart::request(int number, int pointId) {
  asked() = {number, pointId};
  BattleEntry::ask(TDDEKARON_BeginUltimate,
                   table({{"nNumber", number}, {"nPointsId", pointId}, {"sUpdateTime", knownUpdateTime()}}),
                   TDDEKARON_BeginUltimateOk, enterUltimate);
}

void LimitsStart::again() {
  if (asked().pointId) request(asked().number, asked().pointId);
}
