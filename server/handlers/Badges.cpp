// The badges of data/server/badges.json. An achievement follows from what the role has done; a badge whose
// achievements are all claimed is owned, adds its bonus and can be worn.
#include <algorithm>

#include "Global/State/GlobalDefine.h"
#include "Protocol/ProtocolDefine.h"
#include "platform/io/json.h"
#include "server/DataFiles.h"
#include "server/Deeds.h"
#include "server/Features.h"
#include "server/Items.h"
#include "server/Roles.h"
#include "server/Testers.h"

namespace {
using namespace ProtocolDefine;
namespace Badge = GlobalDefine::AchievementStatus;
namespace Task = GlobalDefine::AchievementTaskStatus;

const Table& badges() { return DataFiles::kept("server/badges.json")["badges"].table(); }
std::span<const Value> achievementsOf(const Value& badge) { return badge["achievements"].table().items(); }

/// The role keeps the ids of what is "claimed", "granted" to a tester, and "told" to its client.
Table& marks(Table& role, std::string_view kind) { return Roles::part(Roles::part(role, "badges"), kind); }
bool isMarked(Table& role, std::string_view kind, const Value& row) {
  return marks(role, kind).has(row["id"].toText());
}
/// Gives whether the mark is new.
bool mark(Table& role, std::string_view kind, const Value& row) {
  const bool isNew = !isMarked(role, kind, row);
  marks(role, kind).set(row["id"].toText(), true);
  return isNew;
}

// ---- how far the role is

bool isOpen(Table& role, const Value& badge) {
  const Value& stage = badge["afterStage"];
  return Roles::isOpen(role, "Badge") && (stage.isNil() || role["stars"][stage.toText()].integerOr(0) > 0);
}

int progressOf(Table& role, const Value& achievement) {
  const std::string_view deed = achievement["deed"].text();
  if (deed != "stars") return Deeds::total(role, deed);
  int stars = 0;
  for (auto [stage, earned] : role["stars"].table()) stars += earned.integer();
  return stars;
}

int statusOf(Table& role, const Value& achievement) {
  if (isMarked(role, "claimed", achievement)) return Task::COMPLETE;
  const bool isMet = progressOf(role, achievement) >= achievement["need"].integer();
  return isMet || isMarked(role, "granted", achievement) ? Task::FINISHED : Task::ACCEPTED;
}

int countWith(Table& role, const Value& badge, int status) {
  return static_cast<int>(std::ranges::count_if(achievementsOf(badge), [&](const Value& achievement) {
    return statusOf(role, achievement) == status;
  }));
}

bool isOwned(Table& role, const Value& badge) {
  return std::ranges::all_of(achievementsOf(badge), [&](const Value& achievement) {
    return isMarked(role, "claimed", achievement);
  });
}

void addBonus(Table& role, Bonus& bonus) {
  for (const Value& badge : badges().items())
    if (isOwned(role, badge)) bonus.add(badge["bonus"]);
}

Ref<Table> totalsOf(Table& role) {
  Bonus bonus;
  addBonus(role, bonus);
  auto fields = table();
  bonus.tell(*fields, "All");
  return fields;
}

// ---- requests

Value badgeOf(const Value& id) {
  Table* badge = rowWhere(badges(), "id", id);
  if (!badge) refuse("没有这个勋章");
  return badge;
}

/// Refuses unless the achievement belongs to an open badge and has this status.
Value achievementOf(Table& role, const Value& id, int status) {
  for (const Value& badge : badges().items())
    for (const Value& achievement : achievementsOf(badge))
      if (achievement["id"] == id && isOpen(role, badge) && statusOf(role, achievement) == status)
        return achievement;
  refuse(status == Task::FINISHED ? "不能领取" : "不能完成这个成就");
}

Ref<Table> badgeList(Visitor& visitor, const Table&) {
  Table& role = *visitor.role;
  auto rows = list(), bonuses = list();
  for (const Value& badge : badges().items()) {
    const Ref<Table> words = Bonus().add(badge["bonus"]).inWords();
    for (const Value& line : words->items()) bonuses->append(line);
    const bool isWorn = role["sPlayerMedalIcon"] == badge["icon"];
    rows->append(table({{"nMedalId", badge["id"]},
                        {"sMedalName", badge["name"]},
                        {"sMedalNameIcon", badge["nameIcon"]},
                        {"sMedalIcon", badge["icon"]},
                        {"nMedalFinishCount", countWith(role, badge, Task::COMPLETE)},
                        {"nMedalAllCount", badge["achievements"].table().length()},
                        {"bMedalIsActivation", isOpen(role, badge)},
                        {"nMedalStatus", isWorn                 ? Badge::COMPLETE
                                         : isOwned(role, badge) ? Badge::ACTIVATION
                                                                : Badge::NOTPASS},
                        {"nMedalAddCount", words->length()}}));
  }
  Ref<Table> reply = totalsOf(role);
  reply->set("badges", rows);
  reply->set("vsMedalAddValue", bonuses);
  return reply;
}

/// An achievement that is still to be earned tells how far the role is.
std::string remarkOf(Table& role, const Value& achievement) {
  std::string remark = achievement["text"].toText();
  if (statusOf(role, achievement) != Task::ACCEPTED) return remark;
  remark.append("（").append(std::to_string(progressOf(role, achievement)));
  return remark.append("/").append(achievement["need"].toText()).append("）");
}

Ref<Table> achievementList(Visitor& visitor, const Table& request) {
  auto rows = list();
  for (const Value badge = badgeOf(request["nMedalId"]); const Value& achievement : achievementsOf(badge)) {
    auto rewards = list();
    for (const Value& item : achievement["reward"].table().items()) {
      const Ref<Table> kind = Items::ofKind(item["id"]);
      rewards->append(table({{"nAchievementItemId", item["id"]},
                             {"sAchievementItemName", kind->get("name")},
                             {"sAchievementItemIcon", kind->get("icon")},
                             {"nAchievementItemNums", item["count"]}}));
    }
    rows->append(table({{"nAchievementId", achievement["id"]},
                        {"sAchievementIcon", achievement["icon"]},
                        {"sAchievementRemark", remarkOf(*visitor.role, achievement)},
                        {"sAchievementGuideScript", toJson(list({achievement["guide"]}))},
                        {"nAchievementStatus", statusOf(*visitor.role, achievement)},
                        {"nAchievementItemCount", rewards->length()},
                        {"rewards", rewards}}));
  }
  return table({{"achievements", rows}});
}

Ref<Table> claim(Visitor& visitor, const Table& request) {
  Table& role = *visitor.role;
  const Value achievement = achievementOf(role, request["nAchievementId"], Task::FINISHED);
  mark(role, "claimed", achievement);
  Ref<Table> reply = totalsOf(role);
  reply->set("items", Roles::give(role, achievement["reward"].table()));
  Roles::tell(visitor);
  return reply;
}

/// The id 0 takes the worn badge off.
Ref<Table> wear(Visitor& visitor, const Table& request) {
  Table& role = *visitor.role;
  const Value badge = request["nMedalId"] == 0 ? nil : badgeOf(request["nMedalId"]);
  if (!badge.isNil() && !isOwned(role, badge)) refuse("尚未获得这个勋章");
  role.set("sPlayerMedalIcon", badge.isNil() ? Value("") : badge["icon"]);
  return table();
}

Ref<Table> quickFinish(Visitor& visitor, const Table& request) {
  Table& role = *visitor.role;
  Testers::check(role);
  const Value achievement = achievementOf(role, request["nAchievementId"], Task::ACCEPTED);
  for (const char* kind : {"granted", "told"}) mark(role, kind, achievement);
  return table();
}

// ---- red dots and pushes

/// Marks the badge's finished achievements as told, and gives the text of one that is news; else nil.
Value takeNews(Table& role, const Value& badge) {
  Value news;
  for (const Value& achievement : achievementsOf(badge))
    if (statusOf(role, achievement) == Task::FINISHED && mark(role, "told", achievement))
      news = achievement["text"];
  return news;
}

/// What is there at the login shows as red dots, without pop-ups.
void tellStatus(Visitor& visitor, Table& reply) {
  Table& role = *visitor.role;
  Roles::part(role, "badges").set("isWatched", true);
  auto waiting = list();
  for (const Value& badge : badges().items()) {
    if (!isOpen(role, badge)) continue;
    mark(role, "told", badge);
    takeNews(role, badge);
    if (countWith(role, badge, Task::FINISHED) > 0) waiting->append(badge["id"]);
  }
  reply.set("vnMedalIds", waiting);
}

/// A badge that comes with the feature itself is announced by the menu.
void pushNews(Visitor& visitor) {
  Table& role = *visitor.role;
  if (!Roles::part(role, "badges").has("isWatched")) return;
  for (const Value& badge : badges().items()) {
    if (!isOpen(role, badge)) continue;
    if (mark(role, "told", badge) && !badge["afterStage"].isNil())
      visitor.push(MEDAL_OpenNewMedal, table({{"nMedalId", badge["id"]}, {"sMedalIcon", badge["icon"]}}));
    if (const Value news = takeNews(role, badge); !news.isNil())
      visitor.push(MEDAL_AchievementStatusChange, table({{"nMedalId", badge["id"]}, {"sTipMessage", news}}));
  }
}

const Feature feature({.status = tellStatus, .watch = pushNews, .bonus = addBonus});
const Answers answers = {{MEDAL_GetMedalList, badgeList},
                         {MEDAL_GetAchievementList, achievementList},
                         {MEDAL_ReceiveAchievement, claim},
                         {MEDAL_AdornMedal, wear},
                         {MEDAL_QuickFinalAchievement, quickFinish}};
}  // namespace
