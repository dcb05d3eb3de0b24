// Messages of the server about mail that need no window. The mailbox takes the others.
#include "Global/State/RedDots.h"
#include "Protocol/ProtocolDefine.h"
#include "Protocol/ProtocolProcessorCommon.h"
#include "core/registry.h"

namespace {
/// The game masters have got the player's feedback; there is nothing to do.
void parse_MAIL_SendMailToGMOk() {}

void parse_MAIL_LoginCheckMailOk(const Table& reply) {
  GlobalFunc::chgNew("bNewMail", reply["bCheckMail"].booleanOr(true));
}

ON_LOAD(ProtocolProcessorCommon::addProcessor(
            "MAIL", {{ProtocolDefine::MAIL_SendMailToGMOk, callback<&parse_MAIL_SendMailToGMOk>()},
                     {ProtocolDefine::MAIL_LoginCheckMailOk, callback<&parse_MAIL_LoginCheckMailOk>()}});)
}  // namespace
