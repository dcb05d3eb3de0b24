#include "server/LocalData.h"

#include "ClientData/Tables/ServerTables.h"
#include "Global/Config.h"
#include "Global/GlobalDefine.h"
#include "Global/SaveFile.h"
#include "Protocol/Player/SkillProcess.h"
#include "core/error.h"
#include "platform/director.h"
#include "platform/files.h"
#include "server/Tables.h"

namespace {
namespace Source = GlobalDefine::tSystemSourceType;

constexpr struct {
  int type;
  void (*takeUp)(const Value& rows, const std::string& updateTime);
  const char* file;
} shipped[] = {{Source::SYS_SOURCE_GUNFEATURE, BattleUtil::updateGunFeatures, "GunFeatureFile"},
               {Source::SYS_SOURCE_BULLETGROUP, BattleUtil::updateBulletGroups, "BulletGroupFile"},
               {Source::SYS_SOURCE_BULLET, BattleUtil::updateBullets, "BulletFile"},
               {Source::SYS_SOURCE_NPCPROPERTY, BattleUtil::UpdateNpcPropertyConfig, "NpcPropertyFile"},
               {Source::SYS_SOURCE_NPCTEMPLATE, BattleUtil::UpdateNpcTemplateConfig, "NpcTemplateFile"},
               {Source::SYS_SOURCE_NPCPARAM, BattleUtil::UpdateNpcExParamConfig, "NpcExParamFile"},
               {Source::SYS_SOURCE_SKILLDATA, SkillProcess::_fillTheSkillData, "SkillBuffTotalFile"},
               {Source::SYS_SOURCE_BUFFERLIST, SkillProcess::updateBufferList, "BufferListFile"},
               {Source::SYS_SOURCE_BARRAGE, BattleUtil::writeBarrageTable, "BarrageListFile"}};
}  // namespace

void LocalData::takeUp() {
  for (const auto& table : shipped) table.takeUp(Tables::rows(table.type), Tables::updateTime(table.type));
}

std::map<std::string, Value> LocalData::make() {
  takeUp();
  for (int second = 0; second < 3; ++second) Director::frame(1);  // the skills are saved a second later
  GlobalFunc::writeWaitingFiles();
  std::map<std::string, Value> copies;
  for (const auto& table : shipped) copies[table.file] = GlobalFunc::readFile(table.file);
  return copies;
}

void LocalData::write(const std::map<std::string, Value>& copies, const std::string& folder) {
  KEngine::setPaths(folder, KEngine::getPackagePath());
  for (const auto& [type, copy] : copies) {
    const SaveFileInfo file = *Config::getSaveFileInfo(type);
    Util::writeTableToFile(type, copy, file.sFileName, file.sLocalFilePath, "doLocalCrypt");
  }
}
