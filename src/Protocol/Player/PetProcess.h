// The pets that fight beside a player.
#pragma once

#include <span>
#include <string>
#include <vector>

#include "Records/Record.h"

namespace PetProcess {
/// Gives the PetInfo records of the player himself. In the first battle everybody has the same one.
std::vector<Ref<Record>> getPetList();
/// Gives the PetInfo records of another player; none when he has no pets.
std::vector<Ref<Record>> getPetList(const Record* playerPetBattle);
/// Gives a pet's skills, or null when it has none.
Table* getPetSkillList(const Record& pet);

// These give a pet's armature, whose files bear the same name; "" when it isn't known.
std::string getPetAnimation(const Record& pet);
/// Takes the first pet in a player's look codes. Only tests call this so far.
std::string getPetAnimationByAni(std::span<const Value> codes);
}  // namespace PetProcess
