// Skeletal animations: named figures with numbered animations, bones, key frames and ends.
#pragma once

#include <optional>

#include "platform/ui/action.h"
#include "platform/ui/widgets.h"

struct ArmatureAnimation;
struct ArmatureData;
struct ArmatureKeyFrame;

/// Where a bone is, in armature space: the lower left corner of the figure's box is 0, 0, unscaled.
struct BoneRect {
  Point low, high, middle;
};

class HXArmature : public HXUIPicture {
  SCP_CLASS(HXArmature, HXUIPicture)
 public:
  static HXArmature* scpTo(HXUIElement* element) { return dynamic_cast<HXArmature*>(element); }
  static Ref<HXArmature> create() { return make<HXArmature>(); }
  /// Null when no such armature is known.
  static Ref<HXArmature> create(std::string_view name);
  /// Models of one kind share a texture pack, so the list's name may differ from the armature's.
  static Ref<HXArmature> createByPlistPng(std::string_view name, std::string_view plist,
                                          std::string_view png);

  /// The slots of a figure that gets another name are bare.
  void setArmatureName(std::string_view name);
  const std::string& getArmatureName() const { return name_.text(); }
  /// Null while the name is unknown.
  const ArmatureData* getData() const { return data_; }
  /// The bone "DefaultBasePoint" becomes the anchor.
  void useBasePoint();

  /// Restarts also when the same animation plays; an unknown index changes nothing and gives false. Its time
  /// counts from the next frame on. With a part name only that part plays: it is seen, but reports nothing.
  bool play(int index, double speed = 1, std::string_view part = {});
  /// Shows another animation, or another speed, from where the running pass is. What that has reported isn't
  /// reported again.
  bool goOnWith(int index, double speed = 1);
  struct Part {
    std::string name;
    int index;
    double speed, progress;
  };
  /// The parts that play by themselves.
  const std::vector<Part>& getParts() const { return parts_; }
  /// -1 before the first play.
  int getPlayingIndex() const { return index_; }
  int getAnimationCount() const;
  /// Seconds that the running pass still takes; 0 when nothing plays.
  double getTimeLeft() const;
  /// How far the running pass is, from 0 to 1.
  double getProgress() const;
  /// Sets what is called with the armature at the end of every pass, also of each loop. There is one slot,
  /// which play() keeps.
  void setAnimationFinishScpCallback(Callback callback) { onEnd_ = std::move(callback); }
  /// Sets what is called with (bone name, event name or nil) at each key frame passed. There is one slot.
  void setKeyFrameScpCallback(Callback callback) { onKeyFrame_ = std::move(callback); }
  /// Advances now, so that bones answer for the new pose; what it passes is reported in the frame's own step.
  void updateEx(double seconds);
  void stop() { stopped_ = true; }
  void pause() { stopped_ = true; }
  /// Goes on from where it stopped.
  void resume();

  /// Gives where a bone is in the pose shown now; an armature may lack it.
  std::optional<BoneRect> GetBoneRect(std::string_view bone) const;
  /// A hidden bone keeps its place.
  void setBoneVisible(std::string_view bone, bool visible);
  bool getBoneVisible(std::string_view bone) const;
  bool isBoneExist(std::string_view bone) const;
  /// Draws all bones that mark a place.
  void showBoxBones(bool show) { boxBones_ = show; }
  bool getShowBoxBones() const { return boxBones_; }
  /// Dresses a slot, whose only display 0 the second call shows.
  void setDisplayData(int display, std::string_view slot, std::string_view animation);
  void setDisplayIndex(std::string_view slot, int index);
  struct Display {
    std::string slot, animation;
    bool shown;
  };
  const std::vector<Display>& getDisplays() const { return displays_; }
  /// What a slot shows; null when it is bare.
  const std::string* getDisplayData(std::string_view slot) const;

  /// A white flash on hits: "" while there is none.
  void setShader(std::string_view vertex, std::string_view fragment);
  void resetShader() { shader_ = SharedText(); }
  const std::string& getShader() const { return shader_.text(); }
  bool hasSeparateAlpha() const { return false; }

  void animate(double dt) override;

 protected:
  void exited() override { passed_.clear(); }

 private:
  const ArmatureAnimation* playing() const;
  void advance(double seconds);
  void advanceParts(double seconds);
  void report();

  const ArmatureData* data_ = nullptr;
  int index_ = -1;
  double time_ = 0, speed_ = 1;
  uint64_t startedIn_ = 0;  // the frame that started the animation
  bool stopped_ = false, ended_ = false, boxBones_ = false, atBasePoint_ = false;
  Pool::Vector<const ArmatureKeyFrame*> passed_;  // not reported yet; null for the end of a pass
  std::vector<Part> parts_;
  Callback onEnd_, onKeyFrame_;
  SharedText name_, shader_;
  std::vector<Display> displays_;
  std::vector<std::string> hiddenBones_;
};

/// Plays an animation of an armature; lasts its duration when set, else one pass.
class HXUIArmatureAnimationById : public HXUIAction {
  UI_ACTION(HXUIArmatureAnimationById)
 public:
  void setAnimationId(int index) { index_ = index; }
  void setAnimationScale(double speed) { speed_ = speed; }
  void setDuration(double seconds) { duration_ = seconds; }

 protected:
  void start(HXUIElement& target) override;
  double step(HXUIElement& target, double dt) override;

 private:
  int index_ = 0;
  double speed_ = 1, duration_ = 0, left_ = 0;
  bool justStarted_ = false;
};
