#include "Protocol/Stages/LimitsStart.h"

#include "Global/State/BattleMode.h"
#include "Global/State/GlobalData.h"
#include "Global/Util/Modules.h"
#include "Protocol/ProtocolDefine.h"
#include "Protocol/Stages/BattleEntry.h"
#include "Protocol/Stages/MapCache.h"
#include "core/registry.h"

namespace {
using namespace ProtocolDefine;

struct Chosen {
  int number = 0, pointId = 0;
};
Chosen& chosen() { return loginPart<Chosen>(); }

Value knownUpdateTime() {
  const bool reads = MapProcess::keptPointMap(chosen().pointId).isTable();
  const Value known = reads ? MapProcess::_readPointCacheData(chosen().pointId)["sUpdateTime"] : nil;
  return known.isText() ? known : MapProcess::_getCurTime();
}

void enterUltimate(const Table& reply) {
  auto battle = table({{"nPointsId", chosen().pointId},
                       {"nNumber", chosen().number},
                       {"sPropertyAjust", BattleEntry::propertyAjustOf(reply)}});
  for (auto field : {"nPointsTime", "sFinishConditions", "nFinishNum", "sFinishRemark"})
    battle->set(field, reply[field]);
  BattleEntry::enter({BT_MODE_ULTIMATE, reply["sFileName"], 1, chosen().pointId},
                     MapProcess::pointMapOfReply(reply, chosen().pointId), battle,
                     callback([] { Modules::tell("WndOpenLimitsMode:backopenWnd"); }));
}

/// The first one that is still open.
void requestNext(const Table& list) {
  int place = 1;
  while (place < list["vnNumber"].table().length() && list["vbIsFinish"][place].truthy()) ++place;
  LimitsStart::choose(list["vnNumber"][place].integer(), list["vnPointsId"][place].integer());
  LimitsStart::request();
}

ON_LOAD(BattleEntry::offer("limits", TDDEKARON_GetUltimateInfo, requestNext);)
}  // namespace

void LimitsStart::choose(int number, int pointId) { chosen() = {number, pointId}; }

void LimitsStart::request() {
  const auto [number, pointId] = chosen();
  if (!pointId) return;
  BattleEntry::ask(TDDEKARON_BeginUltimate,
                   table({{"nNumber", number}, {"nPointsId", pointId}, {"sUpdateTime", knownUpdateTime()}}),
                   enterUltimate);
}
