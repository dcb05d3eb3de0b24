// Where the save files of each type lie and how they are stored.
#include <algorithm>

#include "Global/Config/Config.h"
#include "Global/Net/NetGlobalData.h"
#include "Global/State/GlobalData.h"
#include "Global/Text/LangMgr.h"
#include "platform/io/settings.h"

namespace {

constexpr std::string_view shared = "SaveData";                    // by all players of the device
constexpr std::string_view ofPlayer = "SaveData/servId/playerId";  // the segment stands for the role
constexpr std::string_view packageCopies = "LocalData";

struct FileType {
  std::string_view type;
  std::string_view folder;
  int names = 0;  // arguments in the file's name
  std::string_view crypt = "doubleCrypt";
  std::string_view packageFolder = {};
};

constexpr FileType fileTypes[] = {
    // settings and sign-in
    {"AudioConf", shared},
    {"PlayerSysConf", ofPlayer},
    {"ThirdAuthorizeInfo", shared},
    {"LastLoginInfo", shared},
    {"RoleInfo", shared},
    {"PlayerPreventIndulge", shared},  // a change of role must not reset a minor's count
    {"LocalPushInfo", shared},

    // server tables; the first battle of a fresh installation runs on the copies of the package
    {"NpcTemplateFile", shared, 0, "doubleCrypt", packageCopies},
    {"NpcExParamFile", shared, 0, "doubleCrypt", packageCopies},
    {"NpcPropertyFile", shared, 0, "doubleCrypt", packageCopies},
    {"GunFeatureFile", shared, 0, "doubleCrypt", packageCopies},
    {"BulletGroupFile", shared, 0, "doubleCrypt", packageCopies},
    {"BulletFile", shared, 0, "doubleCrypt", packageCopies},
    {"BarrageListFile", shared, 0, "doubleCrypt", packageCopies},
    {"SkillBuffTotalFile", shared, 0, "doubleCrypt", packageCopies},
    {"BufferListFile", shared, 0, "doubleCrypt", packageCopies},
    {"SkillBuffDateFile", shared},
    {"SkillFile", "SaveData/skill/%s", 2},
    {"EquipSuitListFile", shared},
    {"PlayerVipPrivilegesMax", shared},
    {"MineEnemyFile", shared},

    // the player's own
    {"ChatInfo", ofPlayer},
    {"PayInfo", ofPlayer},
    {"LastPayInfo", shared},  // the limit is the telephone card's
    {"ActivityClickFile", ofPlayer},
    {"SweepHintFile", ofPlayer},
    {"MapSaveSectionFile", ofPlayer, 1},
    {"MapSavePointFile", ofPlayer, 1, "jsonDoubleCrypt"},

    // level data as the server sends it, and when it was changed, by battle mode
    {"MapSaveSectionDataFile", ofPlayer, 1, "mapCrypt"},
    {"MapSaveSectionDataUpdateTime", ofPlayer},
    {"BioPointFile", ofPlayer, 1, "mapCrypt"},
    {"BioPointUpdateTime", ofPlayer},
    {"ArenaPointFile", ofPlayer, 1, "mapCrypt"},
    {"ArenaPointUpdateTime", ofPlayer},
    {"TDPointFile", ofPlayer, 1, "mapCrypt"},
    {"TDPointUpdateTime", ofPlayer},
    {"ConsortiaPointFile", ofPlayer, 1, "mapCrypt"},
    {"ConsortiaPointUpdateTime", ofPlayer},
    {"RollPointFile", ofPlayer, 1, "mapCrypt"},
    {"RollPointUpdateTime", ofPlayer},
    {"ElitePointFile", ofPlayer, 1, "mapCrypt"},
    {"ElitePointUpdateTime", ofPlayer},
    {"PVPPointFile", ofPlayer, 1, "mapCrypt"},
    {"PVPUpdateTime", ofPlayer},
    {"MinePointFile", ofPlayer, 1, "mapCrypt"},
    {"MineUpdateTime", ofPlayer},
    {"WarBossPointFile", ofPlayer, 1, "mapCrypt"},
    {"WarBossUpdateTime", ofPlayer},
    {"WarSubBossPointFile", ofPlayer, 1, "mapCrypt"},
    {"WarSubBossUpdateTime", ofPlayer},
    {"WarBuffPointFile", ofPlayer, 1, "mapCrypt"},
    {"WarBuffUpdateTime", ofPlayer},
    {"ArenaChallengePointFile", ofPlayer, 1, "mapCrypt"},
    {"ArenaChallengeUpdateTime", ofPlayer},
    {"MyStarPointFile", ofPlayer, 1, "mapCrypt"},
    {"MyStarUpdateTime", ofPlayer},
};

/// What the player would miss if the program were killed in the next seconds.
constexpr std::string_view urgent[] = {"AudioConf", "PlayerSysConf", "ThirdAuthorizeInfo", "LastLoginInfo",
                                       "RoleInfo",  "PayInfo",       "LastPayInfo"};

/// What belongs to the device, whichever server the player has joined.
constexpr std::string_view ofDevice[] = {"AudioConf", "PlayerPreventIndulge", "LastPayInfo"};

/// The folder for what is kept of a joined server; empty in one's own game. Server and role ids don't tell
/// them apart: each practice server begins with the same ones.
std::string joinedFolder() {
  std::string name = Settings::get("joinedServer").textOr("");
  if (name.empty()) return {};
  for (size_t at; (at = name.find_first_of("/\\:")) != name.npos;) name[at] = '_';
  return "joined/" + name + "/";
}

/// Of the server and the role logged in; nothing before the login.
std::string playerFolder() {
  const Ref<Table>& login = NetGlobalData.m_tLastLoginInfo;
  Record* player = findPlayerRecord("PlayerInfoBase");
  if (!login || !player) return {};
  return "/" + login->get("serviceId").toText() + "/" + player->get("PlayerId").toText();
}

bool isFileNamePart(const std::string& text) {
  return text.find_first_of(std::string_view("/\\\0", 3)) == text.npos && text.find("..") == text.npos;
}

/// Puts the arguments for the "%s", in order; a "%s" without an argument stays.
std::string filled(std::string_view pattern, const std::vector<std::string>& arguments) {
  std::vector<Value> values(arguments.begin(), arguments.end());
  return LangMgr::formatValues(pattern, values);
}

/// "AudioConf" gives "Aunf9_AudioConf.dat".
std::string fileName(const FileType& row, const std::vector<std::string>& names) {
  std::string type(row.type);
  std::string pattern =
      type.substr(0, 2) + type.substr(type.size() - 2) + std::to_string(type.size()) + "_" + type;
  for (int i = 0; i < row.names; ++i) pattern += "_%s";
  return filled(pattern + ".dat", names);
}

}  // namespace

std::optional<SaveFileInfo> Config::getSaveFileInfo(std::string_view type,
                                                    const std::vector<std::string>& names,
                                                    const std::vector<std::string>& paths) {
  auto row =
      std::find_if(std::begin(fileTypes), std::end(fileTypes), [&](auto& row) { return row.type == type; });
  if (row == std::end(fileTypes)) return std::nullopt;
  if (!std::all_of(names.begin(), names.end(), isFileNamePart)) return std::nullopt;
  if (!std::all_of(paths.begin(), paths.end(), isFileNamePart)) return std::nullopt;
  std::string folder = std::ranges::count(ofDevice, type) ? "" : joinedFolder();
  folder += row->folder == ofPlayer ? std::string(shared) + playerFolder() : filled(row->folder, paths);
  return SaveFileInfo{fileName(*row, names), folder, std::string(row->crypt), std::string(row->packageFolder),
                      row->crypt == "mapCrypt" || std::ranges::count(urgent, type) > 0};
}
