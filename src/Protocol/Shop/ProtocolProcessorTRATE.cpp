// Results of purchases for diamonds.
#include "Protocol/ProtocolDefine.h"
#include "Protocol/ProtocolProcessorCommon.h"
#include "Protocol/Shop/VipProcess.h"
#include "core/registry.h"

namespace {
// Runs for each such reply, before the callback that was given to ask. That callback takes up the
// gold prices as well, writing the same values again.
void parse_TRATE_BuySingleItemOk(const Table& reply) {
  VipProcess::setGoldPurchases(reply);
  VipProcess::buySuccess(reply);
}

ON_LOAD(ProtocolProcessorCommon::addProcessor("TRATE", {{ProtocolDefine::TRATE_BuySingleItemOk,
                                                         callback<&parse_TRATE_BuySingleItemOk>()}});)
}  // namespace
