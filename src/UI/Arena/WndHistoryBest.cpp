/*
 * Tells the player of his best rank so far, his present rank with the places gained, and the
 * reward. The values are copied from a reply and wait in the popup queue; when their turn comes,
 * the window is opened and filled with them. The fixed captions are set in onOpen, the numbers in
 * setDataInfoWnd.
 */
#include "UI/Arena/WndHistoryBest.h"

#include "Global/Scene/PopupQueue.h"
#include "Global/Text/LangMgr.h"

SCP_METHODS(WndHistoryBest, onSure)

void WndHistoryBest::onDelayOpenWndHistoryRanking(const Table& reply) {
  // The work runs later, so it holds its own table with the three values instead of a reference to
  // the reply.
  const Ref<Table> kept = table({{"nMaxTopRank", reply["nMaxTopRank"]},
                                 {"nNowRank", reply["nNowRank"]},
                                 {"nAddTicket", reply["nAddTicket"]}});
  GlobalFuncOrder::insertRecord({.sName = "WndHistoryBest:onOpenWndArena",
                                 .work = callback([kept] { onOpenWndOther(*kept); }),
                                 .nIndex = 1,
                                 .nOrder = 1});
}

void WndHistoryBest::onOpenWndOther(const Table& reply) {
  open()->setDataInfoWnd(reply["nMaxTopRank"].integer(), reply["nNowRank"].integer(),
                         reply["nAddTicket"].integer());
}

WndHistoryBest::WndHistoryBest()
    : Window({.panel = "con", .flyIn = Fly{{0, 0.5}}, .flyOut = Fly{{1, 0.5}}, .order = Order::window + 1}) {}

void WndHistoryBest::onOpen() {
  setText("ttfHistroyBestRank", LangMgr::get("ARENA_HISTORYBEST_RANK"));
  setText("ttfCurrentRank", LangMgr::get("ARENA_CURRENT_RANK"));
  setText("ttfGetReward", LangMgr::get("ARENA_GET_REWARD"));
  setText("ttfNothing", LangMgr::get("ARENA_HISTORYBEST_NOING"));
}

void WndHistoryBest::setDataInfoWnd(int bestRank, int rank, int diamonds) {
  // A best rank of 0 or below means there was none; a text then stands in for the number, and the
  // gain is shown as 0.
  const bool hadRank = bestRank > 0;
  show("ttfNothing", !hadRank);
  if (hadRank) setText("labelHistoryRandking", bestRank);

  // Lower ranks are better, so the gain is old minus new: from 120 to 100 shows 100 and, after the
  // arrow, 20. In these raw strings a closing parenthesis right before a quote ends the literal.
  std::string rise = R"(<A P="1" IMG="common/num/text_num_yellowwhite.png" W="36" H="52" CHAR="(" Z="0.8">)";
  rise.append(std::to_string(rank))
      .append(R"(</A><T C="255,255,255" S="22" P="1">(</T><I P="1" Z="0.9">icon/ico_arrow.png</I>)")
      .append(R"(<T C="255,255,255" S="22" P="1">)")
      .append(std::to_string(hadRank ? int64_t(bestRank) - rank : 0))
      .append(")</T>");
  setText("freeTextCurrRanking", rise);
  std::string reward = R"(<I P="1" Z="0.8">shopitems/ico_prop003.png</I><T C="255,255,255" S="25" P="1">)";
  setText("freeTextReward", reward.append(std::to_string(diamonds)).append("</T>"));
}

void WndHistoryBest::onSure() {
  // Closes after a short delay and not within the click itself.
  after(0.1, [this] { onClose(); });
}
