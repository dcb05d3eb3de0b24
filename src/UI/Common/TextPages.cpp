/*
 * Shows scrollable pages of marked-up text under a title. The windows differ in where their lines
 * come from: the server, with a store for pages already fetched, the language texts, or the
 * arguments of the call. All hand them to showPage, which builds the page as one element. Each
 * opening first removes an older window of its kind.
 */
#include "UI/Common/TextPages.h"

#include "Global/State/GlobalData.h"
#include "Global/Text/LangMgr.h"
#include "Protocol/ProtocolDefine.h"
#include "UI/Common/CellFreeTextContainer.h"
#include "core/registry.h"
#include "platform/ui/containers.h"

namespace {
OFFER(WndExplain, openWnd)
OFFER(WndPassport, openWnd)
OFFER(WndContactUs, openWnd)
OFFER(WndSeeWhere, openWndCurrency)

/// Its own lines end with "|".
Ref<Table> linesOf(std::string_view text) {
  auto lines = list();
  while (true) {
    size_t end = std::min(text.find('|'), text.size());
    lines->append(text.substr(0, end));
    if (end == text.size()) return lines;
    text.remove_prefix(end + 1);
  }
}
}  // namespace

SCP_METHODS(TextPage)
SCP_METHODS(WndExplain)
SCP_METHODS(WndPassport)
SCP_METHODS(WndContactUs)
SCP_METHODS(WndSeeWhere)

void TextPage::showPage(std::string_view title, const Table& lines) {
  setText("txtTitle", title);
  auto& page = child<HXUIFreeListContainer>("listText");
  // showPage replaces what the list held. The text is laid out at the list's width before it is
  // added, so its height is known when the list is updated.
  page.removeAll();
  auto [element, text] = CellFreeTextContainer::createElement();
  text->updataWndData(lines, page.getContentSize().w);
  page.pushBack(element);
  page.update();
}

// ---- rules

void WndExplain::openWnd(int page) {
  removeOld(instance());
  open(page);
}

void WndExplain::onOpen() {
  // A page fetched before is shown from the store, without a handler or a request.
  if (Table* known = GlobalData.m_tExplainText->get(m_page).tableOrNull())
    return showPage(known->get("m_sTitle").text(), known->get("m_tContent").table());
  regOne<&WndExplain::parse_RULE_GetDirectionsInfoOk>(ProtocolDefine::RULE_GetDirectionsInfoOk);
  send(ProtocolDefine::RULE_GetDirectionsInfo, {{"nGenre", m_page}});
}

void WndExplain::parse_RULE_GetDirectionsInfoOk(const Table& reply) {
  // Stored under the page number in the form that onOpen reads, so the next opening needs no
  // reply.
  GlobalData.m_tExplainText->set(m_page,
                                 table({{"m_sTitle", reply["sTitle"]}, {"m_tContent", reply["vsContent"]}}));
  showPage(reply["sTitle"].text(), reply["vsContent"].table());
}

void WndPassport::openWnd() {
  removeOld(instance());
  open();
}

void WndPassport::onOpen() {
  showPage(LangMgr::get("PASSPORT_TITLE"), *linesOf(LangMgr::get("PASSPORT_CONTENT")));
}

// ---- other texts

void WndContactUs::openWnd() {
  removeOld(instance());
  open();
}

void WndContactUs::onOpen() {
  showPage(LangMgr::get("CONTACTUS_TITLE"), *linesOf(LangMgr::get("CONTACTUS_CONTENT")));
}

void WndSeeWhere::openWndCurrency(std::string_view name, std::string_view icon, std::string_view howToGet) {
  removeOld(instance());
  open(name, icon, howToGet);
}

void WndSeeWhere::onOpen() {
  // The first line joins the icon and the coloured name, the second tells the way to get it. An
  // empty way, as when the caller has no table of them, is replaced by a general text.
  showPage(m_name,
           *list({"<I>" + m_icon + "</I><BL>14</BL><T S=\"26\" C=\"255,214,120\">" + m_name + "</T>",
                  "<BR>12</BR>" + (m_howToGet.empty() ? LangMgr::get("SEEWHERE_UNKNOWN") : m_howToGet)}));
}
