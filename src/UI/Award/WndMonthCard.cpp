#include "UI/Award/WndMonthCard.h"

#include "Global/State/GlobalData.h"
#include "Global/State/RedDots.h"
#include "Global/Text/LangMgr.h"
#include "Global/View/Tips.h"
#include "Protocol/Activity/ActivityRequests.h"
#include "Protocol/ProtocolDefine.h"
#include "Records/Record.h"
#include "UI/Pay/WndPay.h"
#include "core/registry.h"
#include "platform/ui/uisystem.h"
#include "platform/ui/widgets.h"

using namespace ProtocolDefine;

namespace {
OFFER(WndMonthCard, onOpenWnd, reFreshUI, isExist)

enum CardType { blue = 1, yellow };
enum CardStatus { notBought = 1, claimable, claimedToday };
constexpr int priceOfBlue = 30;

/// Empty until the first reply since the login.
Ref<Table> cards() {
  const Record* stored = findPlayerRecord("PlayerMonthCard");
  Table* cards = stored ? stored->get("MonthCardList").tableOrNull() : nullptr;
  return cards ? Ref<Table>(cards) : list();
}

/// Sets the red dot by whether a card can be claimed.
void chkNewStatus() {
  bool waits = false;
  for (const Ref<Table> all = cards(); const Value& card : all->items())
    waits |= card["m_nStatus"] == claimable;
  GlobalFunc::chgNew("bNewMonth", waits);
}
}  // namespace

// ---- window

SCP_METHODS(WndMonthCard)

void WndMonthCard::onOpen() {
  regOne<&WndMonthCard::parse_ACTIVITIES_GetMonthCardInfoOk>(ACTIVITIES_GetMonthCardInfoOk);
  send(ACTIVITIES_GetMonthCardInfo);
}

void WndMonthCard::reFreshUI() {
  if (WndMonthCard* window = instance()) window->send(ACTIVITIES_GetMonthCardInfo);
}

void WndMonthCard::parse_ACTIVITIES_GetMonthCardInfoOk(const Table& reply) {
  auto told = list();
  for (int i = 1; i <= reply["vbCanBuy"].table().length(); ++i) {
    const bool canBuy = reply["vbCanBuy"][i].truthy();
    const CardStatus status = reply["vnRestDay"][i] == -1 && canBuy  ? notBought
                              : reply["vbReceivedToday"][i].truthy() ? claimedToday
                                                                     : claimable;
    told->append(table({{"m_nType", reply["vnCardPrice"][i] == priceOfBlue ? blue : yellow},
                        {"m_nStatus", status},
                        {"m_bShowPay", status == notBought ? nil : Value(canBuy)},
                        {"m_nLeftDays", reply["vnRestDay"][i]}}));
  }
  playerRecord("PlayerInfo").set("PlayerMonthCard", table({{"m_tMonthCardList", told}}));
  after(0, [this] { updateUIWnd(); });
}

void WndMonthCard::updateUIWnd() {
  const Ref<Table> all = cards();
  for (const auto& [index, name] : {std::pair{1, "conBlue"}, std::pair{2, "conYellow"}}) {
    if (index > all->length()) break;
    auto [element, cell] = CellMonthCard::createElement();
    cell->setDataInfoCell(this, all->get(index));
    child(name).removeAllChildrenWithCleanup();
    child(name).addChild(element);
    cell->updateUICell();
    m_cells[index - 1] = &*cell;
  }
  setText("txtBottom", LangMgr::get("TEXT_WNDMONTHCARD_BOTTOM"));
}

void WndMonthCard::redrawCards() {
  for (const Weak<Cell>& cell : m_cells)
    if (cell) cell->updateUICell();
}

void WndMonthCard::close() {
  if (findPlayerRecord("PlayerMonthCard")) chkNewStatus();
  Window::close();
}

// ---- card

SCP_METHODS(CellMonthCard, onClickBuy, onClickGet, onClickRenewal)

void CellMonthCard::updateUICell() {
  const bool isBlue = record().get("Type") == blue;
  showLook(isBlue);
  const Value& status = record().get("Status");
  for (const char* offer : {"butBlueBuy", "imgBlueFirstTime", "txtDiamondNum", "txtEffectTime"})
    show(offer, status == notBought);
  show("butBlueGet", status == claimable);
  show("imgBlue", status == claimedToday);
  show("butBlueRenewal", record().get("ShowPay").truthy());
  show("txtSurplusTime", status != notBought);
  setText("txtDiamondNum",
          LangMgr::get(isBlue ? "TEXT_CELLMONTHCARD_NEW30SONE" : "TEXT_CELLMONTHCARD_NEW50SONE"));
  setText("txtEffectTime", LangMgr::get("TEXT_CELLMONTHCARD_NEWSTWO"));
  setText("txtSurplusTime", LangMgr::format("TEXT_CELLMONTHCARD_RESIDUE", record().get("LeftDays")));
}

void CellMonthCard::showLook(bool isBlue) {
  struct Picture {
    const char *element, *blue, *yellow;
  };
  constexpr Picture pictures[] = {{"imgMoneyBg", "04", "03"}, {"imgMoney", "09", "10"},
                                  {"img1", "05", "06"},       {"img2", "11", "12"},
                                  {"img3", "07", "08"},       {"imgBlueFirstTime", "13", "14"}};
  for (const Picture& picture : pictures)
    child<HXUIImage>(picture.element)
        .setFile(std::string("monthcard/bg_monthcard_") + (isBlue ? picture.blue : picture.yellow) + ".png");
  for (const char* label : {"txtDiamondNum", "txtEffectTime", "txtSurplusTime"})
    child(label).setColor(isBlue ? Color{0, 255, 255} : Color{255, 255, 0});
  child("conEffects").removeAllChildrenWithCleanup();
  child("conEffects")
      .addChild(HXUISystem::createElement(isBlue ? "ani_effect_uipar053_1" : "ani_effect_uipar053_2"));
}

void CellMonthCard::onClickBuy() { WndPay::onOpenWnd(); }

/// The cell may be gone when the reply comes, so the card is found by its type.
void CellMonthCard::onClickGet() {
  const int type = record().get("Type").integer();
  ActivityRequests::claim(GlobalDefine::ActivityType::MONTH, type, [type](Table&) {
    Tips::notice(LangMgr::get("TEXT_CELLMONTHCARDPROTOCOL_GETAWARD"));
    for (const Ref<Table> all = cards(); const Value& card : all->items())
      if (card["m_nType"] == type) Record::from(card)->set("Status", claimedToday);
    if (WndMonthCard* window = WndMonthCard::instance())
      window->redrawCards();
    else
      chkNewStatus();
  });
}
