/*
 * Turns the server's bio-base replies into the PlayerBioBase record and starts battles from it.
 * storeBoard builds the record with stages and rewards alternating, storeGuns adds the guns, and
 * request sends the chosen node and enters the battle with the chosen gun. The board has to be
 * stored before the guns, since storeBoard puts a new record in place of the old one. requestNext
 * walks this whole path without a window.
 */
#include "Protocol/Stages/BioStart.h"

#include "Global/Save/ServerRows.h"
#include "Global/State/BattleMode.h"
#include "Global/State/GlobalData.h"
#include "Global/State/GlobalDefine.h"
#include "Global/State/ThePlayer.h"
#include "Global/Text/LangMgr.h"
#include "Global/Util/Modules.h"
#include "Global/View/ItemTexts.h"
#include "Protocol/Player/PlayerItems.h"
#include "Protocol/ProtocolDefine.h"
#include "Protocol/Stages/BattleEntry.h"
#include "Records/Record.h"
#include "core/registry.h"
#include "platform/device/clock.h"

namespace {
using namespace ProtocolDefine;

/// The first stage that isn't passed, with the fullest gun.
void requestNext(const Table& reply) {
  BioStart::storeBoard(reply);
  const Table* board = playerRecord("PlayerBioBase").get("BioMonsterList").tableOrNull();
  if (!board) return;
  // Stages stand at the odd places, each with its reward behind it, hence the steps of 2. On a
  // board of 6 entries the places tried are 1, 3 and 5; when all are passed, the walk stops at the
  // last stage.
  int place = 1;
  while (place + 2 < board->length() && board->get(place)["m_bStatus"].truthy()) place += 2;
  const BioStart::Node node = BioStart::nodeOf(*Record::from(board->get(place)));
  BattleEntry::ask(POINTS_GetChangeGunList, table(), [node](Table& guns) {
    // The guns must be stored first, because fullestGun reads the record and not the reply.
    // Without a usable gun no battle is asked for.
    BioStart::storeGuns(guns);
    if (const Record* gun = BioStart::fullestGun()) BioStart::request(node, *gun);
  });
}

ON_LOAD(BattleEntry::offer("bio", POINTS_GetBiochemistryList, requestNext);)
}  // namespace

BioStart::Node BioStart::nodeOf(const Record& stage) {
  // Index counts stages and rewards together from 0, so the stages have 0, 2, 4 and halving gives
  // the places 0, 1, 2.
  return {stage.get("Index").integer() / 2, stage.get("PointsId").integer(),
          stage.get("Resistance").integerOr(0), stage.get("MonsterLevel").integerOr(1)};
}

void BioStart::request(const Node& node, const Record& gun) {
  const BattleEntry::Kept kept{BT_MODE_BIO, node.nPointsId, node.nPointsId};
  // Put together before the request, so the battle gets the gun as it was when the player asked.
  // The reply handler shares this table and adds only the time.
  const auto battle = table({{"nPointsId", node.nPointsId},
                             {"nPointNum", node.nPointNum},
                             {"nResistance", node.nResistance},
                             {"nMonsterLevel", node.nMonsterLevel},
                             {"gunInfo", gunInfoOf(gun)}});
  BattleEntry::ask(POINTS_BeginBiochemistryPoints,
                   table({{"nPointsNum", node.nPointNum},
                          {"nPointsId", node.nPointsId},
                          {"sUpdateTime", kept.updateTime()}}),
                   [kept, battle](const Table& reply) {
                     battle->set("nPointsTime", reply["nPointsTime"]);
                     kept.enter(reply, battle, callback([] { Modules::tell("WndBiobase:backopenWnd"); }));
                   });
}

Ref<Table> BioStart::victoryTexts(int nPointNum) {
  namespace Kind = GlobalDefine::tBioMonster;
  const Table* board = findPlayerList("BioMonsterList");
  // Lists count from 1, so the stage at place 3 is entry 7 and its reward entry 8. Without a board
  // or a reward the type is nil, and the note is the one for a box.
  const Value reward = board ? board->get(2 * nPointNum + 2) : nil;
  const Value type = reward.isTable() ? reward["m_nType"] : nil;
  return table({{"sTitle", LangMgr::get("TEXT_BIOBASE_WON")},
                {"sNote", LangMgr::get(type == Kind::GUNCHIP ? "TEXT_BIOBASE_WONPIECE"
                                       : type == Kind::CLIP  ? "TEXT_BIOBASE_WONCLIP"
                                                             : "TEXT_BIOBASE_WONBOX")}});
}

void BioStart::storeBoard(const Table& reply) {
  namespace Kind = GlobalDefine::tBioMonster;
  const Ref<Table> stages = ServerRows::fromLists(reply, {"vnPointsId",
                                                          {"vsPointsIcon", "m_sIco"},
                                                          {"vnPointsResistance", "m_nResistance"},
                                                          {"vnPointsBossLevel", "m_nMonsterLevel"},
                                                          {"vbPointsIsPass", "m_bStatus"}});
  auto board = table();
  for (int i = 1; i <= stages->length(); ++i) {
    Table& stage = stages->get(i).table();
    // The length before appending serves as an index from 0: the second stage gets index 2 and its
    // reward 3. nodeOf and victoryTexts depend on this strict alternation.
    stage.set("m_nIndex", board->length());
    stage.set("m_nType", Kind::STAGE);
    board->append(&stage);
    const Value& reward = reply["vnPointsRewardType"][i];
    board->append(table({{"m_nIndex", board->length()},
                         {"m_nType", reward},
                         {"m_sIco", reward == Kind::GUNCHIP ? reply["sItemIcon"] : nil},
                         {"m_bStatus", reply["vbPointsIsReceive"][i]}}));
  }
  const Ref<Table> base = ServerRows::renamed(reply, {{"nResetCount", "m_nReSetTimes"},
                                                      "sResetTip",
                                                      "nMaxPointsNum",
                                                      "nSkipPointsNum",
                                                      {"nNeedRaidsVolume", "m_nRaidsVolume"}});
  base->set("m_tBioMonsterList", board);
  Record& player = playerRecord("PlayerInfo");
  player.set("PlayerBioBase", base);
  // Not to be confused with m_nRaidsVolume above, which comes from nNeedRaidsVolume; this number
  // goes to another record.
  player.setIn("PlayerInfoBaseExtend", "RaidsVolume", reply["nRaidsVolume"]);
  // Comes last because it writes into the PlayerBioBase record that was just replaced; done
  // earlier, its fields would go with the old one.
  storeCollectedGun(reply);
}

void BioStart::storeCollectedGun(const Table& reply) {
  Record& base = playerRecord("PlayerBioBase");
  base.set("CurCollectGun", PlayerProcess::formatItemOne(reply));
  base.set("CurCollectProcess", reply["nItemCurrNum"].toText() + "/" + reply["nItemNeedNum"].toText());
}

Record& BioStart::storeGuns(Table& reply) {
  GlobalFunc::dealItemBuffOtherInfo(reply);
  playerRecord("PlayerInfo").setIn("PlayerBioBase", "CartridgeCount", reply["nClipCount"]);
  Record& base = playerRecord("PlayerBioBase");
  base.set("FillRemark", reply["sFillRemark"]);
  base.set("IsBuyClip", reply["bIsBuyClip"]);
  base.set("BuyClipTicket", reply["nBuyClipTicket"]);
  base.set("BuyClipNum", reply["nBuyClipNum"]);
  base.set("BuyHurtTicket", reply["nBuyHurtTicket"]);
  const int injury = reply["nHurtTime"].integer();
  // The server sends the seconds left, and the record keeps the moment they end: 90 seconds at
  // clock 1000 give 1090. With nothing left it is -1.
  base.set("ResumeTime", injury > 0 ? Clock::seconds() + injury : -1);
  base.set("GunList", PlayerProcess::formatItemList(reply));
  return base;
}

Ref<Table> BioStart::guns() {
  Table* held = playerRecord("PlayerBioBase").get("GunList").tableOrNull();
  // A held list is handed out itself, not as a copy. The empty table isn't part of the record, so
  // whatever is added to it is lost.
  return held ? Ref<Table>(held) : table();
}

Record* BioStart::fullestGun() {
  const double level = ThePlayer::level();
  // No gun counts as -1, so that a gun with 0 bullets is still chosen over none.
  const auto bullets = [](const Record* gun) { return gun ? gun->get("CurBullet").numberOr(0) : -1; };
  Record* fullest = nullptr;
  // The loop holds the list in `all`, which keeps a table made just for this call alive while its
  // items are walked. The comparison is strict, so of guns with 5, 8 and 8 bullets the second
  // wins.
  for (const Ref<Table> all = guns(); const Value& entry : all->items())
    if (Record* gun = Record::from(entry);
        gun->get("ItemNeedLevel").numberOr(0) <= level && bullets(gun) > bullets(fullest))
      fullest = gun;
  return fullest;
}

Ref<Table> BioStart::gunInfoOf(const Record& gun) {
  return table({{"sAnimationIndexCode", gun.get("AnimationIndexCode")},
                {"nGunIndex", gun.get("Gun_index")},
                {"nGunId", gun.get("ItemId")},
                {"nPlayerItemId", gun.get("ItemIndexId")},
                {"nCurCount", gun.get("CurBullet").numberOr(0)}});
}
