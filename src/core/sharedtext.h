// A text that many hold, such as the name of a picture. All who hold it share one copy, so it is as small as
// a pointer, and setting it to a text that was seen before takes no memory.
#pragma once

#include <string>
#include <string_view>

#include "core/ref.h"

class SharedText {
 public:
  SharedText() = default;
  explicit SharedText(std::string_view text);
  SharedText& operator=(std::string_view text) { return *this = SharedText(text); }

  bool empty() const { return !shared_; }
  const std::string& text() const { return shared_ ? shared_->text : none; }
  operator std::string_view() const { return text(); }
  bool operator==(std::string_view other) const { return text() == other; }

 private:
  struct Text : Shared {
    explicit Text(std::string_view given) : text(given) {}
    const std::string text;
  };
  static const std::string none;
  Ref<Text> shared_;
};
