#include "Protocol/Stages/BioStart.h"

#include "ClientData/Record.h"
#include "Global/GlobalData.h"
#include "Global/ItemTexts.h"
#include "Global/Modules.h"
#include "Protocol/Player/PlayerItems.h"
#include "Protocol/ProtocolDefine.h"
#include "Protocol/Stages/BattleEntry.h"
#include "core/registry.h"
#include "platform/clock.h"

namespace {
using namespace ProtocolDefine;

/// The first stage that isn't passed, with the fullest gun.
void requestNext(const Table& board) {
  int place = 1;
  while (place < board["vnPointsId"].table().length() && board["vbPointsIsPass"][place].truthy()) ++place;
  const BioStart::Node node{place - 1, board["vnPointsId"][place].integer(),
                            board["vnPointsResistance"][place].integer(),
                            board["vnPointsBossLevel"][place].integer()};
  BattleEntry::ask(POINTS_GetChangeGunList, table(), POINTS_GetChangeGunListOk, [node](Table& guns) {
    BioStart::storeGuns(guns);
    if (const Record* gun = BioStart::fullestGun()) BioStart::request(node, *gun);
  });
}

ON_LOAD(NamedFunctions::add("Enter:bio", callback([] {
                              BattleEntry::ask(POINTS_GetBiochemistryList, table(),
                                               POINTS_GetBiochemistryListOk, requestNext);
                            }));)
}  // namespace

void BioStart::request(const Node& node, const Record& gun) {
  const BattleEntry::Kept kept{BT_MODE_BIO, node.nPointsId, node.nPointsId};
  const auto battle = table({{"nPointsId", node.nPointsId},
                             {"nPointNum", node.nPointNum},
                             {"nResistance", node.nResistance},
                             {"nMonsterLevel", node.nMonsterLevel},
                             {"gunInfo", gunInfoOf(gun)}});
  BattleEntry::ask(POINTS_BeginBiochemistryPoints,
                   table({{"nPointsNum", node.nPointNum},
                          {"nPointsId", node.nPointsId},
                          {"sUpdateTime", kept.updateTime()}}),
                   POINTS_BeginBiochemistryPointsOk, [kept, battle](const Table& reply) {
                     battle->set("nPointsTime", reply["nPointsTime"]);
                     Modules::tell("WndBiobase:backopenWnd");
                     BattleEntry::enter({BT_MODE_BIO, reply["sFileName"]}, kept.levelOf(reply), battle);
                   });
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
  base.set("ResumeTime", injury > 0 ? Clock::seconds() + injury : -1);
  base.set("GunList", PlayerProcess::formatItemList(reply));
  return base;
}

Record* BioStart::fullestGun() {
  const double level = playerRecord("PlayerInfoBase").get("PlayerLevel").number();
  const auto bullets = [](const Record* gun) { return gun ? gun->get("CurBullet").numberOr(0) : -1; };
  Record* fullest = nullptr;
  for (const Value& entry : playerRecord("PlayerBioBase").get("GunList").table().items())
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
