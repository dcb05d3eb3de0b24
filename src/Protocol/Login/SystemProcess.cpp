/*
 * Keeps the list of local notifications both in the file LocalPushInfo and in the player's tree,
 * which takes it only while there is a PlayerInfo record.
 */
#include "Protocol/Login/SystemProcess.h"

#include "Global/Save/SaveFile.h"
#include "Global/State/GlobalData.h"

namespace {
void putIntoTree(const Value& data) {
  if (Record* player = findPlayerRecord("PlayerInfo")) player->set("PlayerLocalPush", data);
}
}  // namespace

void SystemProcess::writeLocalPushFile(const Ref<Table>& data) {
  GlobalFunc::writeFile(data, "LocalPushInfo");
  putIntoTree(data);
}

Value SystemProcess::readLocalPushFile() {
  Value data = GlobalFunc::readFile("LocalPushInfo");
  if (data.isTable()) putIntoTree(data);
  return data;
}
