/*
 * Collects timings between startRecord and stopRecord and writes them out as a table. addRecord
 * sums up the current frame, calculateRecord closes it as one sample, and stopRecord turns the
 * samples into rows.
 */
#include "Battle/World/BattleProfile.h"

#include <cmath>
#include <utility>

#include "Global/Text/Text.h"
#include "platform/io/files.h"

BattleProfile battleProfile;

namespace {
std::string titles() {
  // The titles must keep the order of Field, because each row is written by position.
  std::string line = "totalUpt\tspriteUpt\tbulletUpt\troleUpt\tbulDetectRole\tbulCreate\tspriteCreate\t";
  for (auto [name, count] : {std::pair("weaponUpt", 7), {"bultGrpFire", 12}, {"bultGrpFire10_", 3}})
    for (int number = 1; number <= count; ++number) line.append(name).append(std::to_string(number)) += '\t';
  return line + "timeStamp\t\n";
}
}  // namespace

void BattleProfile::startRecord() {
  running_ = true;
  frame_ = {};
}

void BattleProfile::addRecord(Field field, double seconds) {
  // Seconds become milliseconds, and repeated calls add up: 0.002 and 0.003 give 5.
  if (running_) frame_[field] += seconds * 1000;
}

void BattleProfile::calculateRecord(double clock) {
  if (!running_) return;
  frame_[timeStamp] = clock;
  samples_.push_back(std::exchange(frame_, {}));
}

std::string BattleProfile::stopRecord() {
  if (!std::exchange(running_, false)) return {};
  const double clock = samples_.empty() ? 0 : samples_.back()[timeStamp];
  std::string text = titles();
  for (const Sample& sample : std::exchange(samples_, {})) {
    for (double value : sample) text.append(Util::dealNumFormat(value, 0, 3)) += '\t';
    text += '\n';
  }
  // The last clock is cut to four places: 12.34567 gives 12.3456 in the name.
  const std::string name = "record_" + std::to_string(fileNumber_++) + "_" +
                           Value(std::floor(clock * 10000) / 10000).toText() + ".txt";
  return HXFileUtil::writeStringToFile(name, text, false) ? name : "";
}
