#include "UI/Growth/WndMainPet.h"

#include <algorithm>

#include "Global/Save/ServerRows.h"
#include "Global/State/ThePlayer.h"
#include "Global/Text/LangMgr.h"
#include "Global/View/Tips.h"
#include "Protocol/ProtocolDefine.h"
#include "core/registry.h"

namespace {
using namespace ProtocolDefine;
using ServerRows::fromLists;

OFFER_GROWTH(WndMainPet, onOpenWnd)

/// Offers the hook by which some tabs hear that items have come in.
void offerRefresh(const char* name, WndMainPet::Tab first, WndMainPet::Tab last) {
  NamedFunctions::add(name, callback([=] { WndMainPet::refreshTabs(first, last); }));
}
ON_LOAD(offerRefresh("WndPetInfo:updateWndStuff", WndMainPet::Level, WndMainPet::Star);
        offerRefresh("CellPetUpQuality:updateWndStuff", WndMainPet::Quality, WndMainPet::Quality);
        offerRefresh("CellPetSkill:updateWndStuff", WndMainPet::Skills, WndMainPet::Skills);)

constexpr int emptyPlace = 0, none = -1;

/// "鼻鼻猪+1" between two qualities.
Value lookOf(const Value& pet, const Value& quality, const Value& step) {
  const std::string name = pet["name"].toText();
  return shownAs(step == 0 ? name : name + "+" + step.toText(), pet["icon"], quality);
}
Value lookOf(const Value& pet) { return lookOf(pet, pet["quality"], pet["step"]); }

Cost fragmentsOf(const Value& pet) {
  const Value fragment =
      shownAs(LangMgr::format("GROWTH_FRAGMENT", pet["name"]), pet["icon"], pet["quality"]);
  return {0, list({asMaterial(fragment, pet["fragments"], pet["fragmentsNeeded"])})};
}
}  // namespace

SCP_METHODS(WndMainPet)

void WndMainPet::onOpenWnd() {
  if (!isExist()) open();
}

void WndMainPet::refreshTabs(Tab first, Tab last) {
  if (isExist() && instance()->m_tab >= first && instance()->m_tab <= last) refresh();
}

void WndMainPet::onOpen() {
  regOne<&WndMainPet::parse_PET_GetPetListOk>(PET_GetPetListOk);
  regOne<&WndMainPet::parse_PET_GetPetInfoOk>(PET_GetPetInfoOk);
  regOne<&WndMainPet::parse_PET_GetPetPotionListOk>(PET_GetPetPotionListOk);
  regOne<&WndMainPet::parse_PET_GetPetUpQualityInfoOk>(PET_GetPetUpQualityInfoOk);
  regOne<&WndMainPet::parse_PET_GetPetSkillListOk>(PET_GetPetSkillListOk);
  regChanges({PET_CallPetOk, PET_DispatchPetOk, PET_UnloadPetOk, PET_UsePetPotionOk, PET_EvolutionPetOk,
              PET_UpQualityPetOk, PET_UpPetSkillOk});
  GrowthWindow::onOpen();
}

std::function<void()> WndMainPet::sending(MessageId request) {
  return [this, request, id = m_pet["id"]] { send(request, {{"nPetId", id}}); };
}

// ---- the pets

void WndMainPet::requestChoices() { send(PET_GetPetList); }

void WndMainPet::parse_PET_GetPetListOk(const Table& reply) {
  m_pets = fromLists(reply, {{"vnPetId", "id"},
                             {"vsPetName", "name"},
                             {"vsPetIcon", "icon"},
                             {"vnPetRank", "quality"},
                             {"vnPetRankLevel", "step"},
                             {"vnPetLevel", "level"},
                             {"vnPetStar", "stars"},
                             {"vnCurrFragmentCount", "fragments"},
                             {"vnMaxFragmentCount", "fragmentsNeeded"},
                             {"vbIsActivation", "isOwned"},
                             {"vbIsInUse", "comesAlong"}});
  m_hasFreePlace = std::ranges::count(reply["vnUsePetId"].table().items(), Value(emptyPlace)) > 0;
  std::vector<Choice> choices;
  for (const Value& pet : m_pets->items()) {
    const bool isChosen = !m_pet.isNil() && pet["id"] == m_pet["id"], isOwned = pet["isOwned"].truthy();
    if (isChosen) m_pet = pet;
    if (isChosen && isOwned && m_tab == Skills) return sending(PET_GetPetSkillList)();
    const bool canBeCalled = !isOwned && pet["fragments"].number() >= pet["fragmentsNeeded"].number();
    const char* mark = pet["comesAlong"].truthy() ? "GROWTH_COMESALONG"
                       : canBeCalled              ? "GROWTH_READY"
                                                  : nullptr;
    choices.push_back({pet["id"], lookOf(pet),
                       isOwned ? stageText(pet["level"], pet["stars"]) : LangMgr::get("GROWTH_UNCALLED"),
                       mark ? LangMgr::get(mark) : "", m_pet.isNil() ? canBeCalled : isChosen});
  }
  m_skills = table();
  showChoices(std::move(choices));
}

void WndMainPet::offerChosen() {
  if (const Value skill = chosenOf(*m_skills, "id"); !skill.isNil()) return offerSkill(skill);
  m_pet = chosenOf(*m_pets, "id");
  if (!m_pet["isOwned"].truthy()) return offerCall();
  sending(m_tab == Skills ? PET_GetPetSkillList : PET_GetPetInfo)();
}

void WndMainPet::offerCall() {
  m_info = nullptr;  // what is still told of another pet isn't shown
  showOffer({.now = {lookOf(m_pet), LangMgr::get("GROWTH_UNCALLED"), nil, LangMgr::get("GROWTH_PETHELPS")},
             .cost = fragmentsOf(m_pet),
             .buttons = {{"GROWTH_CALL", sending(PET_CallPet)}}});
}

void WndMainPet::parse_PET_GetPetInfoOk(const Ref<Table>& reply) {
  if (m_pet.isNil() || !m_pet["isOwned"].truthy()) return;
  m_info = reply;
  if (m_tab == Level) send(PET_GetPetPotionList, {{"nPlayerId", ThePlayer::id()}});
  if (m_tab == Star) offerStar();
  if (m_tab == Quality) sending(PET_GetPetUpQualityInfo)();
}

void WndMainPet::offerForPet(Offer offer) {
  offer.now = {lookOf(m_pet), stageText(m_pet["level"], m_pet["stars"]), attributesIn(*m_info)};
  auto isFull = [] { Tips::notice(LangMgr::get("GROWTH_PLACESFULL")); };
  const Offer::Button company =
      m_pet["comesAlong"].truthy() ? Offer::Button{"GROWTH_REST", sending(PET_UnloadPet), true}
      : m_hasFreePlace             ? Offer::Button{"GROWTH_DISPATCH", sending(PET_DispatchPet), true}
                                   : Offer::Button{"GROWTH_DISPATCH", isFull, true};
  offer.buttons.insert(offer.buttons.begin() + !offer.buttons.empty(), company);
  showOffer(std::move(offer));
}

// ---- level, stars and quality

/// It drinks of the first potion that the player has.
void WndMainPet::parse_PET_GetPetPotionListOk(const Table& reply) {
  const Ref<Table> potions = fromLists(reply, {{"vnShopItemId", "m_nItemId"},
                                               {"vsShopItemName", "m_sItemName"},
                                               {"vsShopItemIcon", "m_sItemIcon"},
                                               {"vnQualityType", "m_nItemQuality"},
                                               {"vnShopItemNum", "m_nItemCount"}});
  if (!m_info || potions->empty()) return;
  const auto all = potions->items();
  const auto owned =
      std::ranges::find_if(all, [](const Value& potion) { return potion["m_nItemCount"] != 0; });
  const Value potion = owned != all.end() ? *owned : all.front();
  auto drinking = [&](const Value& count) {
    return [=, this, pet = m_pet["id"]] {
      send(PET_UsePetPotion, {{"nPetId", pet}, {"nShopItemId", potion["m_nItemId"]}, {"nUseNum", count}});
    };
  };
  const int nextLevel = m_pet["level"].integer() + 1;
  offerForPet(
      {.next =
           Card{lookOf(m_pet), stageText(nextLevel, m_pet["stars"]), nil, LangMgr::get("GROWTH_PETGROWS")},
       .cost = {0, list({asMaterial(potion, potion["m_nItemCount"], 1)}), nextLevel},
       .progress = {{"GROWTH_EXP", m_info->get("nCurrentExp").integer(), m_info->get("nNextExp").integer()}},
       .buttons = {{"GROWTH_FEED", drinking(1)}, {"GROWTH_FEEDALL", drinking(potion["m_nItemCount"])}}});
}

void WndMainPet::offerStar() {
  if (m_pet["fragmentsNeeded"] == none) return offerForPet({.obstacle = LangMgr::get("GROWTH_ATTOP")});
  offerForPet({.next = Card{lookOf(m_pet), stageText(m_pet["level"], m_pet["stars"].integer() + 1), nil,
                            LangMgr::get("GROWTH_PETGROWS")},
               .cost = fragmentsOf(m_pet),
               .buttons = {{"GROWTH_STAR", sending(PET_EvolutionPet)}}});
}

void WndMainPet::parse_PET_GetPetUpQualityInfoOk(const Table& reply) {
  if (!m_info) return;
  if (reply["nNextPetRank"] == none) return offerForPet({.obstacle = LangMgr::get("GROWTH_ATTOP")});
  offerForPet({.next = Card{lookOf(m_pet, reply["nNextPetRank"], reply["nNextPetRankLevel"]),
                            stageText(m_pet["level"], m_pet["stars"]), attributesIn(reply, "Next")},
               .cost = costIn(reply),
               .buttons = {{"GROWTH_QUALITY", sending(PET_UpQualityPet)}}});
}

// ---- skills

void WndMainPet::parse_PET_GetPetSkillListOk(const Table& reply) {
  if (m_pet.isNil() || !m_pet["isOwned"].truthy() || m_tab != Skills) return;
  m_skills = fromLists(reply, {{"vnSkillId", "id"},
                               {"vnSkillNum", "number"},
                               {"vsSkillName", "name"},
                               {"vsSkillRemark", "description"},
                               {"vnSkillLevel", "level"},
                               {"vnNeedLevel", "needLevel"},
                               {"vnNeedGold", "gold"}});
  m_books = {};
  for (int i = 1; i <= reply["vnSkillBookId"].table().length(); ++i)
    m_books.materials->append(asMaterial(
        shownAs(reply["vsSkillBookName"][i], reply["vsSkillBookIcon"][i], reply["vnSkillBookQuality"][i]),
        reply["vnSkillBookNum"][i], 1));
  std::vector<Choice> choices;
  for (const Value& skill : m_skills->items())
    choices.push_back(
        {skill["id"], shownAs(skill["name"], m_pet["icon"], m_pet["quality"]), stageText(skill["level"])});
  showChoices(std::move(choices));
}

void WndMainPet::offerSkill(const Value& skill) {
  const Value look = shownAs(skill["name"], m_pet["icon"], m_pet["quality"]);
  Offer offer{.now = {look, stageText(skill["level"]), nil, skill["description"].toText()}};
  if (skill["needLevel"] == none) {
    offer.obstacle = LangMgr::get("GROWTH_ATTOP");
    return showOffer(std::move(offer));
  }
  offer.next = Card{look, stageText(skill["level"].integer() + 1), nil, LangMgr::get("GROWTH_SKILLGROWS")};
  offer.cost = {skill["gold"].integer(), m_books.materials};
  if (skill["needLevel"].number() > m_pet["level"].number())
    offer.obstacle = LangMgr::format("GROWTH_NEEDPETLEVEL", skill["needLevel"]);
  offer.buttons = {
      {"GROWTH_RAISE", [this, skill, pet = m_pet["id"]] {
         send(PET_UpPetSkill, {{"nPetId", pet}, {"nSkillNum", skill["number"]}, {"nSkillId", skill["id"]}});
       }}};
  showOffer(std::move(offer));
}
