/*
 * Plays the numbered animations of a figure and reports the key frames and ends that they pass.
 * advance() moves time_ and queues what it passes in passed_; report(), called from animate(),
 * hands the queue to the callbacks. This split lets updateEx() change the pose at once while the
 * callbacks wait for the frame's own step. Parts keep their own progress beside the main animation
 * and never enter the queue. The action at the end wraps play(), so that sequences can wait for an
 * animation.
 */
#include "platform/ui/armature.h"

#include <algorithm>
#include <cmath>

#include "core/error.h"
#include "platform/ui/armaturedata.h"

SCP_METHODS(HXArmature)

namespace {
constexpr std::string_view basePointBone = "DefaultBasePoint";
constexpr double tolerance = 1e-9;  // frame times are sums of fractions

/// Speeds come from fire intervals and buffs of the server: a wrong one may not stop the program.
double soundSpeed(double speed) {
  constexpr double fastest = 100;
  // NaN needs its own test because every comparison with it is false, and clamp() works by
  // comparing. A speed of -2 becomes 0, and 250 becomes 100.
  return std::isnan(speed) ? 1 : std::clamp(speed, 0.0, fastest);
}
}  // namespace

Ref<HXArmature> HXArmature::create(std::string_view name) {
  if (!findArmatureData(name)) return nullptr;
  auto armature = create();
  armature->setArmatureName(name);
  return armature;
}

Ref<HXArmature> HXArmature::createByPlistPng(std::string_view name, std::string_view, std::string_view) {
  return create(name);
}

void HXArmature::setArmatureName(std::string_view name) {
  if (name_ == name) return;
  name_ = name;
  data_ = findArmatureData(name);
  displays_.clear();
  // The parts hold indexes into the old figure's animations and the queue points to its key
  // frames, so neither may outlive the change of data_.
  parts_.clear();
  passed_.clear();
  setOriginSize(data_ ? data_->size : Size());
  // If the new figure has an animation with this number, it goes on from the same time_.
  if (!playing()) index_ = -1;
  if (atBasePoint_) useBasePoint();
}

void HXArmature::useBasePoint() {
  // Remembered, so that setArmatureName() sets the anchor again for the next figure.
  atBasePoint_ = true;
  // The anchor is a share of the figure's size: a bone whose middle is at 50 in a figure 200 wide
  // gives 0.25.
  if (auto base = GetBoneRect(basePointBone))
    anchor_ = {base->middle.x / data_->size.w, base->middle.y / data_->size.h};
}

// ---- animations

const ArmatureAnimation* HXArmature::playing() const { return data_ ? data_->animation(index_) : nullptr; }

int HXArmature::getAnimationCount() const { return data_ ? static_cast<int>(data_->animations.size()) : 0; }

bool HXArmature::play(int index, double speed, std::string_view part) {
  if (!data_ || !data_->animation(index)) return false;
  if (!part.empty()) {
    // Each part name has at most one entry, so playing a part again replaces its animation and
    // starts it from 0.
    std::erase_if(parts_, [&](const Part& other) { return other.name == part; });
    parts_.push_back({std::string(part), index, soundSpeed(speed), 0});
    setAnimated(true);
    return true;
  }
  index_ = index;
  time_ = 0;
  speed_ = soundSpeed(speed);
  stopped_ = ended_ = false;
  startedIn_ = Scheduler::frame();
  passed_.clear();  // an interrupted pass reports nothing
  setAnimated(true);
  return true;
}

bool HXArmature::goOnWith(int index, double speed) {
  const ArmatureAnimation *before = playing(), *next = data_ ? data_->animation(index) : nullptr;
  if (!before || !next) return play(index, speed);
  // Keeps the share of the pass that is done: 0.5 of 2 seconds becomes 0.25 of 1 second. The queue
  // stays, so what was passed before the change is still reported.
  time_ *= next->duration / before->duration;
  index_ = index;
  speed_ = soundSpeed(speed);
  return true;
}

double HXArmature::getTimeLeft() const {
  const ArmatureAnimation* animation = playing();
  // With 1.5 seconds of animation left at speed 2 this gives 0.75. Speed 0 gives 0 instead of
  // dividing by it.
  return animation && !ended_ && speed_ > 0 ? (animation->duration - time_) / speed_ : 0;
}

double HXArmature::getProgress() const {
  const ArmatureAnimation* animation = playing();
  return animation ? time_ / animation->duration : 0;
}

void HXArmature::resume() {
  stopped_ = false;
  if (playing() || !parts_.empty()) setAnimated(true);
}

void HXArmature::updateEx(double seconds) {
  advance(seconds);
  // Only animate() empties the queue, so it has to run even if the animation has just ended.
  if (!passed_.empty()) setAnimated(true);
}

/// Moves through the animation and notes the key frames and ends that it passes.
void HXArmature::advance(double seconds) {
  const ArmatureAnimation* animation = playing();
  if (!animation || stopped_ || ended_ || seconds <= 0 || speed_ <= 0) return;
  // The target may lie beyond the end. With a duration of 1, time_ 0.9 and a step of 0.3 it is
  // 1.2: the first round notes the key frames after 0.9 and the end, and a looped animation then
  // goes from 0 to 0.2.
  double target = time_ + seconds * speed_;
  while (true) {
    bool end = target + tolerance >= animation->duration;
    // A key frame at time_ itself was noted by the step that got there, so it is left out. Only a
    // pass at time_ 0 takes in a key frame at 0.
    for (const ArmatureKeyFrame& key : animation->keyFrames)
      if ((time_ == 0 || key.time > time_ + tolerance) && key.time <= target + tolerance)
        passed_.push_back(&key);
    time_ = end ? animation->duration : target;
    if (!end) return;
    passed_.push_back(nullptr);
    ended_ = !animation->loops;
    if (ended_) return;
    target = std::max(0.0, target - animation->duration);
    time_ = 0;
    // With a target of exactly 0, another round would note a key frame at 0 now and once more in
    // the next call, which also begins at 0.
    if (target <= tolerance) return;
  }
}

void HXArmature::advanceParts(double seconds) {
  for (Part& part : parts_) {
    // The index is valid because play() checked it and setArmatureName() drops the parts together
    // with the old data.
    const ArmatureAnimation& animation = *data_->animation(part.index);
    part.progress += seconds * part.speed / animation.duration;
    // Progress is a share of the pass: 0.9 plus 0.4 wraps to 0.3 in a loop, and otherwise stays at
    // 1.
    part.progress = animation.loops ? std::fmod(part.progress, 1) : std::min(part.progress, 1.0);
  }
}

void HXArmature::animate(double dt) {
  if (stopped_) {
    setAnimated(false);
    return;
  }
  // In the frame of play() the time stands still here; updateEx() can still move it, as it calls
  // advance() directly.
  if (startedIn_ != Scheduler::frame()) advance(dt);
  advanceParts(dt);
  report();
  if (ended_ && passed_.empty() && parts_.empty()) setAnimated(false);
}

/// A callback may play something else, stop or remove the armature, which drops or keeps back the rest.
void HXArmature::report() {
  // Keeps the armature alive until the loop is done, even if a callback drops the last other
  // reference.
  Ref<HXArmature> self = this;
  // n is the queue's length at the start, so callbacks that queue more can't keep this loop going
  // for ever.
  for (size_t n = passed_.size(); n > 0 && !passed_.empty() && !stopped_ && isRunning(); --n) {
    const ArmatureKeyFrame* key = passed_.front();
    // Taken out before the call, because the callback may clear or refill the queue.
    passed_.erase(passed_.begin());
    // A copy, since the function may put another callback into its own slot while it runs.
    Callback callback = key ? onKeyFrame_ : onEnd_;
    guarded([&] {
      if (key)
        callback(key->bone, key->event.empty() ? nil : Value(key->event));
      else
        callback(this);
    });
  }
}

// ---- bones and slots

std::optional<BoneRect> HXArmature::GetBoneRect(std::string_view name) const {
  const ArmatureBone* bone = data_ ? data_->bone(name) : nullptr;
  if (!bone) return std::nullopt;
  Rect box = data_->boneBox(*bone, index_);
  return BoneRect{{box.x, box.y}, {box.x + box.w, box.y + box.h}, {box.x + box.w / 2, box.y + box.h / 2}};
}

bool HXArmature::isBoneExist(std::string_view bone) const { return data_ && data_->bone(bone); }

void HXArmature::setBoneVisible(std::string_view bone, bool visible) {
  // Erasing first keeps each name in the list at most once. The list outlasts a change of figure,
  // so a bone of the same name stays hidden there.
  std::erase(hiddenBones_, bone);
  if (!visible) hiddenBones_.emplace_back(bone);
}

bool HXArmature::getBoneVisible(std::string_view bone) const {
  return isBoneExist(bone) && std::find(hiddenBones_.begin(), hiddenBones_.end(), bone) == hiddenBones_.end();
}

void HXArmature::setDisplayData(int, std::string_view slot, std::string_view animation) {
  // A slot has at most one entry, and the new piece starts hidden even if the old one was shown.
  std::erase_if(displays_, [&](const Display& d) { return d.slot == slot; });
  displays_.push_back({std::string(slot), std::string(animation), false});
}

void HXArmature::setDisplayIndex(std::string_view slot, int index) {
  for (Display& display : displays_)
    if (display.slot == slot) display.shown = index == 0;
}

const std::string* HXArmature::getDisplayData(std::string_view slot) const {
  for (const Display& display : displays_)
    if (display.slot == slot && display.shown) return &display.animation;
  return nullptr;
}

void HXArmature::setShader(std::string_view, std::string_view fragment) { shader_ = fragment; }

// ---- as an action

void HXUIArmatureAnimationById::start(HXUIElement& target) {
  HXArmature* armature = HXArmature::scpTo(&target);
  justStarted_ = armature && armature->play(index_, speed_);
  // Without a duration of its own the action lasts one pass at the given speed: 3 seconds at speed
  // 2 make 1.5. If nothing could be played it is 0, and the action ends in its first step.
  left_ = duration_ > 0 ? duration_ : justStarted_ ? armature->getTimeLeft() : 0;
}

double HXUIArmatureAnimationById::step(HXUIElement& target, double dt) {
  // The action's time runs from this frame on: the armature's too, so that both end in the same frame.
  if (std::exchange(justStarted_, false)) HXArmature::scpTo(&target)->updateEx(dt);
  left_ -= dt;
  // With 0.1 left and a dt of 0.25, left_ becomes -0.15, and 0.15 goes to the next action.
  return left_ <= tolerance ? std::max(0.0, -left_) : -1;
}
