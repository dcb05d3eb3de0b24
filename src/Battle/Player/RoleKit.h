// What a soldier brings onto the map: who he is, what he wears and carries, and what he has learnt.
#pragma once

#include <map>

#include "Protocol/Player/PlayerDress.h"
#include "Records/Record.h"

struct RoleKit {
  struct Skill {
    int id, level;
    std::string icon;
  };

  /// Makes the player's own kit as the running scene has it: some modes make him stronger or hand him a gun.
  static RoleKit ofPlayer();
  /// Reads the opponent's kit from a duel's data: sCompetitorName, nCompetitorLevel, nCompetitorSex; as the
  /// server's reply has them nAttack, nDefense, nHp, nCrit, nAccurate, vsAnimationIndexCode, vnSkill... and
  /// the lists of effects; and m_tPlayerPetBattle, his entry of GlobalData.m_tOtherPlayerPetList. Any of them
  /// may be missing.
  static RoleKit ofOpponent(const Table& battleData);
  /// Reads the friend's kit from a stage's tInviteFrindData.
  static RoleKit ofFriend(const Table& invited);

  std::string name, titleIcon, badgeIcon;
  int level = 1;
  bool isMan = true;
  double attack = 0, defense = 0, hp = 1, crit = 0, accurate = 0;
  PlayerLook look;                   // with the row and the values of his gun
  Ref<Table> carriedGuns;            // ChgGunInfo records; may be null
  Ref<Table> effects;                // EffectPool records; may be null
  std::map<int, Skill> skills;       // by slot, from 1
  std::map<int, int> passiveSkills;  // levels by id
  std::vector<Ref<Record>> pets;     // PetInfo records of an opponent
};

/// Puts that animation in the place of the gun.
void changeDressedGun(PlayerLook& look, std::string_view sGunAni);
