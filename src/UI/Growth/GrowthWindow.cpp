#include "UI/Growth/GrowthWindow.h"

#include <algorithm>

#include "Global/Device/AudioMgr.h"
#include "Global/State/ThePlayer.h"
#include "Global/Text/LangMgr.h"
#include "Global/View/ItemView.h"
#include "Global/View/Tips.h"
#include "Protocol/Player/EquipProcess.h"
#include "UI/Item/CellEquipment.h"
#include "UI/ListWindow.h"
#include "UI/Teach/CellTeach.h"
#include "platform/ui/containers.h"
#include "platform/ui/widgets.h"

namespace {
constexpr int mostTabs = 4, rowsInView = 6;
constexpr const char* buttonNames[] = {"Main", "Second", "Third"};
constexpr Color enough{232, 238, 248}, lacking{255, 120, 110};
/// An icon without its count.
constexpr int plainIcon = -1;

bool isShort(const Value& material) {
  return material["m_nItemCount"].number() < material["m_nItemCountHope"].numberOr(0);
}

/// Rich text of the attributes that a thing has any of.
std::string linesOf(const Value& attributes, std::string_view color) {
  if (!attributes.isTable()) return "";
  auto had = table();
  for (auto [name, value] : attributes.table())
    if (value != 0) had->set(name, value);
  std::vector<std::string> lines;
  EquipProcess::getAttrListDesc(lines, color, *had);
  std::string text;
  for (const std::string& line : lines) text += line;
  return text;
}

/// Gives each of the window's buttons its place. The main one is never free: a second tap on it must not undo
/// the first.
void arrange(std::vector<Offer::Button>& buttons) {
  if (!buttons.empty() && buttons.front().isFree) buttons.insert(buttons.begin(), Offer::Button());
  buttons.resize(std::size(buttonNames));
}

std::string levelText(int level) { return LangMgr::format("GROWTH_NEEDLEVEL", level); }
}  // namespace

SCP_METHODS(GrowthWindow, onTab, onTick, onMain, onSecond, onThird)
SCP_METHODS(CellGrowthChoice, onChoose)
SCP_METHODS(CellGrowthMaterial)

GrowthWindow::GrowthWindow(std::string_view menuKey, std::vector<std::string_view> tabs, int tab)
    : Window({.cover = Cover::Scene}), m_tab(tab), m_menuKey(menuKey), m_tabs(std::move(tabs)) {}

void GrowthWindow::onOpen() {
  setText("txtTitle", LangMgr::wndName(m_menuKey));
  for (size_t tab = 0; tab < mostTabs; ++tab) {
    const std::string number = std::to_string(tab + 1);
    show("tab" + number, tab < m_tabs.size());
    if (tab < m_tabs.size()) setText("txtTab" + number, LangMgr::get(m_tabs[tab]));
  }
  child<HXUICheckBoxGroup>("groupTab").setCheckIndex(m_tab);
  showGold();
  root().enableSchedule("onTick", 0.2);
  requestChoices();
  CellTeach::nextTeach();
}

void GrowthWindow::regChanges(std::initializer_list<MessageId> replies) {
  for (MessageId reply : replies) regOne<&GrowthWindow::onChanged>(reply);
}

void GrowthWindow::onChanged() {
  m_offer.reset();
  requestChoices();
  GlobalFunc::doCellScaleEffect(child("conNow"));
  CellTeach::nextTeach();
}

// ---- choosing

void GrowthWindow::onTab() {
  AudioMgr::playClick();
  m_tab = child<HXUICheckBoxGroup>("groupTab").getCheckIndex();
  m_offer.reset();
  requestChoices();
  CellTeach::nextTeach();
}

void GrowthWindow::choose(const Value& id) {
  m_chosen = id;
  m_offer.reset();
  showRows();
  offerChosen();
  CellTeach::nextTeach();
}

/// The choice and the list's place stay, as long as the chosen row does.
void GrowthWindow::showChoices(std::vector<Choice> choices) {
  m_choices = std::move(choices);
  m_offer.reset();
  const bool isChosen = chosenPlace() >= 0;
  if (!isChosen && !m_choices.empty()) {
    const auto suggested = std::ranges::find(m_choices, true, &Choice::isSuggested);
    m_chosen = (suggested != m_choices.end() ? *suggested : m_choices.front()).id;
  }
  showRows();
  show("txtEmpty", m_choices.empty());
  if (m_choices.empty()) return show("conOffer", false);
  if (!isChosen)
    child<HXUITableContainer>("tabChoices")
        .setContentOffsetByRowIndex(std::max(1, chosenPlace() + 2 - rowsInView));
  offerChosen();
}

void GrowthWindow::showRows() {
  auto& rows = child<HXUITableContainer>("tabChoices");
  if (rows.getCellCount() > std::ssize(m_choices)) rows.cleanTable();
  for (int place = 0; const Choice& choice : m_choices) {
    auto [element, cell] = CellGrowthChoice::createElement();
    element->setTag(place++);
    cell->setDataInfoCell(this, table({{"id", choice.id},
                                       {"item", choice.item},
                                       {"remark", choice.remark},
                                       {"mark", choice.mark},
                                       {"isChosen", choice.id == m_chosen}}));
    rows.setCellElement(element);
    cell->updateUICell();
  }
}

int GrowthWindow::chosenPlace() const {
  const auto chosen = std::ranges::find(m_choices, m_chosen, &Choice::id);
  return chosen == m_choices.end() ? -1 : static_cast<int>(chosen - m_choices.begin());
}

Value GrowthWindow::chosenOf(const Table& rows, std::string_view member) const {
  for (const Value& row : rows.items())
    if (row[member] == m_chosen) return row;
  return nil;
}

/// A row that is out of view is brought into it.
Value GrowthWindow::rowPosition(const Value& id) {
  const auto suggested = std::ranges::find(m_choices, true, &Choice::isSuggested);
  const Value wanted = !id.isNil() ? id.toNumber() : suggested != m_choices.end() ? suggested->id : m_chosen;
  const auto row = std::ranges::find(m_choices, wanted, &Choice::id);
  if (row == m_choices.end()) return nil;
  const int place = static_cast<int>(row - m_choices.begin());
  auto& rows = child<HXUITableContainer>("tabChoices");
  const int fromTop = place + 1 - rows.getCurrentRowIndex();
  if (fromTop < 0 || fromTop >= rowsInView) rows.setContentOffsetByRowIndex(place + 1);
  return Util::getElementPos(rows.getCellElement(place)->getChildElement("imgChosen_CellGrowthChoice"));
}

Value GrowthWindow::buttonPosition(size_t button) {
  if (!m_offer || !m_offer->buttons[button].press) return nil;
  return Util::getElementPos(findChild(std::string("btn") + buttonNames[button]));
}

// ---- the offer

void GrowthWindow::showOffer(Offer offer) {
  show("conOffer", false);  // if it can't be shown, nothing is left to press
  arrange(offer.buttons);
  m_offer = std::move(offer);
  showCard("Now", m_offer->now);
  if (m_offer->next) showCard("Next", *m_offer->next);
  show("conNext", m_offer->next.has_value());
  show("imgArrow", m_offer->next.has_value());
  child("conNow").setPosition(m_offer->next ? 150 : 305, child("conNow").getPositionY());

  show("conProgress", m_offer->progress.has_value());
  if (const auto& progress = m_offer->progress) {
    child<HXUIProgress>("barProgress").setPercentage(100.0 * progress->reached / std::max(1, progress->goal));
    setText("txtProgress", LangMgr::format(progress->label, progress->reached, progress->goal));
  }

  const bool gains = !m_offer->gains->empty();
  const Table& items = gains ? *m_offer->gains : *m_offer->cost.materials;
  setText("txtCaption",
          items.empty() && !m_offer->cost.gold ? "" : LangMgr::get(gains ? "GROWTH_GAINS" : "GROWTH_COST"));
  ::showRows(*this, "tabMaterials", items, newCell<CellGrowthMaterial>);
  child("conPrice").setPosition(items.empty() ? 76 : 462, child("conPrice").getPositionY());
  showButtons();
  showGold();
  show("conOffer");
}

void GrowthWindow::showButtons() {
  const std::vector<Offer::Button>& buttons = m_offer->buttons;
  for (size_t i = 0; i < buttons.size(); ++i) {
    show(std::string("btn") + buttonNames[i], bool(buttons[i].press));
    if (buttons[i].press) setText(std::string("txt") + buttonNames[i], LangMgr::get(buttons[i].label));
  }
}

void GrowthWindow::showCard(const std::string& which, const Card& card) {
  auto [element, icon] = CellEquipment::createElement();
  icon->setWndData(1, card.item, plainIcon);
  child("conIcon" + which).removeAllChildrenWithCleanup();
  child("conIcon" + which).addChild(element);
  setText("txtName" + which, card.item["m_sItemName"]);
  child("txtName" + which).setColor(GlobalFunc::getColorByQuality(card.item["m_nItemQuality"].integerOr(0)));
  setText("txtStage" + which, card.stage);
  setText("txtLines" + which, linesOf(card.attributes, which == "Next" ? "130,230,140" : "232,238,248"));
  setText("txtDescription" + which, card.description);
}

/// Gold may be bought while the window is open.
void GrowthWindow::onTick() {
  if (ThePlayer::gold() != m_goldShown) showGold();
}

/// What the player has, what he would pay, and what he lacks.
void GrowthWindow::showGold() {
  m_goldShown = ThePlayer::gold();
  setText("txtGold", m_goldShown);
  if (!m_offer) return;
  show("conPrice", m_offer->cost.gold > 0);
  setText("txtPrice", m_offer->cost.gold);
  child("txtPrice").setColor(m_offer->cost.gold > m_goldShown ? lacking : enough);
  setText("txtLack", lackText());
}

std::string GrowthWindow::lackText() const {
  const Cost& cost = m_offer->cost;
  if (!m_offer->obstacle.empty()) return m_offer->obstacle;
  if (cost.level > ThePlayer::level()) return levelText(cost.level);
  for (const Value& material : cost.materials->items())
    if (isShort(material)) return LangMgr::format("GROWTH_LACKS", material["m_sItemName"]);
  return cost.gold > ThePlayer::gold() ? LangMgr::get("GROWTH_LACKSGOLD") : "";
}

// ---- pressing

void GrowthWindow::press(size_t button) {
  AudioMgr::playClick();
  if (!m_offer || !m_offer->buttons[button].press || !chkClickInterval(0.2)) return;
  const Offer::Button pressed = m_offer->buttons[button];
  if (pressed.isFree || chkCost()) pressed.press();
}

/// Whether the cost can be paid. If not, the player is told why, or is offered gold.
bool GrowthWindow::chkCost() const {
  const Cost& cost = m_offer->cost;
  if (!m_offer->obstacle.empty() || cost.level > ThePlayer::level()) {
    Tips::notice(lackText());
    return false;
  }
  auto owned = table();
  for (const Value& material : cost.materials->items()) owned->set(material["m_nItemId"], material);
  return EquipProcess::judge(table({{"m_nSpandGold", cost.gold}, {"m_tMaterialList", cost.materials}}),
                             *owned);
}

// ---- cells

void CellGrowthChoice::updateUICell() {
  showItem(*this, m_tDataIn["item"], 0.8, plainIcon);
  setText("txtRemark", m_tDataIn["remark"]);
  setText("txtMark", m_tDataIn["mark"]);
  show("imgChosen", m_tDataIn["isChosen"].truthy());
}

/// The window replaces its cells, this one too.
void CellGrowthChoice::onChoose() {
  const Ref<View> alive(this);
  AudioMgr::playClick();
  parent<GrowthWindow>()->choose(Value(m_tDataIn["id"]));
}

void CellGrowthMaterial::updateUICell() {
  showItem(*this, m_tDataIn, 0.75, plainIcon);
  const std::string count = m_tDataIn["m_nItemCount"].toText();
  const Value& needed = m_tDataIn["m_nItemCountHope"];
  setText("txtAmount", needed.isNil() ? "x" + count : count + "/" + needed.toText());
  child("txtAmount").setColor(isShort(m_tDataIn) ? lacking : enough);
}
