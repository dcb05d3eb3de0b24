// Message boxes, short notices and the loading tip, for code of every layer. The windows that show them stand
// in src/UI/Common.
#pragma once

#include <functional>
#include <optional>
#include <string>

#include "core/callback.h"

namespace Tips {
/// Shows a text with one button. With a callback only that button closes the box.
void tell(std::string_view text, const Callback& confirmed = {});
/// Shows a text with one button above all other boxes. With a callback only that button closes the box.
void tellOnTop(std::string_view text, const Callback& confirmed = {});
/// Asks a question. A tap beside the box declines.
void ask(std::string_view text, const Callback& agreed = {}, const Callback& declined = {});

struct Button {
  std::string label;    // markup: a text or an image
  std::string picture;  // behind it; empty: the usual one
  Callback pressed;     // gets the data
  Value data = nil;
};
/// Offers two buttons of the caller's own. Closed in another way the box calls nothing.
void choose(std::string_view text, const Button& left, const Button& right);

enum Kind {
  Yes,                 // informs, or is agreed to
  YesOrNo,             // asks
  YesHight,            // lies above all other boxes
  YesHightNoCloseOut,  // lies above all other boxes, and only its button closes it
  YesToLogin           // lies above those, too, and in every scene until its button is pressed
};
/// Opens a box of any kind. `answered` gets GlobalDefine::MsgBoxRet and the data; with data true only the
/// buttons close the box.
void openBox(Kind kind, std::string_view text, const Callback& answered = {}, const Value& data = nil);
bool isBoxShown();

/// Shows a short notice that goes by itself.
void notice(std::string_view text);

/// Covers the screen with the loading tip, at most for so long; none: as long as a reply may take.
void showLoading(std::optional<double> seconds = {});
void setLoadingRemark(std::string_view text);
void hideLoading();

/// What draws them. The windows put themselves here at the program's start; a test may listen in their place.
struct Screen {
  std::function<void(Kind, std::string_view text, const Callback& answered, const Value& data)> openBox;
  std::function<void(std::string_view text, const Button& left, const Button& right)> choose;
  std::function<bool()> isBoxShown;
  std::function<void(std::string_view text)> notice, setLoadingRemark;
  std::function<void(std::optional<double> seconds)> showLoading;
  std::function<void()> hideLoading;
};
Screen& screen();
}  // namespace Tips
