// Small things that the controls at the edge of the screen share.
#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "UI/Window.h"

namespace Hud {
/// Opens a window by the name of its opener, "WndSkillPanel:onOpenWnd". A feature that the game lacks says
/// so.
void openFeature(std::string_view opener, const Value& argument = nil);

/// A finger pulls a knob away from the middle of its base, so far at most. Gives the direction; none while
/// the finger is too near the middle to mean one.
std::optional<double> pullKnob(const HXUIElement& base, HXUIElement& knob, double reach, Point finger);
}  // namespace Hud

/// A hint at a control of the battle, which stands still until the player has followed it.
class CellControlHint : public View {
  UI_VIEW(CellControlHint, View)

 public:
  /// Over the control, an element of that view.
  static Ref<CellControlHint> point(const View& view, const HXUIElement& control, std::string_view text);
  /// The player has done it: the battle goes on.
  void followed();

 private:
  void onClosed() override;
};

/// The tasks that the player holds. They are kept by the task service, which is asked by name for all that is
/// done with them.
namespace HeldTasks {
std::vector<Ref<Record>> all();
/// The current task of the main line, the one that leads to a target item; null when there is none.
Record* main();
Record* goal();
bool isFinished(const Record& task);
/// What is to be done next, with its progress.
std::string nextTarget(const Record& task);
/// Leads the player to what the task needs next.
void follow(Record& task);
/// Hands in a finished task, else follows it.
void handInOrFollow(Record& task);
}  // namespace HeldTasks
