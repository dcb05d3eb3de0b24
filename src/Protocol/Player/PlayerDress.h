// What players wear. The server describes each piece by a look code, a short JSON text that names animations
// and the parts of the figure that show them.
#pragma once

#include <functional>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "Global/View/Wings.h"
#include "core/value.h"
#include "platform/ui/units.h"

/// What a player's own gun has in place of its row's values.
struct PlayerGunInfo {
  double shootSpeed = 0, shootRange = 0;
  double hurtAddition = 0;  // hundredths
  double ammunitionNum = 0;
};

struct DressPart {
  std::string sDressPart, sDressAni;  // part of the figure, animation that it shows
  bool operator==(const DressPart&) const = default;
};

/// All that a figure needs to be drawn.
struct PlayerLook {
  std::string body;                    // armature; its files bear the same name
  std::vector<DressPart> dressedList;  // the gun comes first
  std::optional<int> gunIndex;         // row of the gun table
  std::optional<PlayerGunInfo> gunInfo;
  bool showHandEffect = false;     // the gun makes the hand glow
  std::vector<std::string> wings;  // as GlobalFunc::initWingEffect takes them
  std::string vehicle;             // armature of the mount; empty without one
  std::optional<Color> vehicleColor;
};

/// Figures in windows are drawn larger than those in towns and battles.
enum class LookKind { UI, Battle };

namespace PlayerProcess {
/// Tells whether the scripted battle runs with which a new player starts. He has a gun and a pet for it
/// alone.
bool isFirstBattle();

/// Goes through the pieces of look codes; `type` is one of DressedType. Damaged codes are passed over.
void eachDressEntry(std::span<const Value> codes,
                    const std::function<void(int type, const Table& entry)>& visit);

struct DressedCodes {
  Ref<Table> dressed;           // as a PlayerDressed record takes it; null when there was no code at all
  std::optional<int> gunIndex;  // of the last piece that has one
};
/// Reads the look codes of one player. Damaged ones are passed over.
DressedCodes formatDressed(std::span<const Value> codes);

// `dressed` is a PlayerDressed record or what formatDressed gives; without one the player wears the plain gun
// and clothes.

/// Gives the look of the player himself.
PlayerLook getPlayerDress(LookKind kind);
/// Gives the look of another player; the sex is one of GlobalDefine::RoleSex.
PlayerLook getPlayerDress(LookKind kind, const Table* dressed, int sex);
/// Gives the row of the player's own gun. Only tests call this so far.
std::optional<int> getPlayerGunIndex();

/// Gives the player's look with other pieces laid over what he wears: a suit to try on, a gun to change to.
PlayerLook getPlayerDressWithChgDress(LookKind kind, std::span<const Value> codes);
/// Gives the armature with which a battle shows a gun whose look code names that animation.
std::string getGunAni(int gunIndex, std::string_view dressedAni);
/// Gives the player's look in the first battle of all.
PlayerLook getFirstBattleDress();
/// Gives the look of another player, dressed up to be noticed by a beginner.
PlayerLook getSpecialDress(LookKind kind, const Table* dressed, int sex);

struct GunOfCode {
  int gunIndex;
  std::optional<PlayerGunInfo> gunInfo;
};
/// Reads the gun of a look code; none when there is none in it.
std::optional<GunOfCode> getGunInfo(std::string_view code);

/// Loads the figure of the player himself for the whole run.
void preLoadBattleLook();
}  // namespace PlayerProcess
