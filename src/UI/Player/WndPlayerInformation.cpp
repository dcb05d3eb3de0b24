#include "UI/Player/WndPlayerInformation.h"

#include <algorithm>

#include "Global/State/GlobalData.h"
#include "Global/State/ThePlayer.h"
#include "Global/Text/LangMgr.h"
#include "Global/View/Tips.h"
#include "Protocol/Player/PlayerProcess.h"
#include "Protocol/ProtocolDefine.h"
#include "Protocol/ProtocolProcessorCommon.h"
#include "UI/Item/CellEquipment.h"
#include "UI/Player/CellEquipmentSubPopupBox.h"
#include "UI/Player/Figure.h"
#include "UI/Player/WndBackpack.h"
#include "UI/Teach/CellTeach.h"
#include "core/registry.h"
#include "platform/ui/containers.h"
#include "platform/ui/widgets.h"

namespace {
using namespace ProtocolDefine;

OFFER(WndPlayerInformation, openPlayInfoWnd, openPackWnd, openOtherPlayInfoWnd, showOther, setBtnPackStatus,
      isExist)

bool canBefriend(const Record& other) {
  return !other.get("IsFriend").truthy() && !other.get("IsCrossFriend").truthy() &&
         other.get("PlayerId") != ThePlayer::id();
}
}  // namespace

SCP_METHODS(WndPlayerInformation, onPage, onAddFriend)

// ---- opening

void WndPlayerInformation::openOwn(bool showsPack) {
  removeOld(instance());
  open(nullptr, showsPack);
}

void WndPlayerInformation::openOtherPlayInfoWnd(int playerId, const Value&, bool isRobot,
                                                const Value& serverId) {
  ProtocolProcessorCommon::send_ProtocolProcessor(
      FRIEND_GetFriendInfo,
      table({{"nFriendId", playerId}, {"bIsRobot", isRobot}, {"nAreaId", serverId.integerOr(0)}}));
}

void WndPlayerInformation::showOther(const Value& player) {
  removeOld(instance());
  open(Ref<Record>(Record::from(player)));
}

void WndPlayerInformation::onOpen() {
  show("groupPage", !m_other);
  show("btnAddFriend", m_other && canBefriend(*m_other->child("PlayerInfoBase")));
  if (!m_other) {
    for (MessageId changed : {PLAYER_UseEquipmentOk, PLAYER_ChangeAllEquipmentOk, PLAYER_UnloadEquipmentOk,
                              PLAYER_UseItemOk, PLAYER_SaleItemOk})
      regOne<&WndPlayerInformation::parse_Changed>(changed);
    child("conPack").addChild(WndBackpack::createElement().element);
    child<HXUICheckBoxGroup>("groupPage").setCheckIndex(m_showsPack);
    parse_Changed();
  }
  showPage();
  showPlayer();
  CellTeach::nextTeach();
}

// ---- making friends

void WndPlayerInformation::onAddFriend() {
  if (!chkClickInterval(1)) return;
  const Record& other = *m_other->child("PlayerInfoBase");
  regOne<&WndPlayerInformation::parse_FRIEND_AddFriendOk>(FRIEND_AddFriendOk);
  send(FRIEND_AddFriend,
       {{"vnPlayerId", list({other.get("PlayerId")})}, {"vbIsRobot", list({other.get("IsRobot").truthy()})}});
}

void WndPlayerInformation::parse_FRIEND_AddFriendOk(const Table& reply) {
  Tips::notice(reply["sMessage"].text());
  show("btnAddFriend", false);
  send(CHAT_GetOnlineFriendList, {}, false);  // the chat may lie below
}

// ---- what shows

void WndPlayerInformation::onPage() {
  m_showsPack = child<HXUICheckBoxGroup>("groupPage").getCheckIndex() == 1;
  showPage();
}

void WndPlayerInformation::showPage() {
  show("conPack", m_showsPack);
  show("conAttributes", !m_showsPack);
}

void WndPlayerInformation::setBtnPackStatus(bool hasCome) {
  if (hasCome && instance() && !instance()->m_other) instance()->showPlayer();
}

void WndPlayerInformation::showPlayer() {
  const Record& player = m_other ? *m_other : playerRecord("PlayerInfo");
  const Record& base = *player.child("PlayerInfoBase");
  setText("txtName", base.get("PlayerName"));
  setText("txtLevel",
          LangMgr::format("PLAYER_LEVEL", base.get("PlayerLevel"), base.get("PlayerVipLevel").integerOr(0)));
  const std::string guild = base.get("PlayerGuildName").textOr("");
  setText("txtGuild", guild.empty() ? LangMgr::get("TEXT_NONE") : guild);
  setText("txtCombat", LangMgr::format("ITEM_COMBAT", base.get("PlayerCombat").integerOr(0)));
  showFigure(child("conFigure"), PlayerProcess::getPlayerDress(LookKind::UI, player.child("PlayerDressed"),
                                                               base.get("PlayerSex").integerOr(0)));
  showWorn(player);
  showAttributes(player);
}

void WndPlayerInformation::showWorn(const Record& player) {
  const Record* equipment = player.child("PlayerEquipment");
  for (const char* slot :
       {"Helmet", "Armor", "Gloves", "Leggings", "Boots", "Belt", "Gun", "Dressed", "Vehicle"}) {
    HXUIElement& place = child("con" + std::string(slot));
    place.removeAllChildrenWithCleanup();
    Record* item = equipment ? equipment->child(slot) : nullptr;
    if (!item || item->get("ItemIcon").isNil()) continue;  // a slot may hold gems alone
    auto showDetails = callback([isOwn = !m_other](const Value& worn) {
      if (isOwn)
        CellEquipmentSubPopupBox::openWnd(worn, true);
      else
        WndPopupBox::showOther(worn);
    });
    const bool isGun = slot == std::string_view("Gun");
    auto [element, icon] = CellEquipment::createElement();
    icon->setWndData(isGun ? 0.9 : 1, item, GlobalDefine::ItemWndType::USEEQUIPMENT, showDetails, item);
    if (isGun) icon->setGun();
    place.addChild(element);
  }
}

void WndPlayerInformation::showAttributes(const Record& player) {
  const Record& base = *player.child("PlayerInfoBase");
  const double experience = base.get("PlayerCurrentExp").numberOr(0),
               needed = base.get("PlayerNextExp").numberOr(0);
  child<HXUIProgress>("progExp").setPercentage(needed > 0 ? std::min(100.0, 100 * experience / needed) : 100);
  setText("txtExp", Value(experience).toText() + "/" + Value(needed).toText());

  const Record* attribute = player.child("PlayerAttribute");
  if (!attribute) return;
  if (const Record* values = attribute->child("PlayerAttributebase"))
    for (const char* key : {"Hp", "Attack", "Defense", "Crit", "Accurate"})
      setText("txt" + std::string(key), values->get(key).numberOr(0));
  std::string effects;
  if (const Table* special = attribute->get("SpecilBuffList").tableOrNull())
    for (const Value& effect : special->items())
      effects += Record::from(effect)->get("BuffDesc").textOr("") + "<BR>4</BR>";
  setText("listEffects", effects);
}

// ---- what changes

/// Asks for what the player has now.
void WndPlayerInformation::parse_Changed() {
  PlayerProcess::sendGetPlayerInfo(this);
  PlayerProcess::getPakcList(ThePlayer::id(), this);
}
