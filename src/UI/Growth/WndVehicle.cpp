/*
 * Shows one mount with its next rank, and sends the requests to ride, leave or advance it. The
 * server's reply is kept in m_info and becomes the sole choice of the list; offerChosen then
 * builds both cards, the cost and the buttons from that same table. It therefore needs a reply to
 * have come first. Changes of riding are registered through regChanges, while an advance has its
 * own handler because its reply carries a message.
 */
#include "UI/Growth/WndVehicle.h"

#include "Global/Text/LangMgr.h"
#include "Global/View/Tips.h"
#include "Protocol/Player/PlayerDress.h"
#include "Protocol/ProtocolDefine.h"
#include "core/registry.h"
#include "platform/ui/armature.h"

namespace {
using namespace ProtocolDefine;

OFFER_GROWTH(WndVehicle, onOpenWnd, isRidden)

/// The mount as it is ("Curr") or would be ("Next").
Card cardOf(const Table& info, const std::string& which) {
  // The field names are put together: "Next" reads sNextItemName, nNextQualityRank and
  // vsNextAddProperty, so both halves of the reply must be named alike.
  Card card{shownAs(info["s" + which + "ItemName"], info["s" + which + "ItemIcon"],
                    info["n" + which + "QualityType"]),
            LangMgr::format("GROWTH_MOUNTRANK", info["n" + which + "QualityRank"])};
  for (const Value& property : info["vs" + which + "AddProperty"].table().items())
    card.description.append(property.toText()).append("\n");
  return card;
}
}  // namespace

SCP_METHODS(WndVehicle)

void WndVehicle::onOpenWnd() {
  if (!isExist()) open();
}

// Before the first reply m_info is null, and the answer is false even though the window is open.
bool WndVehicle::isRidden() {
  return isExist() && instance()->m_info && instance()->m_info->get("bIsInUse").truthy();
}

void WndVehicle::onOpen() {
  regOne<&WndVehicle::parse_PLAYER_GetHorseInfoOk>(PLAYER_GetHorseInfoOk);
  regOne<&WndVehicle::parse_PLAYER_AdvancedHorseOk>(PLAYER_AdvancedHorseOk);
  regChanges({PLAYER_UseEquipmentOk, PLAYER_UnloadEquipmentOk});
  GrowthWindow::onOpen();
}

void WndVehicle::requestChoices() { send(PLAYER_GetHorseInfo); }

void WndVehicle::parse_PLAYER_GetHorseInfoOk(const Ref<Table>& reply) {
  m_info = reply;
  const Card mount = cardOf(*reply, "Curr");
  showMount(reply->get("sCurrAnimationIndexCode"));
  showChoices({{reply->get("nPlayerItemId"), mount.item, mount.stage,
                reply->get("bIsInUse").truthy() ? LangMgr::get("GROWTH_RIDDEN") : ""}});
}

void WndVehicle::showMount(const Value& lookCode) {
  HXUIElement& place = child("conMount");
  // Each reply draws the mount anew; without this the figures would pile up.
  place.removeAllChildrenWithCleanup();
  PlayerProcess::eachDressEntry({&lookCode, 1}, [&](int, const Table& entry) {
    const Ref<HXArmature> mount = HXArmature::create(entry["dressedAni"].toText());
    // A look whose animation can't be created leaves the place empty.
    if (!mount) return;
    mount->useBasePoint();
    place.addChild(mount);
    mount->play(0);
  });
}

void WndVehicle::offerChosen() {
  const Table& info = *m_info;
  // The pairs are copied into the buttons' actions, which thus don't depend on m_info still
  // holding this reply when they are tapped. Advancing names the mount by nItemId, riding by
  // nPlayerItemId, and dismounting by both.
  const std::pair<Value, Value> kind{"nItemId", info["nCurrItemId"]},
      own{"nPlayerItemId", info["nPlayerItemId"]};
  Offer offer{.now = cardOf(info, "Curr")};
  // An nNextItemId of -1 means the highest rank: no next card, cost or advance button, but riding
  // stays on offer.
  if (info["nNextItemId"] == -1) {
    offer.obstacle = LangMgr::get("GROWTH_ATTOP");
  } else {
    offer.next = cardOf(info, "Next");
    offer.cost.materials->append(
        asMaterial(shownAs(info["sMitemName"], info["sMitemIcon"], info["nMitemQuality"]),
                   info["nMitemCount"], info["nMitemNeedCount"]));
    offer.progress = {"GROWTH_BLESSING", info["nCurrBlessing"].integer(), info["nMaxBlessing"].integer()};
    offer.buttons.push_back({"GROWTH_ADVANCE", [=, this] { send(PLAYER_AdvancedHorse, {kind}); }});
  }
  auto ride = [=, this] { send(PLAYER_UseEquipment, {own, {"bIsInherit", false}, {"nTakeStatus", 0}}); };
  auto dismount = [=, this] {
    send(PLAYER_UnloadEquipment,
         {own, kind, {"nEquipmentType", GlobalDefine::ItemType::VEHICLE}, {"nTakeStatus", 0}});
  };
  offer.buttons.push_back(info["bIsInUse"].truthy() ? Offer::Button{"GROWTH_REST", dismount, true}
                                                    : Offer::Button{"GROWTH_RIDE", ride, true});
  showOffer(std::move(offer));
}

// The message is shown first, then the window is told of the change like for the other replies.
void WndVehicle::parse_PLAYER_AdvancedHorseOk(const Table& reply) {
  Tips::notice(reply["sTipMessages"].text());
  onChanged();
}
