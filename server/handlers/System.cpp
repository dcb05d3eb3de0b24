// Heartbeat, server settings, open features and the configuration tables.
#include "Protocol/ProtocolDefine.h"
#include "core/error.h"
#include "platform/files.h"
#include "server/DataFiles.h"
#include "server/Handler.h"
#include "server/Replies.h"

namespace {
using namespace ProtocolDefine;

/// The tables by their resource type, counted from 1; each is a file in data/tables.
constexpr const char* tables[] = {"guns",      "bulletgroups",  "bullets",    "npcproperties", "npctemplates",
                                  "npcparams", "skills",        "buffs",      "localpushes",   "suits",
                                  "barrages",  "vipprivileges", "mineenemies"};

std::string fileOf(int type) {
  check(type >= 1 && type <= static_cast<int>(std::size(tables)),
        "there is no table " + std::to_string(type));
  return std::string("tables/") + tables[type - 1] + ".json";
}

Ref<Table> heartbeat(Visitor&, const Table&) { return table(); }

Ref<Table> settings(Visitor&, const Table&) {
  auto times = table();
  for (int type = 1; type <= static_cast<int>(std::size(tables)); ++type)
    times->append(DataFiles::updateTimeOf(fileOf(type)));
  return table({{"vsResourceUpdateTime", times}});
}

/// The features that the role's level opens stand in the settings.
Ref<Table> allStatus(Visitor& visitor, const Table&) {
  const Table* settings = Replies::fromFiles(SYSTEM_GetIslandStateOk);
  auto open = table();
  for (int i = 1; settings && i <= settings->get("vsMenuOpenMark").table().length(); ++i)
    if (settings->get("vsMenuOpenLevel")[i].toNumber().number() <= visitor.role->get("nPlayerLevel").number())
      open->append(settings->get("vsMenuOpenMark")[i]);
  return table({{"vsOpenFunctions", open}});
}

Ref<Table> resource(Visitor&, const Table& request) {
  const int type = request["nResourceType"].integer();
  const std::string file = fileOf(type);
  return table({{"nResourceType", type},
                {"sLastUpdateTime", DataFiles::updateTimeOf(file)},
                {"vbyJsonData", HXFileUtil::isFileExist(file) ? Value(file) : Value(table())}});
}

ON_LOAD(answerWith(SYSTEM_ShakeHands, heartbeat, After::Connecting);
        answerWith(SYSTEM_GetIslandState, settings); answerWith(ACCOUNT_GetAllStatus, allStatus);
        answerWith(SYSTEM_GetResource, resource);)

}  // namespace
