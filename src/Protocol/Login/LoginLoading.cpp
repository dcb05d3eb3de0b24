// Layouts that load while the player is logged in.
#include <vector>

#include "Global/Net/NetGlobalData.h"
#include "Global/Scene/ResourcesManager.h"
#include "Protocol/Login/LoginFlow.h"

bool LoginProcess::m_bLoadXmlScpUIEnd = false;
bool LoginProcess::m_bLoadXmlScpBattleEnd = false;

namespace {

constexpr int parts = 10;

void load(std::vector<const char*> groups) {
  if (groups.empty()) return;
  const std::string_view group = groups.front();
  groups.erase(groups.begin());
  ResourcesManager::loadXml(group);
  ResourcesManager::loadScp(group);
  ResourcesManager::doStartLoadingStep(parts, {}, callback([group, groups] {
                                         if (group == "UI") LoginProcess::m_bLoadXmlScpUIEnd = true;
                                         if (group == "Battle_UI")
                                           LoginProcess::m_bLoadXmlScpBattleEnd = true;
                                         load(groups);
                                       }));
}

/// A new player goes into a battle first.
bool hasRole() {
  const auto& roles = NetGlobalData.m_tServerRoleList;
  return roles && roles->has(NetGlobalData.m_tLastLoginInfo->get("serviceId"));
}

}  // namespace

void LoginFlow::loadInBackground() {
  static bool started = false;
  if (std::exchange(started, true)) return;
  if (hasRole())
    load({"UI", "Battle", "Battle_UI"});
  else
    load({"Battle", "Battle_UI", "UI"});
}
