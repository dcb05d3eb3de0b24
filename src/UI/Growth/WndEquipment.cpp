#include "UI/Growth/WndEquipment.h"

#include <algorithm>

#include "Global/Device/AudioMgr.h"
#include "Global/Save/ServerRows.h"
#include "Global/State/GlobalData.h"
#include "Global/State/ThePlayer.h"
#include "Global/Text/LangMgr.h"
#include "Global/View/Tips.h"
#include "Protocol/Groups.h"
#include "Protocol/Player/EquipProcess.h"
#include "Protocol/Player/PlayerItems.h"
#include "Protocol/ProtocolDefine.h"
#include "Records/Record.h"
#include "core/registry.h"

namespace {
using namespace ProtocolDefine;
using ServerRows::fromLists;

OFFER_GROWTH(WndEquipment, onOpenWnd, reFreshUI, getStarTabPos, getAdvanceTabPos, getGildTabPos,
             getArmourRowPos, getDecomposeBtnPos)
OFFER_GROWTH(WndDecomEquipment, openWnd)

enum Tab { Strengthen, Star, Advance, Gild };
/// By tab.
const struct {
  std::string_view label, impossible;  // keys of texts
  MessageId info, request;
} works[] = {{"GROWTH_STRENGTHEN", "GROWTH_ATTOP", SMITHY_GetUpgradeInfo, SMITHY_Upgrade},
             {"GROWTH_STAR", "GROWTH_ATTOP", SMITHY_GetUpQualityInfo, SMITHY_UpQuality},
             {"GROWTH_ADVANCE", "GROWTH_NOADVANCE", SMITHY_GetAdvancedInfo, SMITHY_Advanced},
             {"GROWTH_GILD", "GROWTH_NOGILD", SMITHY_GetGildingInfo, SMITHY_Gilding}};

Value attributesOf(const Value& bonusText) {
  const Ref<Record> item = Record::create("ItemBase", table({{"m_sItemBuffString", bonusText}}));
  const Value bonus = GlobalFunc::getItemBuff(*item, ItemBuffKind::ItemBuff);
  return bonus.isTable() ? Record::from(bonus)->getWithOutCrypt("AttrbuteBuff") : nil;
}

std::string stageOf(const Value& item) { return stageText(item["m_nItemCurLevel"], item["m_nItemRank"]); }
Card cardOf(const Value& item) { return {item, stageOf(item), attributesOf(item["m_sItemBuffString"])}; }

struct Goal {
  int level;
  int64_t gold;
};
/// How far the player's level and his gold let him strengthen a piece at once, and for how much. The price
/// grows with the piece's level.
Goal allLevels(const Value& item, const Table& reply) {
  const int most = std::min(ThePlayer::level(), item["m_nItemMaxLevel"].integer());
  Goal goal{reply["nLevel"].integer(), reply["nNeedGold"].integer()};
  const double perLevel = reply["nNeedGold"].number() / (goal.level - 1.0);
  while (goal.level > 1 && goal.level < most) {
    const auto next = static_cast<int64_t>(perLevel * goal.level);
    if (goal.gold + next > ThePlayer::gold()) break;
    goal.gold += next;
    ++goal.level;
  }
  return goal;
}

Ref<Table> gearIn(Table& reply) {
  GlobalFunc::dealItemBuffOtherInfo(reply);
  return PlayerProcess::formatItemList(reply);
}

/// Gives each piece what one step needs, under that member. The suffix tells the lists of the steps apart.
void addNeeds(const Table& gear, const Table& reply, const char* member, const std::string& suffix) {
  const std::string ids = "vnAdvancedItemIds" + suffix, counts = "vnAdvancedItemNum" + suffix;
  Groups needs(fromLists(reply, {{ids.c_str(), "m_nItemId"}, {counts.c_str(), "m_nItemCountHope"}}));
  for (int i = 1; i <= gear.length(); ++i)
    if (const Ref<Table> own = needs.next(reply["vnAdvancedCount" + suffix][i]); !own->empty())
      gear[i].table().set(member, table({{"m_tMaterialList", own}}));
}
}  // namespace

// ---- forging

SCP_METHODS(WndEquipment, onDecompose)

void WndEquipment::onOpenWnd(const Value& tab) {
  if (isExist()) instance()->remove();
  open(std::clamp<int>(tab.toNumber().integerOr(1) - 1, Strengthen, Gild));
}

WndEquipment::WndEquipment(int tab)
    : GrowthWindow("EquipUpLevel",
                   {works[Strengthen].label, works[Star].label, works[Advance].label, works[Gild].label},
                   tab) {}

Value WndEquipment::getArmourRowPos() {
  if (!isExist()) return nil;
  for (const Value& piece : instance()->m_gear->items())
    if (piece["m_nItemType"] == GlobalDefine::ItemType::EQUIPMENT) return getRowPos(piece["m_nItemIndexId"]);
  return nil;
}

void WndEquipment::onOpen() {
  regOne<&WndEquipment::parse_PLAYER_GetEquipmentGrowListOk>(PLAYER_GetEquipmentGrowListOk);
  regOne<&WndEquipment::parse_SMITHY_GetUpgradeInfoOk>(SMITHY_GetUpgradeInfoOk);
  for (MessageId info : {SMITHY_GetUpQualityInfoOk, SMITHY_GetAdvancedInfoOk, SMITHY_GetGildingInfoOk})
    regOne<&WndEquipment::parse_StepInfoOk>(info);
  regChanges({SMITHY_UpgradeOk, SMITHY_UpQualityOk, SMITHY_AdvancedOk, SMITHY_GildingOk});
  GrowthWindow::onOpen();
}

void WndEquipment::onDecompose() {
  AudioMgr::playClick();
  WndDecomEquipment::openWnd();
}

void WndEquipment::requestChoices() { send(PLAYER_GetEquipmentGrowList); }

void WndEquipment::parse_PLAYER_GetEquipmentGrowListOk(Table& reply) {
  m_gear = fromLists(reply, {{"vnIsInused", "place"}}, gearIn(reply));
  addNeeds(*m_gear, reply, "m_tItemGoldPlatingInfo", "");
  addNeeds(*m_gear, reply, "m_tItemUpQualityInfo", "2");
  auto stuff = table();
  for (int i = 1; const Value& id : reply["vnMaterialItemId"].table().items())
    stuff->set(id, table({{"m_nItemCount", reply["vnMaterialItemNum"][i++]}}));

  std::vector<Choice> choices;
  for (const Value& item : m_gear->items()) {
    const bool isReady = (m_tab == Star && EquipProcess::_judgeUpRank(item.table(), *stuff, true)) ||
                         (m_tab == Gild && EquipProcess::_judgeGild(item.table(), *stuff, true)) ||
                         (m_tab == Advance && item["m_bIsAdvanced"].truthy());
    const int place = item["place"].integer();
    const char* mark = isReady      ? "GROWTH_READY"
                       : place == 1 ? "GROWTH_WORN"
                       : place      ? "PACK_CARRIED"
                                    : nullptr;
    choices.push_back({item["m_nItemIndexId"], item, stageOf(item), mark ? LangMgr::get(mark) : "", isReady});
  }
  showChoices(std::move(choices));
}

void WndEquipment::offerChosen() { send(works[m_tab].info, {{"nPlayerItemId", m_chosen}}); }

void WndEquipment::parse_SMITHY_GetUpgradeInfoOk(const Table& reply) {
  const Value item = chosenOf(*m_gear, "m_nItemIndexId");
  if (item.isNil()) return;
  if (reply["nLevel"] == -1)
    return showOffer({.now = cardOf(item), .obstacle = LangMgr::get("GROWTH_ATTOP")});
  auto strengthen = [this, id = m_chosen](bool allAtOnce) {
    return [=, this] { send(SMITHY_Upgrade, {{"nPlayerItemId", id}, {"bIsOneKey", allAtOnce}}); };
  };
  auto strengthenAll = [this, all = strengthen(true), goal = allLevels(item, reply)] {
    Tips::ask(LangMgr::format("GROWTH_ASKALL", goal.level, goal.gold), callback(this, all));
  };
  showOffer(
      {.now = cardOf(item),
       .next = Card{item, stageText(reply["nLevel"], item["m_nItemRank"]), attributesOf(reply["sOtherInfo"])},
       .cost = {reply["nNeedGold"].integer(), table(), reply["nLevel"].integer()},
       .buttons = {{"GROWTH_STRENGTHEN", strengthen(false)}, {"GROWTH_STRENGTHENALL", strengthenAll}}});
}

/// Of a star, of advancing or of gilding.
void WndEquipment::parse_StepInfoOk(const Table& reply) {
  const Value item = chosenOf(*m_gear, "m_nItemIndexId");
  if (item.isNil() || m_tab == Strengthen) return;
  const auto& work = works[m_tab];
  if (reply["nNextItemId"] == -1) {
    const bool isLastKind = m_tab == Advance && !item["m_bIsCanAdvanced"].truthy();
    return showOffer(
        {.now = cardOf(item), .obstacle = LangMgr::get(isLastKind ? "GROWTH_ATTOP" : work.impossible)});
  }
  showOffer({.now = cardOf(item),
             .next = Card{shownAs(reply["sNextItemName"], reply["sNextItemIcon"], reply["nNextQualityType"]),
                          stageText(reply["nNextItemLevel"], reply["nNextQualityRank"]),
                          attributesOf(reply["sNextOtherInfo"])},
             .cost = costIn(reply),
             .buttons = {{work.label, [this, &work, id = m_chosen] {
                            send(work.request, {{"nPlayerItemId", id}});
                          }}}});
}

// ---- taking apart

SCP_METHODS(WndDecomEquipment)

void WndDecomEquipment::openWnd() {
  if (!isExist()) open();
}

void WndDecomEquipment::onOpen() {
  regOne<&WndDecomEquipment::parse_SMITHY_GetDecomposeListOk>(SMITHY_GetDecomposeListOk);
  regOne<&WndDecomEquipment::parse_SMITHY_DecomposeOk>(SMITHY_DecomposeOk);
  GrowthWindow::onOpen();
}

void WndDecomEquipment::requestChoices() { send(SMITHY_GetDecomposeList); }

void WndDecomEquipment::parse_SMITHY_GetDecomposeListOk(Table& reply) {
  m_gear = gearIn(reply);
  Groups remains(fromLists(reply, {{"vsDecomposeItemName", "m_sItemName"},
                                   {"vsDecomposeItemIcon", "m_sItemIcon"},
                                   {"vnDecomposeItemQuality", "m_nItemQuality"},
                                   {"vnDecomposeItemNum", "m_nItemCount"}}));
  std::vector<Choice> choices;
  for (int i = 1; const Value& item : m_gear->items()) {
    item.table().set("remains", remains.next(reply["vnDecomposeItemCount"][i++]));
    choices.push_back({item["m_nItemIndexId"], item, stageOf(item)});
  }
  auto combat = [](const Choice& choice) { return choice.item["m_nItemCombat"].numberOr(0); };
  if (!choices.empty()) std::ranges::min_element(choices, {}, combat)->isSuggested = true;
  showChoices(std::move(choices));
}

void WndDecomEquipment::offerChosen() {
  const Value item = chosenOf(*m_gear, "m_nItemIndexId");
  const Callback decompose = callback(this, [this, id = m_chosen] {
    send(SMITHY_Decompose, {{"vnPlayerItemId", list({id})}});
  });
  auto ask = [=] { Tips::ask(LangMgr::format("GROWTH_ASKDECOMPOSE", item["m_sItemName"]), decompose); };
  showOffer({.now = cardOf(item), .gains = &item["remains"].table(), .buttons = {{"GROWTH_DECOMPOSE", ask}}});
}

void WndDecomEquipment::parse_SMITHY_DecomposeOk() {
  GlobalData.m_tStrongerList.clear();  // it may be what waits to be offered
  Tips::notice(LangMgr::get("GROWTH_DECOMPOSED"));
  onChanged();
  WndEquipment::refresh();
}
