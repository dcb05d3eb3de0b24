// Pets are called with their fragments, raised in level, stars, quality and skills, and taken into battle.
#pragma once

#include "UI/Growth/GrowthWindow.h"

class WndMainPet : public GrowthWindow {
  GROWTH_WINDOW(WndMainPet)

 public:
  enum Tab { Level, Star, Quality, Skills };

  static void onOpenWnd();
  /// Shows the window anew if it is open on one of these tabs.
  static void refreshTabs(Tab first, Tab last);
  WndMainPet() : GrowthWindow("Pet", {"GROWTH_RAISE", "GROWTH_STAR", "GROWTH_QUALITY", "GROWTH_SKILLS"}) {}

 private:
  void onOpen() override;
  void requestChoices() override;
  void offerChosen() override;
  void parse_PET_GetPetListOk(const Table& reply);
  void parse_PET_GetPetInfoOk(const Ref<Table>& reply);
  void parse_PET_GetPetPotionListOk(const Table& reply);
  void parse_PET_GetPetUpQualityInfoOk(const Table& reply);
  void parse_PET_GetPetSkillListOk(const Table& reply);

  void offerCall();
  void offerStar();
  void offerSkill(const Value& skill);
  /// Adds the pet as it is, and the button that takes it along or leaves it at home.
  void offerForPet(Offer offer);
  /// Sends a request about the pet.
  std::function<void()> sending(MessageId request);

  Ref<Table> m_pets = table();
  Value m_pet;  // the row of the chosen pet; on the tab of skills the list shows its skills
  Ref<Table> m_info, m_skills = table();  // of that pet
  Cost m_books;                           // for a level of a skill
  bool m_hasFreePlace = false;
};
