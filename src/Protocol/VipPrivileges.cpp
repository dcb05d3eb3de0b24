/*
 * Keeps the VIP privilege table both in the player's tree and in a file: writing fills the two,
 * reading puts the file's copy into the tree.
 */
#include "Protocol/VipPrivileges.h"

#include "Global/GlobalData.h"
#include "Global/SaveFile.h"
#include "Global/ServerRows.h"

namespace {
// Without player info the tree is left alone, though writeVipPrivilageMaxFile still writes the
// file.
void putIntoTree(const Value& data) {
  if (GlobalData.m_tPlayerInfo) GlobalData.m_tPlayerInfo->set("PlayerVipPrivilegesMax", data);
}
}  // namespace

void VipProcess::writeVipPrivilageMaxFile(const Ref<Table>& data, const std::string& updateTime) {
  putIntoTree(data);
  GlobalFunc::writeFile(table({{"m_sUpdateTime", updateTime}, {"m_tPlayerVipPrivilegesMax", data}}),
                        "PlayerVipPrivilegesMax");
}

std::optional<std::string> VipProcess::readVipPrivilageMaxFile() {
  return ServerRows::readCopy("PlayerVipPrivilegesMax", "m_sUpdateTime", [](const Ref<Table>& copy) {
    putIntoTree(copy->get("m_tPlayerVipPrivilegesMax"));
  });
}
