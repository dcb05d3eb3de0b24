/*
 * Fills two lists of the cross-server arena: the ranking with its rewards, and the packs for
 * winning streaks. Both windows request their list, join the parallel lists of the reply into
 * rows, store them in the season record and call openSch; getDataInfoList then reads them back
 * from there. Without a season nothing is stored. The ranking's rewards are parsed from text for
 * each band of ranks, while the packs share one flat list of items that is cut up by their counts.
 */
#include "UI/Arena/CrossServersLists.h"

#include "Global/Device/AudioMgr.h"
#include "Global/Save/ServerRows.h"
#include "Global/State/GlobalData.h"
#include "Global/State/ThePlayer.h"
#include "Global/Text/LangMgr.h"
#include "Global/Text/Text.h"
#include "Global/View/ItemTexts.h"
#include "Protocol/Player/PlayerItems.h"
#include "Protocol/ProtocolDefine.h"
#include "Records/Record.h"
#include "UI/Arena/ArenaView.h"
#include "UI/Arena/WndArenaCrossServers.h"
#include "UI/Item/CellEquipment.h"
#include "UI/Item/WndPopupBox.h"
#include "UI/Player/WndPlayerInformation.h"
#include "platform/ui/containers.h"
#include "platform/ui/widgets.h"

namespace {
using namespace ProtocolDefine;

// Keys of the stored rows in the season record, also handed to ListWindow. The ranking lies one
// level deeper, as "RankingList" inside its own record, and the packs are stored directly as a
// list.
constexpr const char *board = "ArenaCrossServersResultRanking",
                     *packList = "ArenaCrossServersWinningAwardList";
// The cell passes this number straight to "conStatus" as the frame to show, so the values must
// keep fitting those frames.
enum PackStatus { notEarned, earned, claimed };

Record* season() { return WndArenaCrossServers::season(); }

/// Reads the reward of a band: "id@name@grade@quality@description@icon@count" for each item, parted by "|".
Ref<Table> itemsOf(std::string_view detail) {
  // The order is that of the fields in the text. The prefix decides the type: members that begin
  // with "m_n" become numbers, the others stay text.
  constexpr std::string_view members[] = {"m_nItemId",   "m_sItemName", "m_nItemRank", "m_nItemQuality",
                                          "m_sItemDesc", "m_sItemIcon", "m_nItemCount"};
  auto items = list();
  for (const std::string& text : Util::Split(detail, "|")) {
    if (text.empty()) continue;
    const std::vector<std::string> fields = Util::Split(text, "@");
    auto item = table();
    // Fields beyond the seventh are ignored, and a short entry simply lacks the later members:
    // "12@Ring" sets the id 12 and the name "Ring" and nothing else.
    for (size_t i = 0; i < std::min(fields.size(), std::size(members)); ++i)
      item->set(members[i], members[i].starts_with("m_n") ? Value(fields[i]).toNumber() : Value(fields[i]));
    items->append(item);
  }
  return items;
}

/// The items of the first band that holds the rank; null when none does.
Ref<Table> rewardOf(const Table& reply, int rank) {
  // Both ends belong to the band. With bands 1 to 1 and 2 to 10, rank 5 fails the first and takes
  // the second. A missing upper end counts as 0, so such a band holds no rank from 1 up.
  for (int band = 1; band <= reply["vnRankleast"].table().length(); ++band)
    if (reply["vnRankleast"][band].integer() <= rank && rank <= reply["vnRankmax"][band].integerOr(0))
      return itemsOf(reply["vsRewardDetail"][band].textOr(""));
  return nullptr;
}

/// Puts the icon of a reward at its place in a row of them. A tap tells more.
void addRewardIcon(HXUIElement& holder, const Table& items, int place) {
  constexpr double scale = 0.8, pitch = 0.41;  // of the holder's width
  // Places count from 0 and tables from 1.
  const Value item = Record::create("ItemBase", Ref(&items[place + 1].table()));
  auto [element, icon] = CellEquipment::createElement();
  holder.addChild(element);
  // In a holder 200 wide, place 2 lies at 0.41 * 2 * 200 = 164.
  element->setPosition({pitch * place * holder.getContentSize().w, 0});
  icon->setWndData(scale, item, GlobalDefine::ItemWndType::PACKGOODS, callback<&WndPopupBox::showOther>(),
                   item);
}
}  // namespace

// ---- the ranking

SCP_METHODS(WndArenaCrossServersRanking)
SCP_METHODS(CellTabConArenaCrossServersRanking, onCheakPlayerInfo)

WndArenaCrossServersRanking::WndArenaCrossServersRanking()
    : ListWindow({.closeSound = {}}, board,
                 {.table = "tabRank", .cell = newCell<CellTabConArenaCrossServersRanking>, .onScreen = 5},
                 4.0 / 30) {}

void WndArenaCrossServersRanking::onOpen() {
  AudioMgr::playEffectMusic(GlobalDefine::tAudioDefine::OPEN_CHALLENGE, false);
  regOne<&WndArenaCrossServersRanking::parse_ARENA_GetChallengeTopListOk>(ARENA_GetChallengeTopListOk);
}

void WndArenaCrossServersRanking::requestList() { send(ARENA_GetChallengeTopList); }

/// A rank that lies in no band is left out.
void WndArenaCrossServersRanking::parse_ARENA_GetChallengeTopListOk(const Table& reply) {
  // Without a season there is nowhere to store the rows, so the window shows the note and doesn't
  // go on to openSch.
  if (!season()) return show("ttfNoRank");
  m_nMyrank = reply["nMyrank"].integer();
  // A pair names the member that its list fills. "vbIsRobot" stands alone and takes the usual
  // name, m_bIsRobot.
  const Ref<Table> rows = ServerRows::fromLists(reply, {{"vnRank", "m_nSort"},
                                                        {"vnPlayerIds", "m_nPlayerId"},
                                                        {"vsPlayerNames", "m_sPlayerName"},
                                                        {"vnPlayerSexs", "m_nPlayerSex"},
                                                        {"vnAreaId", "m_nServId"},
                                                        {"vsServerName", "m_sServName"},
                                                        {"vnPlayerScore", "m_nCombat"},
                                                        "vbIsRobot"});
  auto listed = list();
  for (const Value& row : rows->items()) {
    const Ref<Table> reward = rewardOf(reply, row["m_nSort"].integer());
    // This comes before the skip, so a player whose rank lies in no band gets an empty list and
    // not null. updateUIWnd shows "imgReward" for an empty list but leaves it alone for null.
    if (row["m_nPlayerId"] == ThePlayer::id()) m_tMyAwardDataList = reward ? reward : list();
    if (!reward) continue;
    // The reward travels with the row, so the cell can draw it without the reply.
    row.table().set("m_tAwardItemList", reward);
    listed->append(row);
  }
  season()->set(board, table({{"m_tRankingList", listed}}));
  openSch();
}

Ref<Table> WndArenaCrossServersRanking::getDataInfoList() {
  // Needs a season. Null when no ranking is stored in it yet.
  const Record* ranking = season()->child(board);
  return ranking ? ranking->get("RankingList").tableOrNull() : nullptr;
}

void WndArenaCrossServersRanking::updateUIWnd() {
  setText("ttfCurRank", LangMgr::format("TEXT_RANK_RANKING2", m_nMyrank));
  if (!m_tMyAwardDataList) return;
  show("imgReward");
  // The icons of an earlier call are removed first, since addRewardIcon just adds to the holder.
  child("tabReward").removeAllChildrenWithCleanup();
  // The callback keeps its own reference to the items, so a reply that replaces the member
  // meanwhile doesn't disturb the icons still to come.
  oneByOne("tabReward", m_tMyAwardDataList->length(), 0.15, [this, items = m_tMyAwardDataList](int place) {
    addRewardIcon(child("tabReward"), *items, place);
  });
}

void CellTabConArenaCrossServersRanking::updateUICell() {
  // The medal goes by the rank and not by the row, so ranks left out of the list don't shift it:
  // if rank 2 is missing, the second row still gets the medal for 3.
  if (!ArenaView::showMedal(*this, record().get("Sort").integer()))
    setText("labelRank", record().get("Sort"));
  setText("ttfServName", record().get("ServName"));
  setText("ttfConbatValue", record().get("Combat"));
  setText("ttfPlayerName", record().get("PlayerName"));
  if (record().get("PlayerName") == playerRecord("PlayerInfoBase").get("PlayerName"))
    child("ttfPlayerName").setColor({0, 255, 0});
  ArenaView::showHead(*this, "imgIcon", record().get("PlayerSex"));
  if (const Ref<Table> items = record().get("AwardItemList").tableOrNull()) showRewards(items);
}

/// The more icons there are, the further left they begin.
void CellTabConArenaCrossServersRanking::showRewards(const Ref<Table>& items) {
  constexpr double holderX[] = {0.96, 0.915, 0.849535, 0.83};
  const int count = items->length();
  // The count picks the entry before it, held within the table: two icons begin at 0.915, and five
  // or more at 0.83, as four do.
  child("conReward").setRelativePosition({holderX[std::clamp<int>(count, 1, std::size(holderX)) - 1], 0.5});
  oneByOne("conReward", count, 0.15,
           [this, items](int place) { addRewardIcon(child("conReward"), *items, place); });
}

void CellTabConArenaCrossServersRanking::onCheakPlayerInfo() {
  AudioMgr::playClick();
  WndPlayerInformation::openOtherPlayInfoWnd(record().get("PlayerId").integerOr(0), nil,
                                             record().get("IsRobot").truthy(), record().get("ServId"));
}

// ---- the packs

SCP_METHODS(WndArenaCrossServersWinningAward)
SCP_METHODS(CellArenaCrossServersWinningAward, onReceive)

WndArenaCrossServersWinningAward::WndArenaCrossServersWinningAward()
    : ListWindow({}, packList,
                 {.table = "conTable", .cell = newCell<CellArenaCrossServersWinningAward>, .onScreen = 5}) {}

void WndArenaCrossServersWinningAward::onOpen() {
  regOne<&WndArenaCrossServersWinningAward::parse_ARENA_GetStraightPackListOk>(ARENA_GetStraightPackListOk);
}

void WndArenaCrossServersWinningAward::requestList() { send(ARENA_GetStraightPackList); }

/// Packs that can be claimed come first, claimed ones last.
void WndArenaCrossServersWinningAward::parse_ARENA_GetStraightPackListOk(Table& reply) {
  // The packs are kept in the season, so without one the reply is dropped and openSch isn't
  // called.
  if (!season()) return;
  GlobalFunc::dealItemBuffOtherInfo(reply);
  const Ref<Table> items = PlayerProcess::formatItemList(reply);
  const Ref<Table> packs = ServerRows::fromLists(
      reply, {{"vnPackId", "m_nId"}, {"vsPackIcon", "m_sIco"}, {"vnStatus", "m_nAwardStatus"}});
  // The count of items taken runs on across the packs, so each begins where the last one stopped.
  // With counts of 2 and 3, the first pack gets items 1 and 2 and the second gets 3 to 5.
  for (int i = 1, taken = 0; i <= packs->length(); ++i) {
    auto run = list();
    // The second test ends the run when the items give out; the packs after that get fewer or
    // none.
    while (run->length() < reply["vnItemCount"][i].integerOr(0) && taken < items->length())
      run->append(items->get(++taken));
    Table& pack = packs->get(i).table();
    // The position in the reply, taken before the packs are sorted below.
    pack.set("m_nIndex", i);
    pack.set("m_tAwardList", run);
    pack.set("m_sDesc", LangMgr::format("ARENACROSS_REWARD_ITEMDES", reply["vsPackRemark"][i].textOr(""),
                                        reply["nCurrMaxStraight"], reply["vnNeedCount"][i].integerOr(0)));
  }
  auto ordered = list();
  // One pass for each status keeps the order of the reply within a group. Packs A to D with
  // statuses 0, 1, 2, 1 come out as B, D, A, C. A pack with any other status is left out.
  for (int status : {earned, notEarned, claimed})
    for (const Value& pack : packs->items())
      if (pack["m_nAwardStatus"] == status) ordered->append(pack);
  // These must be set before openSch, as updateUIWnd takes its texts from the season.
  season()->set("TipForAward", reply["sTipMessages"]);
  season()->set("MaxWinningStreakCount", reply["nCurrMaxStraight"]);
  season()->set(packList, ordered);
  openSch();
}

Ref<Table> WndArenaCrossServersWinningAward::getDataInfoList() {
  return season()->get(packList).tableOrNull();
}

void WndArenaCrossServersWinningAward::updateUIWnd() {
  // The current streak isn't set by the pack reply; it is shown as the season has it, or as 0.
  setText("ttfStreakCur",
          LangMgr::format("ARENACROSS_STREAKSTATISCUR", season()->get("CurWinningStreakCount").integerOr(0)));
  setText("ttfStreakStatistic",
          LangMgr::format("ARENACROSS_STREAKSTATIS", season()->get("MaxWinningStreakCount").integerOr(0)));
  setText("ttfStreakTip", season()->get("TipForAward"));
}

void WndArenaCrossServersWinningAward::claim(Record& pack) {
  // The status changes once the answer is there, and the reference keeps the pack until then. It
  // is the record in the stored list, so refreshing the cells is enough to show it. The order
  // isn't worked out again, so the pack keeps its place until the list is next fetched.
  ask(ARENA_ReceiveStraightPack, {{"nPackId", pack.get("Id")}}, [this, pack = Ref<Record>(&pack)](Table&) {
    pack->set("AwardStatus", int(claimed));
    m_list.refreshCellAll();
  });
}

void CellArenaCrossServersWinningAward::updateUICell() {
  child<HXUIImage>("imgIcon").setFile(record().get("Ico").textOr(""));
  setText("ttfDes", record().get("Desc"));
  std::string line = LangMgr::get("ARENACROSS_REWARD_ItemCount");
  // Without items the line is just its label.
  if (const Table* items = record().get("AwardList").tableOrNull())
    for (const Value& entry : items->items()) {
      const Record& item = *Record::from(entry);
      line.append(R"(<I Z="0.3" P="1">)").append(item.get("ItemIcon").textOr(""));
      line.append(R"(</I><T C="255,255,255" S="18" P="1">+)");
      // An item without a count is shown as one.
      line.append(std::to_string(item.get("ItemCount").integerOr(1))).append("</T>");
    }
  setText("ftRewad", line);
  child<HXUIFrameElement>("conStatus").ShowFrameElement(record().get("AwardStatus").integer());
}
