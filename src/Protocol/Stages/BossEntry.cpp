/*
 * Starts the battles against guild, war, guard and devil bosses. Each function sends its request
 * through BattleEntry::ask, copies the reply into battle data, adds what the scene needs under
 * common names such as nBossLevel, and enters. The first three use a kept level and send its
 * update time; a devil's map is read from the game's own files, so that request carries no time.
 * Fields set after dataOf replace those of the same name in the reply.
 */
#include "Protocol/Stages/BossEntry.h"

#include <algorithm>

#include "Global/Device/AudioMgr.h"
#include "Global/State/BattleMode.h"
#include "Global/State/GlobalData.h"
#include "Global/State/GlobalDefine.h"
#include "Global/Text/LangMgr.h"
#include "Protocol/ProtocolDefine.h"
#include "Protocol/Shop/VipProcess.h"
#include "Protocol/Stages/BattleEntry.h"
#include "Records/Record.h"
#include "core/random.h"
#include "core/registry.h"
#include "platform/io/files.h"
#include "platform/io/json.h"

namespace {
using namespace ProtocolDefine;
using BattleEntry::Kept;

/// Challenges the first one that is alive.
void requestAnyDevil(const Table& list) {
  // The lists run in parallel and count from 1. When no devil has health left, nothing is
  // requested.
  for (int i = 1; i <= list["vnPlayerDevilId"].table().length(); ++i)
    if (list["vnRemainderHp"][i].numberOr(0) > 0)
      return BossEntry::requestDevil(list["vnPlayerDevilId"][i].integer(),
                                     list["vnDevilLevel"][i].integerOr(1), list["vsDevilName"][i]);
}

ON_LOAD(BattleEntry::offer("devil", DEVIL_GetDevilList, requestAnyDevil);)

Kept keptAs(BattleMode mode, const std::string& name, int id) {
  // Boss 7 of "Consortia" is kept as "Consortia7", so each boss has a level of its own on the
  // device.
  return {mode, name + std::to_string(id), id};
}

Ref<Table> sharedBossData(const Table& reply) {
  Ref<Table> data = BattleEntry::dataOf(reply);
  const Record* guild = findPlayerRecord("ConsortiaBOSSRelevant");
  // A single submission is marked by a time of 0, whatever nSubmitHurtTime says.
  data->set("nSubmitTime", reply["bSingleSubmit"].truthy() ? Value(0) : reply["nSubmitHurtTime"]);
  // Without a guild record the battle isn't automatic.
  data->set("bIsAutoBattle", guild && guild->get("IsEnableHook").truthy());
  return data;
}

/// The server only names the devils' maps: they come with the game.
Value devilMap(const Value& name) {
  const std::string file = name.textOr("");
  // Only a bare file name is accepted, so the path stays within the devils' folder. The nil given
  // otherwise makes BattleEntry::enter tell the player that the level is lost.
  if (file.empty() || file.find_first_of("/\\") != std::string::npos) return nil;
  return tryParseJson(HXFileUtil::getFileContent("BattleSceneData/Devil/" + file).value_or(""));
}

/// As other bosses' abilities are told.
std::string skillListOf(const Table& ids, const Table& levels) {
  std::string list;
  // Ids 11 and 12 with levels 3 and 4 give "11_3_12_4". An id without a level, or a level without
  // an id, is left out.
  for (int i = 1; i <= std::min(ids.length(), levels.length()); ++i)
    list += (i > 1 ? "_" : "") + ids[i].toText() + "_" + levels[i].toText();
  return list;
}
}  // namespace

void BossEntry::requestGuildBoss(const GuildBoss& boss, int nBeginType, const Callback& entering) {
  const Kept kept = keptAs(BT_MODE_CONSORTIA, "Consortia", boss.nConsortiaBossId);
  const auto fields =
      table({{"nConsortiaBossId", kept.id}, {"nBeginType", nBeginType}, {"sUpdateTime", kept.updateTime()}});
  // The copying capture also copies what the reference parameters refer to, so the reply may come
  // after the caller's boss and callback are gone.
  BattleEntry::ask(CONSORTIA_BeginConsortiaBoss, fields, [=](const Table& reply) {
    const Ref<Table> data = sharedBossData(reply);
    data->set("nBossId", boss.nBossId);
    data->set("nBossQuality", boss.nBossQuality);
    data->set("nBossLevel", boss.nBossLevel);
    kept.enter(reply, data, entering);
  });
}

void BossEntry::requestWarBoss(int nBossId, int nBeginType, const Callback& entering) {
  const Kept kept = keptAs(BT_MODE_CONSORTI_WARBOSS, "WarBoss", nBossId);
  const auto fields =
      table({{"nBossId", nBossId}, {"nBeginType", nBeginType}, {"sUpdateTime", kept.updateTime()}});
  BattleEntry::ask(WARBOSS_BeginWarBoss, fields, [=](const Table& reply) {
    const Ref<Table> data = sharedBossData(reply);
    // The server sends these amounts as text, and the battle data holds them as numbers.
    data->set("nHp", reply["sHp"].toNumber());
    data->set("nRemainderHp", reply["sRemainderHp"].toNumber());
    kept.enter(reply, data, entering);
  });
}

void BossEntry::requestSubBoss(int nBossSubId, const Callback& entering) {
  const Kept kept = keptAs(BT_MODE_CONSORTI_SUBBOSS, "WarSubBoss", nBossSubId);
  const auto fields = table({{"nBossSubId", nBossSubId}, {"sUpdateTime", kept.updateTime()}});
  BattleEntry::ask(WARBOSS_BeginWarBossSub, fields, [=](const Table& reply) {
    const Ref<Table> data = BattleEntry::dataOf(reply);
    data->set("nHp", reply["sHp"].toNumber());
    data->set("nBossLevel", reply["nBossSubLevel"]);
    // Unlike the other guild battles, this one takes automatic play from the reply and not from
    // the guild record.
    data->set("bIsAutoBattle", reply["nBeginType"] == 1);
    data->set("sPropertyAjust", BattleEntry::propertyAjustOf(reply));
    kept.enter(reply, data, entering);
  });
}

void BossEntry::requestDevil(int nDevilId, int nDevilLevel, const Value& name, const Callback& entering) {
  BattleEntry::ask(DEVIL_BeginDevil, table({{"nPlayerDevilId", nDevilId}}), [=](const Table& reply) {
    // A refusal offers a purchase for the cost type and ends here, before any battle data is made.
    if (!reply["bIsSuccess"].truthy()) return VipProcess::doBuyWnd(reply["nCostType"].integer());
    AudioMgr::playEffectMusic(GlobalDefine::tAudioDefine::BUTTON_ENTER_FIGHT, false);
    const Ref<Table> data = BattleEntry::dataOf(reply);
    data->set("nDevilId", nDevilId);
    data->set("nBossLevel", nDevilLevel);
    data->set("sBossName", name);
    data->set("nBossTemplate", reply["nDevilTemplate"]);
    data->set("sSkillList", skillListOf(reply["vnSkillIds"].table(), reply["vnSkillLevels"].table()));
    const Table* maps = GlobalData.m_tSysSetUp->get("vsDevilMapName").tableOrNull();
    // Picks one of the listed maps at random. Without a list the name is nil, devilMap gives nil
    // too, and the player stays where he is.
    const Value map = maps && maps->length() > 0 ? maps->get(Random::whole(1, maps->length())) : nil;
    BattleEntry::enter({BT_MODE_EVILGOD, map}, devilMap(map), data, entering);
  });
}

Ref<Table> BossEntry::devilResultTexts(const Table& reply) {
  // A devil that is still alive gives a note without a title. A missing nHp counts as 0, that is,
  // as a victory.
  if (reply["nHp"].numberOr(0) > 0)
    return table({{"sNote", LangMgr::format("TEXT_DEVILALIVE", reply["nHp"])}});
  return table({{"sTitle", LangMgr::get("TEXT_DEVILWON")}, {"sNote", LangMgr::get("TEXT_DEVILWONREWARD")}});
}
