#include "UI/Arena/WndHistoryBest.h"

#include "Global/Scene/PopupQueue.h"
#include "Global/Text/LangMgr.h"

SCP_METHODS(WndHistoryBest, onSure)

void WndHistoryBest::onDelayOpenWndHistoryRanking(const Table& reply) {
  const int best = reply["nMaxTopRank"].integer(), rank = reply["nNowRank"].integer(),
            diamonds = reply["nAddTicket"].integer();
  GlobalFuncOrder::insertRecord({.sName = "WndHistoryBest:onOpenWndArena",
                                 .work = callback([=] { open(best, rank, diamonds); }),
                                 .nIndex = 1,
                                 .nOrder = 1});
}

WndHistoryBest::WndHistoryBest(int bestRank, int rank, int diamonds)
    : Window({.panel = "con", .flyIn = Fly{{0, 0.5}}, .flyOut = Fly{{1, 0.5}}, .order = Order::window + 1}),
      m_nHistoryRanking(bestRank),
      m_nCurrRanking(rank),
      m_nRewardCount(diamonds) {}

void WndHistoryBest::onOpen() {
  setText("ttfHistroyBestRank", LangMgr::get("ARENA_HISTORYBEST_RANK"));
  setText("ttfCurrentRank", LangMgr::get("ARENA_CURRENT_RANK"));
  setText("ttfGetReward", LangMgr::get("ARENA_GET_REWARD"));
  setText("ttfNothing", LangMgr::get("ARENA_HISTORYBEST_NOING"));
  const bool hadRank = m_nHistoryRanking > 0;
  show("ttfNothing", !hadRank);
  if (hadRank) setText("labelHistoryRandking", m_nHistoryRanking);

  std::string rank = R"(<A P="1" IMG="common/num/text_num_yellowwhite.png" W="36" H="52" CHAR="(" Z="0.8">)";
  rank.append(std::to_string(m_nCurrRanking))
      .append(R"(</A><T C="255,255,255" S="22" P="1">(</T><I P="1" Z="0.9">icon/ico_arrow.png</I>)")
      .append(R"(<T C="255,255,255" S="22" P="1">)")
      .append(std::to_string(hadRank ? int64_t(m_nHistoryRanking) - m_nCurrRanking : 0))
      .append(")</T>");
  setText("freeTextCurrRanking", rank);
  std::string reward = R"(<I P="1" Z="0.8">shopitems/ico_prop003.png</I><T C="255,255,255" S="25" P="1">)";
  setText("freeTextReward", reward.append(std::to_string(m_nRewardCount)).append("</T>"));
}

void WndHistoryBest::onSure() {
  after(0.1, [this] { onClose(); });
}
