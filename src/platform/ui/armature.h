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
  /// Makes an armature of that name. Gives null when no such one is known.
  static Ref<HXArmature> create(std::string_view name);
  /// Makes an armature of that name; its texture pack, which several share, may have another name.
  static Ref<HXArmature> createByPlistPng(std::string_view name, std::string_view plist,
                                          std::string_view png);

  /// Changes the figure into another one. Its slots are bare then.
  void setArmatureName(std::string_view name);
  const std::string& getArmatureName() const { return name_.text(); }
  /// Gives the figure's description, or null when its name is unknown.
  const ArmatureData* getData() const { return data_; }
  /// Makes the bone "DefaultBasePoint" the anchor.
  void useBasePoint();

  /// Plays an animation from its start, also when it plays already. An unknown index changes nothing and
  /// gives false. Its time counts from the next frame on. With a part name only that part plays: it is seen,
  /// but reports nothing.
  bool play(int index, double speed = 1, std::string_view part = {});
  /// Changes to another animation or speed at the same point of the running pass. The key frames that it has
  /// reported aren't reported again.
  bool goOnWith(int index, double speed = 1);
  struct Part {
    std::string name;
    int index;
    double speed, progress;
  };
  /// Gives the parts that play by themselves.
  const std::vector<Part>& getParts() const { return parts_; }
  /// Gives the index of the animation; -1 before the first play.
  int getPlayingIndex() const { return index_; }
  int getAnimationCount() const;
  /// Gives the seconds that the running pass still takes; 0 when nothing plays.
  double getTimeLeft() const;
  /// Gives how far the running pass is, from 0 to 1.
  double getProgress() const;
  /// Sets what is called with the armature at the end of every pass, also of each loop. There is one slot,
  /// which play() keeps.
  void setAnimationFinishScpCallback(Callback callback) { onEnd_ = std::move(callback); }
  /// Sets what is called with (bone name, event name or nil) at each key frame passed. There is one slot.
  void setKeyFrameScpCallback(Callback callback) { onKeyFrame_ = std::move(callback); }
  /// Advances the animation at once, so that the bones have their new places. The key frames passed are
  /// reported later, in the frame's own step.
  void updateEx(double seconds);
  void stop() { stopped_ = true; }
  void pause() { stopped_ = true; }
  /// Goes on from where it stopped.
  void resume();

  /// Gives where a bone is in the pose shown now; an armature may lack it.
  std::optional<BoneRect> GetBoneRect(std::string_view bone) const;
  /// Shows or hides a bone. A hidden one keeps its place.
  void setBoneVisible(std::string_view bone, bool visible);
  bool getBoneVisible(std::string_view bone) const;
  bool isBoneExist(std::string_view bone) const;
  /// Sets whether the bones that mark a place are drawn.
  void showBoxBones(bool show) { boxBones_ = show; }
  bool getShowBoxBones() const { return boxBones_; }
  /// Gives a slot the piece to be worn there. setDisplayIndex(slot, 0) then shows it, any other index hides
  /// it.
  void setDisplayData(int display, std::string_view slot, std::string_view animation);
  void setDisplayIndex(std::string_view slot, int index);
  struct Display {
    std::string slot, animation;
    bool shown;
  };
  const std::vector<Display>& getDisplays() const { return displays_; }
  /// Gives the piece that a slot shows, or null when it is bare.
  const std::string* getDisplayData(std::string_view slot) const;

  /// Draws the figure with a shader, such as the white flash of a hit; see shaders.h. getShader gives "" when
  /// it has none.
  void setShader(std::string_view vertex, std::string_view fragment);
  void resetShader() { shader_ = SharedText(); }
  const std::string& getShader() const { return shader_.text(); }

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

/// Plays an animation of an armature. The action lasts its duration when set, else one pass.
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
