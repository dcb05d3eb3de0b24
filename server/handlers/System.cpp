// Heartbeat, server settings, open features and the configuration tables.
#include "Protocol/ProtocolDefine.h"
#include "server/Features.h"
#include "server/GameTables.h"
#include "server/Handler.h"
#include "server/PracticeServer.h"
#include "server/Replies.h"
#include "server/Roles.h"
#include "server/handlers/Shop.h"
#include "server/handlers/Status.h"

namespace {
using namespace ProtocolDefine;

/// Clients don't count stamina up themselves.
Ref<Table> heartbeat(Visitor& visitor, const Table&) {
  if (!visitor.role) return table();
  const Value known = visitor.role->get("nMobility");
  if (Roles::mobility(*visitor.role)->get("nMobility") != known) Roles::tell(visitor);
  return table();
}

Ref<Table> settings(Visitor& visitor, const Table&) {
  auto times = table();
  for (int type = 1; type <= Tables::count; ++type) times->append(Tables::updateTime(type));
  const std::string offerWall =
      "http://127.0.0.1:" + std::to_string(visitor.server.httpPort()) + "/offerwall?data=";
  return table({{"vsResourceUpdateTime", times}, {"sSendAdUrl", offerWall}});
}

/// The features that the role's level opens stand in the settings.
Ref<Table> allStatus(Visitor& visitor, const Table&) {
  const Table* settings = Replies::fromFiles(SYSTEM_GetIslandStateOk);
  auto open = table();
  for (const Value& feature : settings->get("vsMenuOpenMark").table().items())
    if (Roles::isOpen(*visitor.role, feature.text())) open->append(feature);
  auto reply = table({{"vsOpenFunctions", open}, {"nSkillTime", Roles::skillPoints(*visitor.role)}});
  Features::call(&Hooks::status, visitor, *reply);
  visitor.isLoggingIn = false;
  return reply;
}

/// Tells a client who plays on over midnight what the new day has brought back.
void watchDay(Visitor& visitor) {
  if (std::exchange(visitor.day, Roles::day()) == Roles::day()) return;
  visitor.push(ACCOUNT_GetAllStatusOk, allStatus(visitor, Table()));
  Shop::pushPurchasesLeft(visitor);
}

Ref<Table> resource(Visitor&, const Table& request) {
  const int type = request["nResourceType"].integer();
  if (type < 1 || type > Tables::count) refuse("没有这个配置表");
  return table({{"nResourceType", type},
                {"sLastUpdateTime", Tables::updateTime(type)},
                {"vbyJsonData", Tables::rows(type)}});
}

const Answers answers = {
    {SYSTEM_ShakeHands, heartbeat, After::Connecting},
    {SYSTEM_GetIslandState, settings},
    {ACCOUNT_GetAllStatus, allStatus},
    {SYSTEM_GetResource, resource},
};
const Feature day({.watch = watchDay});

}  // namespace

void Status::tell(Visitor& visitor, Table& status, std::string_view field, const Value& value) {
  status.set(field, value);
  Roles::part(*visitor.role, "toldStatus").set(field, value);
}

void Status::watch(Visitor& visitor, std::string_view field, const Value& value,
                   std::optional<MessageId> own) {
  const Value told = Roles::part(*visitor.role, "toldStatus")[field];
  if (told.isNil() || told == value) return;
  if (!own) return visitor.push(ACCOUNT_GetAllStatusOk, allStatus(visitor, Table()));
  const Ref<Table> news = table();
  tell(visitor, *news, field, value);
  visitor.push(*own, news);
}
