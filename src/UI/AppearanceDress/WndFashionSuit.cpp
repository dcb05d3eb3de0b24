/*
 * Lets the player browse outfits, see them on a figure, and activate, put on or take off the
 * selected one. The server's list is turned into rows and stored in the player's wardrobe record,
 * from which the list, the preview, the details and the totals are read back. The selection is a
 * cell tag; a tap on a cell changes it and redraws the window. A tap on the main button starts the
 * step that fits the outfit's status, and the server's answer changes the stored status before the
 * next redraw.
 */
#include "UI/AppearanceDress/WndFashionSuit.h"

#include <algorithm>
#include <numbers>

#include "Global/Device/AudioMgr.h"
#include "Global/Device/PlatformCheck.h"
#include "Global/State/GlobalData.h"
#include "Global/Text/LangMgr.h"
#include "Global/View/Tips.h"
#include "Protocol/Player/PlayerItems.h"
#include "Protocol/ProtocolDefine.h"
#include "Records/Record.h"
#include "UI/Item/CellEquipment.h"
#include "UI/Player/Totals.h"
#include "UI/Player/WndPlayerInformation.h"
#include "UI/Task/TaskGuide.h"
#include "UI/Teach/CellTeach.h"
#include "core/registry.h"
#include "platform/ui/widgets.h"

namespace {
using namespace ProtocolDefine;

OFFER(WndFashionSuit, onOpenWnd, isExist, getPosition)

enum Status { notObtained = 1, obtained, activated, worn };

// The mark lies on the outfit's cell in the list, the button picture on the window's main button.
struct StatusPictures {
  std::string_view mark, button;
};

// A missing or unknown status gives two empty names.
StatusPictures picturesOf(const Record& suit) {
  switch (suit.get("Status").integerOr(0)) {
    case notObtained:
      return {"common/text/others/text_others_weihuode.png", "common/text/button/text_btn_jihuo.png"};
    case obtained:
      // There is no mark here because the cell shows the text "ttfGet" in its place.
      return {"", "common/text/button/text_btn_jihuo.png"};
    case activated:
      return {"common/text/others/text_others_yihuode.png", "common/text/button/text_btn_chuanshang.png"};
    case worn:
      return {"common/text/others/text_others_yichuanshang.png", "common/text/button/text_btn_xiexia.png"};
  }
  return {};
}

Record& wardrobe() { return playerRecord("PlayerAppearanceDress"); }

/// A member of the first way to get the suit; empty when there is none.
std::string firstWay(const Record& suit, std::string_view member) {
  const auto ways = suit.get("GetGuild").itemsOrNone();
  return ways.empty() ? "" : ways.front()[member].textOr("");
}

/// During a store's review nothing speaks of VIPs.
std::string acquireText(const Record& suit) {
  constexpr std::string_view vip = "VIP";
  std::string text = firstWay(suit, "m_sDirectName");
  if (!GlobalFunc::chkNotNeedVip()) return text;
  // Upper case comes first, so that one search finds "vip" and "Vip" as well. Only a to z change;
  // the bytes of longer UTF-8 characters lie outside that range. The rest of the text stays in
  // capitals too: "Buy in Vip shop" ends as "BUY IN  SHOP".
  std::ranges::transform(text, text.begin(), [](char c) { return c >= 'a' && c <= 'z' ? c - 'a' + 'A' : c; });
  // The search starts from the front after each cut, so a "VIP" that forms where two pieces meet
  // goes as well: "VVIPIP" becomes "VIP" and then nothing.
  for (size_t at; (at = text.find(vip)) != text.npos;) text.erase(at, vip.size());
  return text;
}

/// A line of markup for each value above 0, behind the picture of its name.
std::string bonusLines(std::initializer_list<std::pair<std::string_view, Value>> values) {
  std::string markup;
  for (const auto& [name, value] : values) {
    // A missing value counts as 0 and is skipped like one.
    if (value.numberOr(0) <= 0) continue;
    // The break goes in front of a line and not behind it, so skipped values leave no gaps. If
    // just the second and fourth values are above 0, the markup has two lines and one break.
    if (!markup.empty()) markup += "<BR>10</BR>";
    markup.append(R"(<I Z="1">fashion/text_fashion_)")
        .append(name)
        .append(R"(.png</I><T C="255,218,0" S="18">+)")
        .append(value.toText())
        .append("</T>");
  }
  return markup;
}

// Looks at the outfit's own code alone, so wings that the player has from elsewhere don't count.
bool hasWings(const Record& suit) {
  const Value codes[] = {suit.get("AnimationIndexCode")};
  const Ref<Table> dressed = PlayerProcess::formatDressed(codes).dressed;
  return dressed && !dressed->get("m_tWingDressed").isNil();
}

/// Whether the outfit that he wears has wings, which he takes off with it.
bool wearsWings(const Table& suits) {
  // The search ends at the first worn outfit, whether that one has wings or not. With nothing worn
  // the answer is false.
  for (const auto& [key, suit] : suits)
    if (suit["m_nStatus"] == worn) return hasWings(*Record::from(suit));
  return false;
}

void followGuide(const Record& suit) {
  const std::string script = firstWay(suit, "m_sGuideScript");
  if (script.empty()) return Tips::notice(LangMgr::get("FASHION_NOWAY"));
  // doWhat takes the script first. What it reports as missing goes into the notice, and doGuide
  // runs only when it reports nothing.
  if (const auto missing = TaskProcess::doWhat(script))
    return Tips::notice(LangMgr::format("STRONGER_NORIGHT", *missing));
  TaskProcess::doGuide();
}
}  // namespace

// ---- window

SCP_METHODS(WndFashionSuit, onClick, onPlayerArmature)

WndFashionSuit::WndFashionSuit()
    : ListWindow(
          {.cover = Cover::Scene, .buttons = StandardButtons{.back = true}}, "PlayerAppearanceDress",
          {.table = "conTable", .cell = newCell<CellTabConFashionSuit>, .perTick = 2, .onScreen = 10}) {}

void WndFashionSuit::onOpen() {
  regOne<&WndFashionSuit::parse_PLAYER_GetFashionListOk>(PLAYER_GetFashionListOk);
  AudioMgr::playClick();
  CellTeach::nextTeach();
}

void WndFashionSuit::onBack() {
  AudioMgr::playEffectMusic(GlobalDefine::tAudioDefine::CURRENT_BACK, false);
  remove();
  WndPlayerInformation::openPlayInfoWnd();
}

// Null when the wardrobe holds no list.
Ref<Table> WndFashionSuit::getDataInfoList() { return wardrobe().get("AppearanceDressList").tableOrNull(); }

Record* WndFashionSuit::selected() const { return Record::from(m_list.getCellDataByTag(m_nLastSelTag)); }

void WndFashionSuit::setCellSel(int tag) {
  m_nLastSelTag = tag;
  redraw();
}

// ---- drawing

void WndFashionSuit::updateUIWnd() {
  m_list.moveToSelTag(m_nLastSelTag);
  redraw();
}

// Cells and details read the selection and the stored status, so both must be set before this is
// called. The totals belong to the whole wardrobe and are drawn even when no outfit is selected.
void WndFashionSuit::redraw() {
  m_list.refreshCellAll();
  showTotals();
  const Record* suit = selected();
  show("conSelected", suit != nullptr);
  if (!suit) return;
  setText("ttfSuitName", suit->get("ItemName"));
  showPreview(*suit);
  _updateRightInfo(*suit);
}

void WndFashionSuit::showPreview(const Record& suit) {
  const Value codes[] = {suit.get("AnimationIndexCode")};
  PlayerLook look = PlayerProcess::getPlayerDressWithChgDress(LookKind::UI, codes);
  look.vehicle.clear();
  // Wings in the look may belong to the outfit being worn and would go with it, so they are
  // cleared if the shown outfit brings none. If the worn outfit has no wings either, those in the
  // look come from elsewhere and stay.
  if (!hasWings(suit) && wearsWings(*getDataInfoList())) look.wings.clear();
  // The armature is made once, inside "conArmRole"; later selections just change its look.
  if (m_armPlayer)
    m_figure.resetAllAni(look);
  else
    m_armPlayer = m_figure.init(child("conArmRole"), look);
  pose(RoleLook::STAND);
}

// Mirroring and action are both worked out from the same angle, -45 degrees. They have to agree,
// or the figure would be flipped for another direction than its action was chosen for.
void WndFashionSuit::pose(RoleLook::Pose pose) {
  constexpr double towardsTheDetails = -std::numbers::pi / 4;
  m_figure.setMirror(RoleLook::mirrorOf(towardsTheDetails));
  m_figure.play(RoleLook::actionOf(pose, towardsTheDetails));
}

void WndFashionSuit::_updateRightInfo(const Record& suit) {
  const Value bonus = GlobalFunc::getItemBuff(suit, ItemBuffKind::ItemBuff);
  // Without a buff record this is null, each lookup below then gives nil, and bonusLines leaves
  // those lines out.
  const Record* attributes = Record::from(bonus) ? Record::from(bonus)->child("AttrbuteBuff") : nullptr;
  auto of = [&](std::string_view member) { return attributes ? attributes->get(member) : nil; };
  setText("freeTxtLeft_Pro", bonusLines({{"gongji", of("Attack")},
                                         {"baoji", of("Crit")},
                                         {"fangyu", of("Defense")},
                                         {"zhandouli", suit.get("ItemCombat")}}));
  setText("freeTxtRight_Pro", bonusLines({{"jingzhun", of("Accurate")}, {"shengming", of("Hp")}}));
  child<HXUIImage>("btnClickText").setFile(picturesOf(suit).button);
  setText("ttfDes_WndFathion", acquireText(suit));
}

void WndFashionSuit::showTotals() {
  constexpr std::pair<const char*, const char*> attributes[] = {{"Attack", "TEXT_FASHION_ATTACK"},
                                                                {"Defense", "TEXT_FASHION_DEFENCE"},
                                                                {"Hp", "TEXT_FASHION_VITA"},
                                                                {"Accurate", "TEXT_FASHION_ACCURACY"},
                                                                {"Crit", "TEXT_FASHION_RAGE"}};
  // The totals must be in the wardrobe by now. The list reply stores them together with the list,
  // before it calls openSch.
  const Record& totals = *wardrobe().child("TotalAttrbuteBuff");
  std::string line;
  // Unlike the bonuses of a single outfit, a total of 0 is shown too.
  for (auto [member, text] : attributes)
    line.append(line.empty() ? "" : "  ").append(LangMgr::format(text, totals.get(member).integerOr(0)));
  setText("ttfTotalCount", line);
}

// ---- taps

void WndFashionSuit::onClick() {
  AudioMgr::playClick();
  // The callbacks below hold this reference, so an answer changes the outfit that was tapped even
  // if another is selected by then.
  const Ref<Record> suit = selected();
  if (!suit) return;
  const Value &id = suit->get("ItemId"), &type = suit->get("ItemType");
  // An unknown status matches no case, and the tap does nothing more.
  switch (suit->get("Status").integerOr(0)) {
    case notObtained:
      return followGuide(*suit);
    case obtained:
      return ask(PLAYER_ActivationFashion, {{"nItemId", id}},
                 [this, suit](const Table& reply) { onActivated(*suit, reply); });
    case activated:
      // The item's id goes out as nShopItemId here, but as nItemId in the other two requests.
      return ask(PLAYER_ChangeEquipment, {{"nShopItemId", id}, {"bIsInherit", false}},
                 [this, suit](Table&) { onPutOn(*suit); });
    case worn:
      return ask(PLAYER_UnloadEquipment,
                 {{"nEquipmentType", type}, {"nPlayerItemId", 0}, {"nItemId", id}, {"nTakeStatus", 0}},
                 [this, suit](Table&) { onTakenOff(*suit); });
  }
}

/// The figure runs and fires by turns, and stands again two seconds after the last tap.
void WndFashionSuit::onPlayerArmature() {
  if (!m_armPlayer) return;
  // The count rises before the test: tap 1 is odd and runs, tap 2 fires, tap 3 runs again.
  pose(++m_taps % 2 ? RoleLook::WALK : RoleLook::LASER_CANNON);
  // Each tap starts its own timer and remembers its count. With taps at 0 and 1.5 seconds, the
  // first timer ends at 2, finds 2 instead of 1 and does nothing; the second ends at 3.5 and lets
  // the figure stand.
  after(2, [this, tap = m_taps] {
    if (tap == m_taps) pose(RoleLook::STAND);
  });
}

// ---- messages

void WndFashionSuit::requestList() { send(PLAYER_GetFashionList); }

void WndFashionSuit::parse_PLAYER_GetFashionListOk(Table& reply) {
  GlobalFunc::dealItemBuffOtherInfo(reply);
  // Entries at the same position in the lists make up one row. The list vnStatus becomes the
  // member m_nStatus, which records read as "Status".
  const Ref<Table> suits = ServerRows::fromLists(
      reply, {"vnStatus", "vbIsVipActivation", "vsAnimationIndexCode"}, PlayerProcess::formatItemList(reply));
  for (int position = suits->length(); position >= 1; --position) {
    Table& suit = suits->get(position).table();
    suit.set("m_nItemIndexId", position);
    // Rows count from 1 and cell tags from 0, so an outfit worn at position 3 selects tag 2. As
    // the loop runs backwards, the first of several worn outfits would win. With none worn the
    // selection stays as it was.
    if (suit["m_nStatus"] == worn) m_nLastSelTag = position - 1;
  }
  // This must come before openSch, because getDataInfoList and showTotals read from here.
  playerRecord("PlayerInfo")
      .set("PlayerAppearanceDress", table({{"m_nAllCombat", reply["nAllCombat"]},
                                           {"m_tAppearanceDressList", suits},
                                           {"m_tTotalAttrbuteBuff", totalsOf(reply)}}));
  openSch();
}

void WndFashionSuit::onActivated(Record& suit, const Table& reply) {
  Tips::notice(LangMgr::get("TEXT_FASHION_ACTIVATESUC"));
  // The new totals go in before setStatus, which redraws at once and would otherwise show the old
  // ones.
  wardrobe().set("TotalAttrbuteBuff", totalsOf(reply));
  wardrobe().set("AllCombat", reply["nAllCombat"]);
  setStatus(suit, activated);
}

void WndFashionSuit::onPutOn(Record& suit) {
  Tips::notice(LangMgr::get("FASHION_PUTON"));
  // Any other worn outfit falls back to activated, which keeps it to one at a time. This has to
  // happen before setStatus: the new outfit can be in this list itself and would lose its status
  // again.
  for (const Value& other : getDataInfoList()->items())
    if (Record::from(other)->get("Status") == worn) Record::from(other)->set("Status", activated);
  setStatus(suit, worn);
}

void WndFashionSuit::onTakenOff(Record& suit) {
  Tips::notice(LangMgr::get("FASHION_TAKENOFF"));
  // An outfit that is taken off stays activated, so the button then offers to put it on again.
  setStatus(suit, activated);
}

void WndFashionSuit::setStatus(Record& suit, int status) {
  suit.set("Status", status);
  redraw();
}

// ---- cell

SCP_METHODS(CellTabConFashionSuit, onClick)

void CellTabConFashionSuit::updateUICell() {
  const WndFashionSuit* window = parent<WndFashionSuit>();
  const Record& suit = record();
  const std::string_view mark = picturesOf(suit).mark;
  // Without the window as a parent the cell is drawn as not selected.
  show("conCellSelected", window && window->selection() == root().getTag());
  showItem(*this, m_tDataIn, 0.9);
  child<HXUIImage>("imgGet").setFile(mark);
  show("imgGet", !mark.empty());
  setText("ttfGet", LangMgr::get("TEXT_FASHION_CANACTIVATE"));
  // Shown for the one status that has no mark, so this text and "imgGet" don't appear together.
  show("ttfGet", suit.get("Status") == obtained);
  show("imgVip", suit.get("IsVipActivation").truthy());
}

void CellTabConFashionSuit::onClick() {
  WndFashionSuit* window = parent<WndFashionSuit>();
  // A tap on the selected cell changes nothing, so it makes no sound and causes no redraw.
  if (!window || window->selection() == root().getTag()) return;
  AudioMgr::playClick();
  window->setCellSel(root().getTag());
}
