/*
 * Leads the player into either of two wave modes, which differ only in the constants that describe
 * them. A request first gets the mode's configuration, unless the login already keeps the waves
 * made from it, and then asks for the run itself. The reply to that is joined with the kept waves
 * and handed to BattleEntry. Both modes are also offered by name on load, and then start at the
 * hardest difficulty open to the player. The configurations come as parallel flat lists, which are
 * cut here into waves and groups.
 */
#include "Protocol/Stages/WaveStart.h"

#include <map>

#include "Global/Save/ServerRows.h"
#include "Global/Scene/SceneNames.h"
#include "Global/State/BattleMode.h"
#include "Global/State/GlobalData.h"
#include "Global/State/ThePlayer.h"
#include "Global/Util/Modules.h"
#include "Protocol/Groups.h"
#include "Protocol/ProtocolDefine.h"
#include "Protocol/ProtocolProcessorCommon.h"
#include "Protocol/Stages/BattleEntry.h"
#include "core/registry.h"

namespace {
using namespace ProtocolDefine;

// Joins the parallel lists, so that the entries with the same index make one row. The endless mode
// has them in its configuration, the dodge mode in the reply that begins a run.
Ref<Table> dropRows(const Table& reply) {
  return ServerRows::fromLists(reply, {{"vnItemId", "itemId"},
                                       {"vsItemIcon", "itemIcon"},
                                       {"vnItemType", "itemType"},
                                       {"vnItemSubType", "itemSubType"},
                                       {"vnItemNum", "itemNum"}});
}

/// The waves that the server has told, by mode and difficulty.
struct KnownWaves : std::map<std::pair<BattleMode, int>, Ref<Table>> {};

// The reply handlers capture this, so an object must outlive its requests. The two constants below
// do, as they last as long as the program.
struct WaveMode {
  BattleMode mode;
  const char *mapName, *levelKey;
  MessageId config, begin;
  Ref<Table> (*buildWaves)(const Table& config);
  /// What the reply that begins a run adds to them.
  Ref<Table> (*dataOfRun)(const Table& reply);

  // A first look makes an empty entry, and null is how request knows that the configuration has
  // yet to be asked for. The mode is part of the key, so difficulty 2 of one mode never meets that
  // of the other.
  Ref<Table>& waves(int difficulty) const { return loginPart<KnownWaves>()[{mode, difficulty}]; }

  void request(int difficulty) const {
    if (waves(difficulty)) return requestRun(difficulty);
    BattleEntry::ask(config, table({{"nDifficulty", difficulty}}), [=, this](const Table& reply) {
      // The waves must be kept before the run is asked for, since the handler of its reply reads
      // them from there without a check.
      waves(difficulty) = buildWaves(reply);
      requestRun(difficulty);
    });
  }

  void requestRun(int difficulty) const {
    // The handler keeps a copy: the update time goes out with the request, and the same object
    // then finds the level from the reply.
    const BattleEntry::Kept kept{mode, mapName};
    BattleEntry::ask(begin, table({{"sUpdateTime", kept.updateTime()}, {"nDifficulty", difficulty}}),
                     [=, this](const Table& reply) {
                       const Ref<Table> battle = dataOfRun(reply);
                       // The waves are added to the run's table and not the other way round, so
                       // what belongs to one run stays out of the kept table. Where both have a
                       // name, the waves' value wins.
                       for (auto [name, value] : *waves(difficulty)) battle->set(name, value);
                       const Value file = BattleUtil::getBattleFileName(mode, 1, 1);
                       BattleEntry::enter({mode, file}, kept.levelOf(reply), battle, callback([] {
                                            Modules::tell("WndTDChallengePanel:onDelayTDChallenge");
                                          }));
                     });
  }

  /// The hardest that the player's level allows.
  int openDifficulty() const {
    const int level = ThePlayer::level();
    int difficulty = 1;
    for (std::string name : {"_hard", "_incubus", "_hell"}) {
      const auto needed = GlobalData.m_tMenuOpenLevel.find(levelKey + name);
      // Each comparison adds 1 or 0, and a name without an entry adds 0. With needed levels of 20,
      // 40 and 60, a player of level 45 gets 1 + 1 + 1 + 0 = 3. The sum is the hardest open
      // difficulty only while the needed levels rise from name to name.
      difficulty += needed != GlobalData.m_tMenuOpenLevel.end() && level >= needed->second;
    }
    return difficulty;
  }
};

const WaveMode endless{BT_MODE_TOWERDEFENSE,
                       "TD1",
                       "TDChallengeEndless",
                       TDDEKARON_GetEndlessDekaronConfig,
                       TDDEKARON_BeginEndlessDekaron,
                       WaveStart::endlessWaves,
                       [](const Table& reply) {
                         return table({{"nMultiple", reply["nMultiple"]}});
                       }};

const WaveMode dodge{BT_MODE_ROLL,
                     "Roll1",
                     "TDChallengeDekaron",
                     TDDEKARON_GetDodgeDekaronConfig,
                     TDDEKARON_BeginDodgeDekaron,
                     WaveStart::dodgeWaves,
                     [](const Table& reply) {
                       return table({{"tPailGold", reply["vnPailGold"]}, {"tLootItemData", dropRows(reply)}});
                     }};

// The difficulty is worked out when an offer is taken, not on load, so it follows the player's
// level.
ON_LOAD(BattleEntry::offer("endless", [] { WaveStart::requestEndless(endless.openDifficulty()); });
        BattleEntry::offer("dodge", [] { WaveStart::requestDodge(dodge.openDifficulty()); });)
}  // namespace

void WaveStart::requestEndless(int difficulty) { endless.request(difficulty); }
void WaveStart::requestDodge(int difficulty) { dodge.request(difficulty); }

Ref<Table> WaveStart::endlessWaves(const Table& config) {
  const Ref<Table> waves = ServerRows::fromLists(config, {{"vnWaveNum", "nWave"},
                                                          {"vnMonsterLevel", "nLevel"},
                                                          {"vsBaseType", "sGroupTemplateId"},
                                                          {"vnBasePropertyType", "nNormalPro"},
                                                          {"vsEliteType", "sBoss"},
                                                          {"vnElitePropertyType", "nEliteProType"},
                                                          {"vnFeatureNum", "nFetureCount"},
                                                          {"vsSkillList", "sFeatureList"},
                                                          {"vnWaveTime", "nWaveGapTime"}});
  // The drops of all waves stand in one list, and vnDropNum tells how many belong to each. Counts
  // of 2, 1 and 3 give the first wave rows 1 and 2, the second row 3, the third rows 4 to 6. Every
  // wave must take its share in turn, or the later ones get the wrong rows.
  Groups rows(dropRows(config));
  auto drops = list();
  for (int wave = 1; wave <= waves->length(); ++wave) drops->append(rows.next(config["vnDropNum"][wave]));
  return table({{"m_tCallEnemyData", waves}, {"TDLootItemData", drops}});
}

/// The barrels come in the order of the groups, whatever that of the waves.
Ref<Table> WaveStart::dodgeWaves(const Table& config) {
  // The map sorts the groups by number, and the waves of a group keep their order. Groups 2, 1, 2
  // with times 5, 8, 9 become group 1 with 8 and group 2 with 5 and 9, so the first nSplitCount
  // barrels go to time 8. A wave whose group is missing or below 1 is left out and takes no
  // barrels. Gaps in the numbers close up, as the groups are appended one after another.
  std::map<int, std::vector<Value>> timesByGroup;
  for (int wave = 1; wave <= config["vnWaveNum"].table().length(); ++wave)
    if (const int group = config["vnGroup"][wave].integerOr(0); group >= 1)
      timesByGroup[group].push_back(config["vnTime"][wave]);
  Groups barrels(&config["vnPoint"].table());
  auto groups = list();
  for (const auto& [group, times] : timesByGroup) {
    auto waves = list();
    for (const Value& time : times)
      waves->append(table({{"nTime", time}, {"tMonsterIdList", barrels.next(config["nSplitCount"])}}));
    groups->append(waves);
  }
  return table({{"m_tCallEnemyData", groups}});
}
