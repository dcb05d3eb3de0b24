// Another player or a robot in a town. He walks where he is told to, and never fights.
#pragma once

#include "Battle/Pets/PetManager.h"
#include "Battle/Player/NamePlate.h"
#include "Battle/Player/RoleLook.h"
#include "Battle/Sprite/Actor.h"

struct FigureData;

class OtherRole : public Actor {
  SCP_CLASS(OtherRole, Actor)

 public:
  static constexpr int TEMPLATE = 2;

  OtherRole();
  /// Gives him the look, name and pets of that player, as far as they differ.
  void setPlayerInfo(const FigureData& player);

  void initAni() override;
  SpriteAction getActionId(int state, double faceAngle) override;
  void updateActionId() override;
  void playAction() override { m_look.play(m_nActionId); }
  void moveTo(Point place) override;
  void dead() override;

  int m_nId = 0;
  RoleLook m_look;
  NamePlate m_namePlate;
  PetManager m_tPetManager{*this};

 private:
  std::vector<int> petIds_;
};
