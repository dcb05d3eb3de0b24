#include "Protocol/Login/TableSync.h"

#include <algorithm>
#include <bitset>
#include <optional>
#include <string>
#include <vector>

#include "ClientData/Tables/ServerTables.h"
#include "ClientData/Tables/SkillProcess.h"
#include "ClientData/Tables/SuitTable.h"
#include "ClientData/Tables/VipPrivileges.h"
#include "Global/State/GlobalData.h"
#include "Global/State/GlobalDefine.h"
#include "Global/Util/Timer.h"
#include "Protocol/Login/SystemProcess.h"
#include "Protocol/ProtocolDefine.h"
#include "Protocol/ProtocolProcessorCommon.h"

namespace {

namespace Source = GlobalDefine::tSystemSourceType;

std::bitset<32> ready;
int login = 0;  // counts the logins: what an older one has started does nothing any more
bool beforeFirstBattle = false;
std::vector<int> outdated;  // tables to ask for after the first battle

constexpr double secondsBetweenChecks = 0.05;
constexpr int mineCaveLevel = 10;  // the mine cave opens above it

std::optional<std::string> readLocalPush() {
  const Value list = SystemProcess::readLocalPushFile();
  return list.isTable() ? list["m_sServerDate"].textOr("") : std::optional<std::string>();
}

/// Their time stands in a file of its own. It holds for the copy that it was written with, not for the one
/// that came with the game and takes the place of a lost one.
std::optional<std::string> readSkills() {
  const std::optional<std::string> copy = SkillProcess::_readSkillTotal();
  return !copy || copy == SkillProcess::_readSkillBuffDateFile() ? copy : "";
}

/// Each takes up the copy of a table and gives its update time. None: there is no copy.
using Reader = std::optional<std::string> (*)();
constexpr Reader readers[] = {BattleUtil::readGunFeatureFile,
                              BattleUtil::readBulletGroupFile,
                              BattleUtil::readBulletFile,
                              BattleUtil::readNpcProperty,
                              BattleUtil::readNpcTemplate,
                              BattleUtil::readNpcParam,
                              readSkills,
                              SkillProcess::readBufferListFile,
                              readLocalPush,
                              PlayerProcess::_readEquipSuitListFile,
                              BattleUtil::readBarrageTable,
                              VipProcess::readVipPrivilageMaxFile,
                              BattleUtil::readMineEnemyTable};

bool isNeededInBattle(int type) {
  return type <= Source::SYS_SOURCE_BUFFERLIST || type == Source::SYS_SOURCE_BARRAGE;
}

bool mayEnterMineCave() {
  Record* player = findPlayerRecord("PlayerInfoBase");
  return player && player->get("PlayerLevel").numberOr(0) > mineCaveLevel;
}

void request(int type) {
  ProtocolProcessorCommon::send_ProtocolProcessor(
      ProtocolDefine::SYSTEM_GetResource, table({{"nResourceType", type}, {"sLastUpdateTime", ""}}), false);
}

/// Takes up the copy of a table, and asks for the table unless it has the time that the server announced.
void getWhatNeedDo(int type, const std::string& announced) {
  if (type == Source::SYS_SOURCE_MINEENEMYDATA && !mayEnterMineCave()) return;
  const std::optional<std::string> copy = readers[type - 1]();
  const bool isCurrent = copy && !copy->empty() && *copy == announced;
  if (isCurrent || (copy && beforeFirstBattle)) TableSync::setReady(static_cast<TableSync::Flag>(type));
  if (isCurrent) return;
  if (beforeFirstBattle && (copy || !isNeededInBattle(type)))
    outdated.push_back(type);
  else
    request(type);
}

/// Asks for the player's own lists at once and looks at one table after another.
void getEverything() {
  using ProtocolProcessorCommon::send_ProtocolProcessor;
  send_ProtocolProcessor(ProtocolDefine::SKILL_GetSkillAttribute, table(), false);
  send_ProtocolProcessor(ProtocolDefine::PET_GetPetSkillAttribute, table(), false, true);
  send_ProtocolProcessor(ProtocolDefine::PLAYER_GetEffectInfoList, table(), false);
  int type = 0;
  for (const std::string& announced : GlobalData.m_tResourceUpdateTime) {
    if (++type > std::ssize(readers)) return;
    auto check = [type, announced, started = login] {
      if (login == started) getWhatNeedDo(type, announced);
    };
    after(secondsBetweenChecks * (type - 1), check);
  }
}

}  // namespace

bool TableSync::isReady(Flag flag) { return ready[flag]; }
void TableSync::setReady(Flag flag) { ready[flag] = true; }

void TableSync::start(bool newPlayer) {
  stop();
  ready.reset();
  beforeFirstBattle = newPlayer;
  auto waitForSettings = [started = login] {
    if (login != started) return true;
    if (!isReady(bSYSTEM_GetIslandState)) return false;
    getEverything();
    return true;
  };
  GlobalChkRecordScheduler::insertRecordScheduler("waitForSettings", callback(waitForSettings), nil, 0);
  GlobalChkRecordScheduler::startRecordScheduler(true);
}

void TableSync::fetchOutdated() {
  beforeFirstBattle = false;
  for (int type : std::exchange(outdated, {})) request(type);
}

void TableSync::fetchMineGuards() {
  constexpr int type = Source::SYS_SOURCE_MINEENEMYDATA;
  if (!isReady(bSYSTEM_GetMineEnemy) && GlobalData.m_tResourceUpdateTime.size() >= type)
    getWhatNeedDo(type, GlobalData.m_tResourceUpdateTime[type - 1]);
}

void TableSync::stop() {
  ++login;
  outdated.clear();
}
