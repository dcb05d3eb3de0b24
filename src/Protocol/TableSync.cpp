#include "Protocol/TableSync.h"

#include <algorithm>
#include <bitset>
#include <optional>
#include <string>
#include <vector>

#include "Battle/BattleUtil/ServerTables.h"
#include "Global/GlobalData.h"
#include "Global/GlobalDefine.h"
#include "Global/Timer.h"
#include "Protocol/ProtocolDefine.h"
#include "Protocol/ProtocolProcessorCommon.h"
#include "Protocol/SkillProcess.h"
#include "Protocol/SuitTable.h"
#include "Protocol/SystemProcess.h"
#include "Protocol/VipPrivileges.h"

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

/// The time of the skills stands in a file of its own. Outdated skills are good enough for the first battle
/// only.
std::optional<std::string> readSkills(const std::string& announced) {
  const std::optional<std::string> time = SkillProcess::_readSkillBuffDateFile();
  if (time != announced && !beforeFirstBattle) return time;
  return SkillProcess::_readSkillTotal() ? time.value_or("") : std::optional<std::string>();
}

/// Takes up the copy of a table and gives its update time. None: there is no copy.
std::optional<std::string> readCopy(int type, const std::string& announced) {
  switch (type) {
    case Source::SYS_SOURCE_GUNFEATURE:
      return BattleUtil::readGunFeatureFile();
    case Source::SYS_SOURCE_BULLETGROUP:
      return BattleUtil::readBulletGroupFile();
    case Source::SYS_SOURCE_BULLET:
      return BattleUtil::readBulletFile();
    case Source::SYS_SOURCE_NPCPROPERTY:
      return BattleUtil::readNpcProperty();
    case Source::SYS_SOURCE_NPCTEMPLATE:
      return BattleUtil::readNpcTemplate();
    case Source::SYS_SOURCE_NPCPARAM:
      return BattleUtil::readNpcParam();
    case Source::SYS_SOURCE_SKILLDATA:
      return readSkills(announced);
    case Source::SYS_SOURCE_BUFFERLIST:
      return SkillProcess::readBufferListFile();
    case Source::SYS_SOURCE_LOCALPUSH:
      return readLocalPush();
    case Source::SYS_SOURCE_SUITDATA:
      return PlayerProcess::_readEquipSuitListFile();
    case Source::SYS_SOURCE_BARRAGE:
      return BattleUtil::readBarrageTable();
    case Source::SYS_SOURCE_VIPPRIVILAGE:
      return VipProcess::readVipPrivilageMaxFile();
    default:
      return BattleUtil::readMineEnemyTable();
  }
}

bool isNeededInBattle(int type) {
  return type <= Source::SYS_SOURCE_BUFFERLIST || type == Source::SYS_SOURCE_BARRAGE;
}

bool mayEnterMineCave() {
  Record* player = GlobalData.m_tPlayerInfo ? GlobalData.m_tPlayerInfo->child("PlayerInfoBase") : nullptr;
  return player && player->get("PlayerLevel").numberOr(0) > mineCaveLevel;
}

void request(int type) {
  ProtocolProcessorCommon::send_ProtocolProcessor(
      ProtocolDefine::SYSTEM_GetResource, table({{"nResourceType", type}, {"sLastUpdateTime", ""}}), false);
}

/// Takes up the copy of a table, and asks for the table unless it has the time that the server announced.
void getWhatNeedDo(int type, const std::string& announced) {
  if (type == Source::SYS_SOURCE_MINEENEMYDATA && !mayEnterMineCave()) return;
  const std::optional<std::string> copy = readCopy(type, announced);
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
    if (++type > Source::SYS_SOURCE_MINEENEMYDATA) return;
    auto check = [type, announced, started = login] {
      if (login == started) getWhatNeedDo(type, announced);
    };
    GlobalChkRecordScheduler::startOneTimeSche("getWhatNeedDo", callback(check),
                                               secondsBetweenChecks * (type - 1));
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

void TableSync::stop() {
  ++login;
  outdated.clear();
}
