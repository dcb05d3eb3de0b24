#include "Global/View/Tips.h"

#include "Global/State/GlobalDefine.h"
#include "core/error.h"

namespace {
/// Turns a box's answer into a call of one of the two; none when nobody waits for it.
Callback byAnswer(const Callback& agreed, const Callback& declined = {}) {
  if (!agreed && !declined) return {};
  return callback(
      [=](int answer) { (answer == GlobalDefine::MsgBoxRet::RET_CONFIRM ? agreed : declined)(); });
}
}  // namespace

Tips::Screen& Tips::screen() {
  static Screen windows;
  return windows;
}

void Tips::tell(std::string_view text, const Callback& confirmed) { openBox(Yes, text, byAnswer(confirmed)); }

void Tips::tellOnTop(std::string_view text, const Callback& confirmed) {
  openBox(YesHight, text, byAnswer(confirmed));
}

void Tips::ask(std::string_view text, const Callback& agreed, const Callback& declined) {
  openBox(YesOrNo, text, byAnswer(agreed, declined));
}

// A box that can't be shown is reported, and stops nobody who only wanted to say something.

void Tips::openBox(Kind kind, std::string_view text, const Callback& answered, const Value& data) {
  guarded([&] { screen().openBox(kind, text, answered, data); });
}

void Tips::choose(std::string_view text, const Button& left, const Button& right) {
  guarded([&] { screen().choose(text, left, right); });
}

void Tips::notice(std::string_view text) {
  guarded([&] { screen().notice(text); });
}

void Tips::showLoading(std::optional<double> seconds) {
  guarded([&] { screen().showLoading(seconds); });
}

void Tips::setLoadingRemark(std::string_view text) {
  guarded([&] { screen().setLoadingRemark(text); });
}

void Tips::hideLoading() {
  guarded([&] { screen().hideLoading(); });
}

bool Tips::isBoxShown() { return screen().isBoxShown(); }
