// The chests for all stars of a stage and of a chapter. Each is given once.
#include "Global/State/GlobalDefine.h"
#include "Protocol/ProtocolDefine.h"
#include "server/Campaign.h"
#include "server/Roles.h"

namespace {
using namespace ProtocolDefine;

// Shows and pays out the chests: a stage's is computed from its level, a chapter's is read from
// its "reward". Both paying handlers ask Campaign first and then go through claim, which marks the
// id and hands over the items.
Ref<Table> chestOf(const Table& stage) {
  constexpr int gold = 1003;
  // At level 10 this gives 200 + 50 * 10 = 700.
  return list({table({{"id", gold}, {"count", 200 + 50 * stage["level"].integer()}}),
               table({{"id", GlobalDefine::tPlayerExtendItemId::RAIDSVOLUME}, {"count", 3}})});
}

Ref<Table> claim(Visitor& visitor, const Value& id, const Table& items) {
  // Stages and chapters share this table, keyed by the id as text, so an id must be unique across
  // both. Nothing is checked here: callers have to refuse a repeated claim beforehand.
  visitor.role->get("claimed").table().set(id.toText(), true);
  const Ref<Table> given = Roles::give(*visitor.role, items);
  Roles::tell(visitor);
  return given;
}

Ref<Table> starRewardInfo(Visitor& visitor, const Table& request) {
  return table({{"items", chestOf(Campaign(*visitor.role).stage(request["nPointsId"]))}});
}

Ref<Table> starReward(Visitor& visitor, const Table& request) {
  Campaign campaign(*visitor.role);
  const Table& stage = campaign.stage(request["nPointsId"]);
  if (!campaign.canClaim(stage)) refuse("不能领取");
  claim(visitor, stage["id"], *chestOf(stage));
  return table();
}

Ref<Table> chapterReward(Visitor& visitor, const Table& request) {
  return table({{"items", Campaign(*visitor.role).chapter(request["nChapterId"])["reward"]}});
}

Ref<Table> receiveChapterReward(Visitor& visitor, const Table& request) {
  Campaign campaign(*visitor.role);
  const Table& chapter = campaign.chapter(request["nChapterId"]);
  if (!campaign.hasAllStars(chapter) || campaign.isClaimed(chapter["id"])) refuse("不能领取");
  // The reply carries what Roles::give returned, whereas starReward answers with an empty table.
  return table({{"items", claim(visitor, chapter["id"], chapter["reward"].table())}});
}

const Answers answers = {
    {POINTS_GetStarRewardInfo, starRewardInfo},
    {POINTS_GetStarReward, starReward},
    {POINTS_GetChapterReward, chapterReward},
    {POINTS_ReceiveChapterReward, receiveChapterReward},
};

}  // namespace
