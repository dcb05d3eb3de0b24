#include "server/LocalData.h"

#include <filesystem>
#include <fstream>

#include "ClientData/Tables/ServerTables.h"
#include "ClientData/Tables/SkillProcess.h"
#include "Global/Config/Config.h"
#include "Global/Save/SaveFile.h"
#include "Global/State/GlobalDefine.h"
#include "core/error.h"
#include "platform/io/files.h"
#include "platform/io/json.h"
#include "platform/ui/director.h"
#include "server/DataFiles.h"
#include "server/GameTables.h"
#include "server/LevelPlan.h"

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

void LocalData::writeLevels(const std::string& folder) {
  namespace fs = std::filesystem;
  const fs::path plans = "levels/shipped", root = KEngine::getPackagePath() / plans;
  for (const auto& entry : fs::recursive_directory_iterator(root)) {
    if (!entry.is_regular_file()) continue;
    const fs::path name = entry.path().lexically_relative(root);
    const fs::path scene = (fs::path(folder) / "BattleSceneData" / name).replace_extension();
    const Ref<Table> level = DataFiles::read((plans / name).string());
    fs::create_directories(scene.parent_path());
    std::ofstream file(scene);
    file << toJson(LevelPlan::expand(*level, *level)) << std::flush;  // it is its own stage
    check(file.good(), "can't write " + scene.string());
  }
}
