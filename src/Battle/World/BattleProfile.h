// Records what the frames of a battle cost, and writes it as a table. The game uses it only under
// DEBUG_OPEN_ANALYSE.
#pragma once

#include <array>
#include <chrono>
#include <string>
#include <vector>

#include "Global/Debug/Switches.h"

class BattleProfile {
 public:
  /// Columns of the file. The numbered ones after weaponUpt1 and bultGrpFire1 are free for finer steps.
  enum Field {
    totalUpt,
    spriteUpt,
    bulletUpt,
    roleUpt,
    bulDetectRole,
    bulCreate,
    spriteCreate,
    weaponUpt1,
    bultGrpFire1 = weaponUpt1 + 7,
    timeStamp = bultGrpFire1 + 15
  };

  void startRecord();
  /// Adds to the frame's cost in that column.
  void addRecord(Field field, double seconds);
  /// Closes the frame's sample, at that time of the battle.
  void calculateRecord(double clock);
  /// Ends the recording and writes it into the writable directory. Gives the file's name; empty when no
  /// recording ran or the file can't be written.
  std::string stopRecord();

 private:
  using Sample = std::array<double, timeStamp + 1>;

  bool running_ = false;
  Sample frame_{};
  std::vector<Sample> samples_;
  int fileNumber_ = 1;
};

extern BattleProfile battleProfile;

/// Adds the time from its making to its end to a column. With the switch off it is no code at all.
class Profiled {
  using Time = std::chrono::steady_clock;

 public:
  explicit Profiled(BattleProfile::Field field) : field_(field) {
    if constexpr (GOLBLE_SWITCH::DEBUG_OPEN_ANALYSE) start_ = Time::now();
  }
  ~Profiled() {
    if constexpr (GOLBLE_SWITCH::DEBUG_OPEN_ANALYSE)
      battleProfile.addRecord(field_, std::chrono::duration<double>(Time::now() - start_).count());
  }

 private:
  BattleProfile::Field field_;
  Time::time_point start_;
};
