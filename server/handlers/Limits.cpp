// The limits mode: data/server/limits.json has its challenges. Each pays once a day.
#include "Protocol/ProtocolDefine.h"
#include "server/Battles.h"
#include "server/DataFiles.h"
#include "server/Levels.h"
#include "server/Roles.h"

namespace {
using namespace ProtocolDefine;

constexpr const char *limitsFile = "server/limits.json", *mode = "limits";
constexpr int triesPerDay = 10, stamina = 10;

Ref<Table> challengeOf(const Table& request) {
  return Battles::numbered(limitsFile, "challenges", request["nNumber"], request);
}

Table& doneToday(Table& role) { return Roles::part(Roles::today(role), mode); }

/// Objectives that name a skill or a gun have no count to be read.
std::string objectiveOf(const Table& challenge) {
  const bool isCount = !challenge["objective"].text().starts_with("killby");
  return challenge["remark"].toText() + (isCount ? challenge["count"].toText() : "");
}

Ref<Table> ultimateInfo(Visitor& visitor, const Table&) {
  const Ref<Table> all = DataFiles::read(limitsFile);
  auto rows = table(), awards = table();
  for (const Value& challenge : all->get("challenges").table().items()) {
    rows->append(table({{"nNumber", rows->length()},
                        {"nDifficulty", challenge["difficulty"]},
                        {"sTitle", challenge["title"]},
                        {"sRemark", objectiveOf(challenge.table())},
                        {"nPointsId", challenge["id"]},
                        {"sPointsName", challenge["name"]},
                        {"nItemCount", challenge["awards"].table().length()},
                        {"bIsFinish", doneToday(*visitor.role).has(challenge["id"].toText())}}));
    for (const Value& award : challenge["awards"].table().items()) awards->append(award);
  }
  return table({{"challenges", rows},
                {"items", awards},
                {"nQuickMobility", stamina},
                {"nTdUltimateNum", Battles::triesLeft(*visitor.role, mode, triesPerDay)}});
}

Ref<Table> beginUltimate(Visitor& visitor, const Table& request) {
  Table& role = *visitor.role;
  const Ref<Table> challenge = challengeOf(request);
  Roles::checkLevel(role, DataFiles::read(limitsFile)->get("opensAt"));
  if (doneToday(role).has(challenge->get("id").toText())) refuse("今日已完成这个挑战");
  Ref<Table> reply = Levels::start(*challenge, limitsFile, request["sUpdateTime"]);
  Battles::spendTry(role, mode, triesPerDay, stamina);
  Battles::begin(role, mode, challenge->get("id"));
  reply->set("sFinishConditions", challenge->get("objective"));
  reply->set("nFinishNum", challenge->get("count"));
  reply->set("sFinishRemark", challenge->get("remark"));
  return reply;
}

Ref<Table> finishUltimate(Visitor& visitor, const Table& request) {
  Table& role = *visitor.role;
  const Ref<Table> challenge = challengeOf(request);
  Battles::win(role, mode, challenge->get("id"));
  const bool passed = request["bIsPass"].truthy();
  const int level = challenge->get("level").integer();
  const Ref<Table> items = passed ? Roles::give(role, challenge->get("awards").table()) : table();
  Ref<Table> reply =
      Roles::reward(visitor, passed ? 60 * level : 0, passed ? Roles::experienceFor(level) / 4 : 0);
  if (passed) doneToday(role).set(challenge->get("id").toText(), true);
  Battles::addStamina(*reply, role);
  reply->set("vbFinishStatus", list({passed}));
  reply->set("vsFinishContent", list({objectiveOf(*challenge)}));
  reply->set("items", items);
  return reply;
}

const Answers answers = {
    {TDDEKARON_GetUltimateInfo, ultimateInfo},
    {TDDEKARON_BeginUltimate, beginsBattle<beginUltimate>},
    {TDDEKARON_FinishUltimate, paidOnce<finishUltimate>},
};

}  // namespace
