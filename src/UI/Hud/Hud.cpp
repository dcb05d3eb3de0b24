/*
 * Holds helpers for the battle's and town's edge controls: opening features by name, the geometry
 * of a knob, hints that pause the battle, and reading the player's tasks. The tasks come from the
 * "PlayerTask" record, which is looked up anew at each call, so nothing is cached here. Acting on
 * a task goes through Hud::openFeature, as opening a window does, and so ends in the same tip if
 * the named function isn't there.
 */
#include "UI/Hud/Hud.h"

#include <algorithm>

#include "Battle/Scene/GameController.h"
#include "Battle/Scene/Soldier.h"
#include "Battle/Scene/SpriteManage.h"
#include "ClientData/Record.h"
#include "Global/GlobalData.h"
#include "Global/LangMgr.h"
#include "Global/Modules.h"
#include "UI/Common/WndShowAutoTip.h"
#include "core/registry.h"
#include "platform/director.h"

// The name is looked up before the call, so an unknown opener gives the player a tip instead of
// being passed on.
void Hud::openFeature(std::string_view opener, const Value& argument) {
  if (NamedFunctions::find(opener))
    Modules::tell(opener, argument);
  else
    WndShowAutoTip::openWnd(LangMgr::get("POPUPBOX_NOTOPEN"));
}

// Works in the base's own coordinates. With a reach of 60 and a finger 100 from the middle, the
// knob is put at 0.6 of the way, 60 out. A finger 8 away still moves the knob but gives no
// direction; from 12 on it gives one.
std::optional<double> Hud::pullKnob(const HXUIElement& base, HXUIElement& knob, double reach, Point finger) {
  constexpr double deadZone = 12;
  Size size = base.getContentSize();
  Point middle{size.w / 2, size.h / 2}, way = base.convertToNodeSpaceAuto(finger) - middle;
  double distance = std::hypot(way.x, way.y);
  // A finger exactly in the middle has distance 0 and takes the factor 1, so nothing is divided by
  // zero.
  knob.setPosition(middle + way * (distance > reach ? reach / distance : 1));
  return distance < deadZone ? std::nullopt : std::optional(angleOf(way));
}

// ---- hints

SCP_METHODS(CellControlHint)

Ref<CellControlHint> CellControlHint::point(const View& view, const HXUIElement& control,
                                            std::string_view text) {
  auto [element, hint] = createElement();
  hint->setText("txtHint", text);
  HXUIElement& around = view.root();
  double half = element->getContentSize().w / 2, width = around.getContentSize().w,
         spare = Director::margin().w;
  Size size = control.getContentSize();
  // The middle of the control's upper edge, carried over into the coordinates of the view that
  // will hold the hint.
  Point above = around.convertToNodeSpaceAuto(control.convertToWorldSpace({size.w / 2, size.h}));
  // Keeps the hint on the screen, margins included. For a hint 200 wide in a view of 800 with
  // margins of 40, x stays between 60 and 740. The hint must not be wider than view and margins
  // together, or the bounds would cross.
  element->setPosition(std::clamp(above.x, half - spare, width + spare - half), above.y);
  around.addChild(element, 100);
  if (GameController* battle = SpriteManage::getCurGameCtrl()) battle->m_bPause = true;
  return hint;
}

// The battle isn't resumed here but in onClosed. Without a root there is nothing to remove.
void CellControlHint::followed() {
  if (m_root) m_root->removeFromParentAndCleanup();
}

void CellControlHint::onClosed() {
  if (GameController* battle = SpriteManage::getCurGameCtrl()) battle->m_bPause = false;
}

// ---- tasks

namespace {
using namespace GlobalDefine;

// The argument names the field that holds a task's id, not the id itself. The result is null if
// the player has no task record or no list.
Record* taskById(std::string_view idMember) {
  const Record* tasks = findPlayerRecord("PlayerTask");
  const Table* all = tasks ? tasks->get("PlayerTaskInfoList").tableOrNull() : nullptr;
  return all ? Record::from(all->get(tasks->get(idMember))) : nullptr;
}
}  // namespace

// The order is that of the table, and without tasks the result is empty.
std::vector<Ref<Record>> HeldTasks::all() {
  std::vector<Ref<Record>> held;
  const Record* tasks = findPlayerRecord("PlayerTask");
  if (const Table* list = tasks ? tasks->get("PlayerTaskInfoList").tableOrNull() : nullptr)
    for (const auto& [id, task] : *list) held.push_back(Record::from(task));
  return held;
}

Record* HeldTasks::main() { return taskById("PlayerCurTaskId"); }
Record* HeldTasks::goal() { return taskById("PlayerCurGuildTaskId"); }

bool HeldTasks::isFinished(const Record& task) { return task.get("TaskStatus") == TaskStatus::FINISHED; }

// The first unfinished target decides: after a finished "Wolves 5/5", the open "Bears 2/5" is
// given. If all are finished, the text of the last one remains. A task without a table of targets
// gives its description.
std::string HeldTasks::nextTarget(const Record& task) {
  const Table* targets = task.get("TaskTarget").tableOrNull();
  if (!targets) return task.get("TaskDesc").textOr("");
  std::string text;
  for (const Value& entry : targets->items()) {
    const Record* target = Record::from(entry);
    if (!target) continue;
    text = target->get("TargetText").textOr("") + " " + target->get("TargetValue").textOr("");
    if (!target->get("IsFinish").truthy()) break;
  }
  return text;
}

void HeldTasks::follow(Record& task) { Hud::openFeature("TaskProcess:doTask", &task); }

void HeldTasks::handInOrFollow(Record& task) {
  if (isFinished(task))
    Hud::openFeature("TaskProcess:commitTask", &task);
  else
    follow(task);
}
