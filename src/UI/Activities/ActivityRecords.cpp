/*
 * Turns the server's activity replies into the player's PlayerActivities record and finds things
 * in it again. storeList builds the activities without their rows; a later reply for one activity
 * adds these through storeShareVipList, storeContent or storeRechargeContent. storeClaim then
 * changes a single row, and updateDots works out the red dot from the stored rows. Reply lists run
 * in parallel and count from 1, so rows have to stay in the reply's order until everything has
 * been matched to them.
 */
#include "UI/Activities/ActivityRecords.h"

#include <algorithm>

#include "Global/Save/ServerRows.h"
#include "Global/State/GlobalData.h"
#include "Global/State/GlobalDefine.h"
#include "Global/Text/Text.h"
#include "Protocol/Activity/ActivityDots.h"
#include "Protocol/Groups.h"
#include "Protocol/Player/PlayerItems.h"
#include "UI/Activities/ActivityClicks.h"
#include "platform/device/clock.h"
#include "platform/io/files.h"

using namespace GlobalDefine::ActivityType;

namespace {
using namespace ActivityRecords;

int idOf(const Record& activity) { return activity.get("ActivitiesId").integer(); }

/// Where PlayerActivities keeps each type, by its number.
struct Place {
  const char* member;
  bool isList = false;
};
// The order must follow the type numbers, since storeList indexes this array with the type. Names
// stand without "m_t": storeList adds it when it writes, while all reads by the bare name.
constexpr Place places[] = {{"ActivityMonthCard"},      {"ActivitySupplementaryMobility"},
                            {"ActivityShareBliss"},     {"ActivityOpenServiceList", true},
                            {"ActivityShare"},          {"ActivityShareCost"},
                            {"ActivityDescList", true}, {"ActivityContact"}};

/// What the page of an activity shows.
Ref<Table> pageOf(int type, const Table& reply, int i) {
  const Value &content = reply["vsActivitiesContent"][i], &remark = reply["vsActivitiesReamrk"][i],
              &status = reply["vnReceiveStatus"][i];
  switch (type) {
    case MONTH:
      return table({{"m_sCardIcon", "icon/ico_yueka.png"},
                    {"m_bCardContinuation", reply["vbIsRenew"][i]},
                    {"m_sCardDayDesc", remark},
                    {"m_nCardReceive", status},
                    {"m_sCardContent", content}});
    case CHICKEN:
      // The meal can be taken only while its status is notCollected; storeList reads this flag
      // again to clear the dot.
      return table({{"m_bIsSupple", status == notCollected}, {"m_sActivityDesc", content}});
    case DAILYSHARE:
      return table({{"m_sShareAwardRemark", remark},
                    {"m_sSharePicUrl", reply["sSharePicUrl"]},
                    {"m_sShareRemark", content}});
    case SHARE:
    case RETURNED:
      return table();
    default:
      return table({{"m_sActivityDesc", content}});
  }
}

std::string progressText(const Value& current, const Value& needed) {
  return std::to_string(current.integerOr(0)).append("/").append(std::to_string(needed.integerOr(0)));
}

/// Hands each row its share of the reply's items; the list `counts` says how many.
void addItems(const Table& rows, Table& reply, std::string_view counts) {
  // Items come as one flat list that is dealt out in row order. Counts of 2, 1 and 3 give the
  // first row items 1 and 2, the second item 3 and the third items 4 to 6, so sorting before this
  // would mix up the rewards.
  GlobalFunc::dealItemBuffOtherInfo(reply);
  Groups items(PlayerProcess::formatItemList(reply));
  for (int i = 1; i <= rows.length(); ++i) rows[i].table().set("m_tItemList", items.next(reply[counts][i]));
}

/// The rows of a time-limited activity or of the rebate.
Ref<Table> rewardRows(Table& reply) {
  const Ref<Table> rows = ServerRows::fromLists(
      reply, {{"vnContentId", "m_nSubActivitiesId"}, {"vsTitle", "m_sSubActivitiesContent"}});
  addItems(*rows, reply, "vnItemCount");
  for (int i = 1; i <= rows->length(); ++i) {
    Table& row = rows->get(i).table();
    row.set("m_sNumberDesc", progressText(reply["vnCurrCount"][i], reply["vnNeedCount"][i]));
    // A plain row gets 1 or 0 here. For shared activities storeContent overwrites it with the
    // share status.
    row.set("m_nReceiveNum", reply["vbIsReceive"][i].truthy() ? 1 : 0);
  }
  return rows;
}

bool anyTrue(const Value& flags) { return std::ranges::any_of(flags.table().items(), &Value::truthy); }

/// The reward for the number of VIPs on the server: its lists are named "vnAllItemId" for "vnItemId".
Ref<Table> serverWideItems(const Table& reply, const Value& otherInfo) {
  Table lists;
  for (const auto& [field, values] : reply)
    if (std::string name = field.toText(); name.starts_with("vnAll") || name.starts_with("vsAll"))
      lists.set(name.erase(2, 3), values);
  // vbyAllOtherInfo begins with neither prefix, so the loop passes it over. The caller supplies
  // this list instead: unpacked from bytes in vipCountRow, or taken as it is from the reply to a
  // claim.
  lists.set("vsOtherInfo", otherInfo);
  return PlayerProcess::formatItemList(lists);
}

Ref<Table> vipCountRow(const Table& reply) {
  const Value& packed = reply["vbyAllOtherInfo"];
  // If the field holds no bytes, or they can't be inflated, the text is empty and the row is still
  // built.
  const std::string otherInfo =
      packed.isBytes() ? HXFileUtil::inflateString(packed.byteView()).value_or("") : "";
  return table({{"m_nSubActivitiesType", vipCount},
                {"m_nSubActivitiesId", reply["nAllShareVipId"]},
                {"m_sSubActivitiesContent", reply["sAllVipContent"]},
                {"m_sReceiveRemark", reply["sReceiveTip"]},
                {"m_nReceiveNum", reply["bIsReceiveItem"].truthy() ? 1 : 0},
                {"m_sNumberDesc", progressText(reply["nCurrentVipNum"], reply["nTotalVipNum"])},
                {"m_tItemList", serverWideItems(reply, listOf(Util::Split(otherInfo, "^")))}});
}
}  // namespace

// ---- finding

Ref<Table> ActivityRecords::all() {
  auto activities = list();
  const Record* stored = findPlayerRecord("PlayerActivities");
  if (!stored) return activities;
  for (const auto& [member, isList] : places) {
    const Value& kept = stored->get(member);
    if (kept.isNil()) continue;
    if (isList)
      for (const Value& activity : kept.table().items()) activities->append(activity);
    else
      activities->append(kept);
  }
  // The walk above goes by type, so a month card sent third would come before a text sent first.
  // Sorting by the stored index brings back the server's order.
  activities->sort([](const Value& a, const Value& b) {
    return a["m_nActivitieIndex"].number() < b["m_nActivitieIndex"].number();
  });
  return activities;
}

Record* ActivityRecords::find(int activityId) {
  for (const Ref<Table> activities = all(); const Value& activity : activities->items())
    if (activity["m_nActivitiesId"] == activityId) return Record::from(activity);
  return nullptr;
}

// Gives the stored table itself, so changes to it reach the activity. The empty list given before
// any rows have come isn't attached to the activity.
Ref<Table> ActivityRecords::rowsOf(const Record& activity) {
  return activity.has("m_tSubActivityList") ? Ref<Table>(&activity.get("SubActivityList").table()) : list();
}

Record* ActivityRecords::findRow(int activityId, int rowId) {
  const Record* activity = find(activityId);
  if (!activity) return nullptr;
  for (const Ref<Table> rows = rowsOf(*activity); const Value& row : rows->items())
    if (row["m_nSubActivitiesId"] == rowId) return Record::from(row);
  return nullptr;
}

// ---- storing

void ActivityRecords::storeList(const Table& reply) {
  auto stored = table();
  for (int i = 1; i <= reply["vnActivitiesId"].table().length(); ++i) {
    const int id = reply["vnActivitiesId"][i].integer(), told = reply["vnActivitiesType"][i].integerOr(TEXT);
    // A missing or unknown type becomes TEXT. This also keeps places[type] within the array.
    const int type = told >= MONTH && told <= TEXTCONTACT ? told : TEXT;
    const Ref<Table> activity = pageOf(type, reply, i);
    activity->set("m_nActivitieIndex", i);
    activity->set("m_nActivitiesId", id);
    activity->set("m_nActivitiesType", type);
    activity->set("m_sName", reply["vsTitle"][i]);
    activity->set("m_sBgImg", reply["vsBgIcon"][i]);
    // The picture is chosen at this moment; a later setOpen doesn't change it in the record.
    activity->set("m_sIco", ActivityClicks::markOf(id));
    if (type == CHICKEN && !activity->get("m_bIsSupple").truthy()) ActivityDots::set(id, false);

    const std::string field = std::string("m_t").append(places[type].member);
    // A type without a list holds one activity, so a second one of that type in the same reply
    // would replace the first.
    if (!places[type].isList)
      stored->set(field, activity);
    else if (stored->has(field))
      stored->get(field).table().append(activity);
    else
      stored->set(field, list({activity}));
  }
  // The whole record is replaced, and the rows stored under the old activities go with it. They
  // have to be asked for again.
  playerRecord("PlayerInfo").set("PlayerActivities", stored);
}

void ActivityRecords::storeShareVipList(Record& activity, Table& reply) {
  auto hasClaims = [](const Value& claims) { return claims.integerOr(0) > 0; };
  const bool isCountReached = reply["bIsReceiveItem"].truthy();
  // The dot goes on when the VIP count is reached, and off when it isn't and no tier has claims
  // left. If only tiers have claims left, the dot stays as it was.
  if (isCountReached || std::ranges::none_of(reply["vnReceiveNum"].table().items(), hasClaims))
    ActivityDots::set(idOf(activity), isCountReached);

  const Ref<Table> rows = ServerRows::fromLists(reply, {{"vnShareId", "m_nSubActivitiesId"},
                                                        {"vsShareContent", "m_sSubActivitiesContent"},
                                                        {"vnShareVipLevel", "m_nSubActivitiesVipLevel"},
                                                        {"vsShareTitleIcon", "m_sSubActivitiesTitleIcon"},
                                                        {"vsPlayerName", "m_sEntendDesc"},
                                                        "vsReceiveRemark",
                                                        "vnReceiveNum"});
  // This must come before the VIP count row is appended, because vnItemSplit covers the tiers
  // alone and the count row brings its own items. The tier type is likewise set first, so that the
  // last row keeps vipCount.
  addItems(*rows, reply, "vnItemSplit");
  for (const Value& row : rows->items()) row.table().set("m_nSubActivitiesType", vipTier);
  rows->append(vipCountRow(reply));
  activity.set("SubActivityList", rows);
}

/// What the player can act on comes first.
void ActivityRecords::storeContent(Record& activity, Table& reply) {
  ActivityDots::set(idOf(activity), anyTrue(reply["vbIsReceive"]));
  const bool isShared = reply["bIsShareActivities"].truthy();
  const Ref<Table> rows = rewardRows(reply);
  for (int i = 1; i <= rows->length(); ++i) {
    Table& row = rows->get(i).table();
    row.set("m_bIsShareActivities", isShared);
    row.set("m_nMultAward", reply["vnMultiple"][i]);
    // In a shared activity ReceiveNum is a ShareStatus, which replaces the 1 or 0 set by
    // rewardRows.
    if (isShared) row.set("m_nReceiveNum", reply["vnShareButtonStatus"][i]);
  }
  // Claimed rows fall to 0 and so sink to the end: statuses 4, 1, 3, 2 end up as 3, 2, 1, 4. In
  // plain rows a claimable 1 comes before 0.
  auto urgency = [](const Value& row) {
    const int status = row["m_nReceiveNum"].integerOr(0);
    return status > 0 && status <= toClaim ? status : 0;
  };
  // Sorting has to wait until here, as the loop above still matches rows to the reply by index.
  rows->sort([&](const Value& a, const Value& b) { return urgency(a) > urgency(b); });
  activity.set("SubActivityList", rows);
}

void ActivityRecords::storeRechargeContent(Record& activity, Table& reply) {
  // This reply can only clear the dot; a claimable row doesn't light it here.
  if (!anyTrue(reply["vbIsReceive"])) ActivityDots::set(idOf(activity), false);
  const Ref<Table> summary = ServerRows::renamed(
      reply, {{"nRechargeNumber", "m_nTotalCost"}, {"nOverTime", "m_nTotalCostLeftTime"}});
  summary->set("m_nTotalCostToldAt", Clock::seconds());  // from when on the time left counts
  activity.set("TotalCostInfo", summary);
  activity.set("SubActivityList", rewardRows(reply));
}

void ActivityRecords::storeClaim(int type, Record& row, Table& reply) {
  // Outside the shared fortune the reply isn't needed: a shared row becomes claimed and a plain
  // row has 0 claims left. With its progress at the goal, the cell shows such a plain row as
  // claimed too.
  if (type != SHARE) return row.set("ReceiveNum", row.get("IsShareActivities").truthy() ? claimed : 0);
  row.set("ReceiveNum", reply["nReceiveNum"]);
  if (row.get("SubActivitiesType") == vipTier) return row.set("ReceiveRemark", reply["sReceiveRemark"]);
  // Without a new text there is no further goal, so the row keeps its content, items and progress.
  if (reply["sAllVipContent"].text().empty()) return;
  // The row goes on to the next number of VIPs.
  GlobalFunc::dealItemBuffOtherInfo(reply);
  row.set("SubActivitiesContent", reply["sAllVipContent"]);
  row.set("ItemList", serverWideItems(reply, reply["vsOtherInfo"]));
  row.set("NumberDesc", progressText(reply["nCurrentVipNum"], reply["nTotalVipNum"]));
}

void ActivityRecords::updateDots(int activityId) {
  const Record* activity = find(activityId);
  if (!activity) return;
  // ReceiveNum has two meanings: in shared rows it is a status and the dot looks for toShare, in
  // others it is a number of claims. An activity without rows loses its dot.
  auto offers = [](const Value& row) {
    const int status = row["m_nReceiveNum"].integerOr(0);
    return row["m_bIsShareActivities"].truthy() ? status == toShare : status > 0;
  };
  const Ref<Table> rows = rowsOf(*activity);
  ActivityDots::set(activityId, std::ranges::any_of(rows->items(), offers));
  ActivityDots::updateMenu();
}
