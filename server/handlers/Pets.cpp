// Pets; data/server/pets.json has their kinds. A role's "pets" are {id, level, exp, star, grade, skills,
// slot}: one that stays at home has no slot, and "skills" are the levels by skill id. A pet is called with
// its fragments.
#include "Protocol/ProtocolDefine.h"
#include "server/Bag.h"
#include "server/DataFiles.h"
#include "server/Growth.h"
#include "server/Items.h"
#include "server/Roles.h"

namespace {
using namespace ProtocolDefine;

const Value& rules() { return Growth::rules("pets"); }
const Table& kinds() { return DataFiles::kept("server/pets.json")["pets"].table(); }
Table& ownPets(Table& role) { return Roles::part(role, "pets"); }

int openSlots(const Table& role) {
  auto isOpen = [&](const Value& level) { return level.number() <= role["nPlayerLevel"].number(); };
  return static_cast<int>(std::ranges::count_if(rules()["slots"].table().items(), isOpen));
}

const Table& kindOf(const Value& id) {
  const Table* kind = rowWhere(kinds(), "npcType", id);
  if (!kind) refuse("没有这只宠物");
  return *kind;
}

struct Pet {
  Ref<Table> own;
  const Table& kind = kindOf(own->get("id"));

  int number(const char* member) const { return own->get(member).integer(); }
  void raise(const char* member) const { own->set(member, number(member) + 1); }
  /// Two grades make a quality.
  static int quality(int grade) { return 1 + grade / 2; }
  int nextExp() const { return rules()["expPerLevel"].integer() * number("level"); }
  int skillLevel(const Value& skill) const {
    return own->get("skills")[skill["skillId"].toText()].integerOr(1);
  }
  bool hasAllGrades() const { return number("grade") >= rules()["maxGrade"].integer(); }
  Price gradePrice() const { return Price(rules()["grade"], number("grade") + 1); }
  /// -1 with all stars.
  int fragmentsForStar() const {
    return number("star") < rules()["maxStar"].integer() ? rules()["fragments"].integer() * number("star")
                                                         : -1;
  }

  Bonus bonus(int moreGrades = 0) const {
    const double strength = (1 + rules()["perStar"].number() * (number("star") - 1)) *
                            (1 + rules()["perGrade"].number() * (number("grade") + moreGrades));
    Bonus bonus;
    bonus.add(rules()["atStart"], strength).add(rules()["perLevel"], strength * (number("level") - 1));
    bonus.addEffectsOf(kind, own->get("star"));
    return bonus;
  }
  /// Its attributes and its combat power, added to these fields.
  Ref<Table> told(Ref<Table> fields) const {
    bonus().tell(*fields);
    fields->set("nPetCombat", bonus().combat());
    return fields;
  }
};

Pet newPet(const Value& id) {
  return {table({{"id", id}, {"level", 1}, {"exp", 0}, {"star", 1}, {"grade", 0}, {"skills", table()}})};
}

Pet ownPet(Table& role, const Value& id) {
  Table* pet = rowWhere(ownPets(role), "id", id);
  if (!pet) refuse("还没有这只宠物");
  return {pet};
}

void payFragments(Table& role, const Pet& pet, int count) {
  Price price(0);
  price.items->append(table({{"id", pet.kind["fragment"]}, {"count", count}}));
  Bag::pay(role, price);
}

// ---- what is told of them

Ref<Table> cardOf(const Table& role, const Pet& pet) {
  return table({{"nPetId", pet.kind["npcType"]},
                {"sPetName", pet.kind["name"]},
                {"sPetIcon", pet.kind["battleIcon"]},
                {"nPetStar", pet.number("star")},
                {"nPetRank", Pet::quality(pet.number("grade"))},
                {"nPetRankLevel", pet.number("grade") % 2},
                {"nPetLevel", pet.number("level")},
                {"nPetElement", pet.kind["element"]},
                {"nPetCombat", pet.bonus().combat()},
                {"nCurrFragmentCount", Bag::countOf(role, pet.kind["fragment"])},
                {"nMaxFragmentCount", pet.fragmentsForStar()}});
}

/// For each slot its pet, 0 while it is empty, -1 while it is closed.
Ref<Table> slotsOf(Table& role) {
  auto ids = table();
  for (int slot = 1; slot <= rules()["slots"].table().length(); ++slot) {
    const Table* pet = rowWhere(ownPets(role), "slot", slot);
    ids->append(pet ? pet->get("id") : Value(slot <= openSlots(role) ? 0 : -1));
  }
  return table({{"vnUsePetId", ids}});
}

Ref<Table> petList(Visitor& visitor, const Table&) {
  Table& role = *visitor.role;
  auto reply = slotsOf(role), open = table(), rows = table();
  for (const Value& id : reply->get("vnUsePetId").table().items()) open->append(id != -1);
  for (const Value& kind : kinds().items()) {
    Table* own = rowWhere(ownPets(role), "id", kind["npcType"]);
    const Ref<Table> row = cardOf(role, own ? Pet{own} : newPet(kind["npcType"]));
    row->set("bIsActivation", own != nullptr);
    row->set("bIsInUse", own && own->has("slot"));
    row->set("nNpcType", kind["npcType"]);
    rows->append(row);
  }
  reply->set("vnOpenLevel", rules()["slots"]);
  reply->set("vbIsOpen", open);
  reply->set("pets", rows);
  return reply;
}

Ref<Table> petInfo(Visitor& visitor, const Table& request) {
  const Pet pet = ownPet(*visitor.role, request["nPetId"]);
  const Ref<Table> reply = pet.told(cardOf(*visitor.role, pet));
  reply->set("nPetMaxStar", rules()["maxStar"]);
  reply->set("bPetIsMaxRank", pet.hasAllGrades());
  reply->set("nCurrentExp", pet.number("exp"));
  reply->set("nNextExp", pet.nextExp());
  return reply;
}

// ---- calling and taking along

Ref<Table> callPet(Visitor& visitor, const Table& request) {
  Table& role = *visitor.role;
  const Pet pet = newPet(request["nPetId"]);
  Roles::checkOpen(role, "Pet");
  if (rowWhere(ownPets(role), "id", request["nPetId"])) refuse("已经拥有这只宠物");
  payFragments(role, pet, rules()["fragments"].integer());
  ownPets(role).append(pet.own);
  return cardOf(role, pet);
}

Ref<Table> dispatch(Visitor& visitor, const Table& request) {
  Table& role = *visitor.role;
  const Pet pet = ownPet(role, request["nPetId"]);
  const int slot = Growth::freeSlot(ownPets(role), openSlots(role));
  if (pet.own->has("slot")) refuse("该宠物已经出战");
  if (!slot) refuse("没有空的出战位");
  pet.own->set("slot", slot);
  Roles::tell(visitor);
  return slotsOf(role);
}

Ref<Table> unload(Visitor& visitor, const Table& request) {
  ownPet(*visitor.role, request["nPetId"]).own->remove("slot");
  Roles::tell(visitor);
  return slotsOf(*visitor.role);
}

// ---- raising

Ref<Table> gradeInfo(Visitor& visitor, const Table& request) {
  const Pet pet = ownPet(*visitor.role, request["nPetId"]);
  if (pet.hasAllGrades()) return table({{"nNextPetRank", -1}});
  const int next = pet.number("grade") + 1;
  auto reply = table({{"nNextPetRank", Pet::quality(next)},
                      {"nNextPetRankLevel", next % 2},
                      {"nSpandGold", pet.gradePrice().gold},
                      {"itemsMitem", Bag::materials(*visitor.role, pet.gradePrice())}});
  pet.bonus(1).tell(*reply, "Next");
  return reply;
}

Ref<Table> upGrade(Visitor& visitor, const Table& request) {
  const Pet pet = ownPet(*visitor.role, request["nPetId"]);
  if (pet.hasAllGrades()) refuse("宠物已达到最高品质");
  Bag::pay(*visitor.role, pet.gradePrice());
  pet.raise("grade");
  Roles::tell(visitor);
  const Ref<Table> reply = gradeInfo(visitor, request);
  reply->set("nPetCombat", pet.bonus().combat());
  return reply;
}

Ref<Table> evolve(Visitor& visitor, const Table& request) {
  const Pet pet = ownPet(*visitor.role, request["nPetId"]);
  if (pet.fragmentsForStar() < 0) refuse("宠物已达到最高星级");
  payFragments(*visitor.role, pet, pet.fragmentsForStar());
  pet.raise("star");
  Roles::tell(visitor);
  return pet.told(table({{"nPetId", request["nPetId"]},
                         {"nCurrFragmentCount", Bag::countOf(*visitor.role, pet.kind["fragment"])},
                         {"nMaxFragmentCount", pet.fragmentsForStar()}}));
}

Ref<Table> potions(Visitor& visitor, const Table&) {
  auto items = table();
  for (const Value& kind : Items::kinds().items())
    if (!kind["petExp"].isNil())
      items->append(Items::ofKind(kind["id"], Bag::countOf(*visitor.role, kind["id"])));
  return table({{"itemsShop", items}, {"items", items}});
}

/// It drinks until it has its owner's level.
Ref<Table> drink(Visitor& visitor, const Table& request) {
  Table& role = *visitor.role;
  const Pet pet = ownPet(role, request["nPetId"]);
  const Ref<Table> potion = Items::whole(Bag::itemOfKind(role, request["nShopItemId"]));
  const int offered = request["nUseNum"].integer();
  auto grows = [&] { return pet.number("level") < role["nPlayerLevel"].integer(); };
  if (!potion->has("petExp")) refuse("该物品不能使用");
  if (offered < 1 || offered > potion->get("count").integer()) refuse("数量不足");
  if (!grows()) refuse("宠物等级不能超过角色等级");
  int used = 0, exp = pet.number("exp");
  for (; used < offered && grows(); ++used)
    for (exp += potion->get("petExp").integer(); grows() && exp >= pet.nextExp(); pet.raise("level"))
      exp -= pet.nextExp();
  pet.own->set("exp", exp);
  Bag::takeOut(role, potion->get("playerItemId"), used);
  Roles::tell(visitor);
  return pet.told(table({{"nPetId", request["nPetId"]},
                         {"nPetLevel", pet.number("level")},
                         {"nCurrentExp", exp},
                         {"nNextExp", pet.nextExp()},
                         {"nRealUseNum", used}}));
}

// ---- their skills

/// What the next level needs; -1 at the highest.
Ref<Table> needsOf(const Pet& pet, const Value& skill) {
  const Value& next = Growth::skillRow(skill["skillId"])["skillLevelList"][pet.skillLevel(skill) + 1];
  return table({{"nNeedLevel", next.isNil() ? Value(-1) : next["needLevel"]},
                {"nNeedGold", next.isNil() ? Value(-1) : next["needGold"]}});
}

Ref<Table> skillList(Visitor& visitor, const Table& request) {
  const Pet pet = ownPet(*visitor.role, request["nPetId"]);
  auto rows = table();
  for (const Value& skill : pet.kind["skills"].table().items()) {
    const Table& row = Growth::skillRow(skill["skillId"]);
    const Ref<Table> told = needsOf(pet, skill);
    told->set("nSkillNum", rows->length() + 1);
    told->set("nSkillId", row["skillId"]);
    told->set("sSkillName", row["remark"]);
    told->set("sSkillRemark", rules()["skillKinds"][skill["petSkillType"]]);
    told->set("bSkillIsActivation", true);
    told->set("nSkillLevel", pet.skillLevel(skill));
    told->set("nSkillMaxLevel", row["maxLevel"]);
    rows->append(told);
  }
  return table(
      {{"skills", rows}, {"itemsSkillBook", Bag::materials(*visitor.role, Price(rules()["skill"]))}});
}

Ref<Table> upSkill(Visitor& visitor, const Table& request) {
  const Pet pet = ownPet(*visitor.role, request["nPetId"]);
  const Value skill = rowWhere(pet.kind["skills"].table(), "skillId", request["nSkillId"]);
  if (skill.isNil()) refuse("没有这个技能");
  const Ref<Table> needs = needsOf(pet, skill);
  if (needs->get("nNeedLevel") == -1) refuse("技能已达到最高等级");
  if (needs->get("nNeedLevel").integer() > pet.number("level")) refuse("宠物等级不足");
  Price price(rules()["skill"]);
  price.gold = needs->get("nNeedGold").integer();
  Bag::pay(*visitor.role, price);
  pet.own->get("skills").table().set(skill["skillId"].toText(), pet.skillLevel(skill) + 1);
  Roles::tell(visitor);
  const Ref<Table> reply = pet.told(needsOf(pet, skill));
  reply->set("nCurrLevel", pet.skillLevel(skill));
  return reply;
}

Ref<Table> inBattle(const Pet& pet) {
  auto skills = table(), effects = pet.bonus().effects();
  for (const Value& skill : pet.kind["skills"].table().items())
    skills->append(table({{"nSkillId", skill["skillId"]},
                          {"nSkillLevel", pet.skillLevel(skill)},
                          {"nSkillType", skill["skillType"]},
                          {"nPetSkillType", skill["petSkillType"]},
                          {"nReleaseType", skill["releaseType"]}}));
  return pet.told(table({{"nPetId", pet.kind["npcType"]},
                         {"nNpcType", pet.kind["npcType"]},
                         {"sPetName", pet.kind["name"]},
                         {"nPetRank", Pet::quality(pet.number("grade"))},
                         {"nPetRankLevel", pet.number("grade") % 2},
                         {"nActionType", 1},
                         {"nElementType", pet.kind["element"]},
                         {"sBattleIcon", pet.kind["battleIcon"]},
                         {"nAngerReply", pet.kind["angerReply"]},
                         {"nAngerAttackAdd", pet.kind["angerAttackAdd"]},
                         {"nSkillCount", skills->length()},
                         {"skills", skills},
                         {"nEffectCount", effects->length()},
                         {"effects", effects->empty() ? nil : Value(effects)}}));
}

const Answers answers = {{PET_GetPetSkillAttribute, followed<PET_GetPetSkillAttributeOk, Growth::petsOf>},
                         {PET_GetPetList, petList},
                         {PET_GetPetInfo, petInfo},
                         {PET_CallPet, callPet},
                         {PET_DispatchPet, dispatch},
                         {PET_UnloadPet, unload},
                         {PET_GetPetUpQualityInfo, gradeInfo},
                         {PET_UpQualityPet, upGrade},
                         {PET_EvolutionPet, evolve},
                         {PET_GetPetPotionList, potions},
                         {PET_UsePetPotion, drink},
                         {PET_GetPetSkillList, skillList},
                         {PET_UpPetSkill, upSkill}};

}  // namespace

Ref<Table> Growth::petsOf(Table& role) {
  auto rows = table();
  for (const Value& pet : ownPets(role).items())
    if (!pet["slot"].isNil()) rows->append(inBattle({&pet.table()}));
  return table({{"nPlayerId", role["nPlayerId"]}, {"pets", rows}});
}

/// Those of its level, half as far as their owner, in all places that are open.
void Growth::setVeteranPets(Table& role) {
  const int level = role["nPlayerLevel"].integer();
  for (const Value& kind : kinds().items())
    if (kind["level"].integer() <= level && !rowWhere(ownPets(role), "id", kind["npcType"]))
      ownPets(role).append(newPet(kind["npcType"]).own);
  for (const Value& pet : ownPets(role).items()) {
    pet.table().set("level", std::max(pet["level"].integer(), level / 2));
    const int slot = freeSlot(ownPets(role), openSlots(role));
    if (slot && pet["slot"].isNil()) pet.table().set("slot", slot);
  }
}
