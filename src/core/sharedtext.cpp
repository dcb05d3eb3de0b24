#include "core/sharedtext.h"

#include <unordered_map>

const std::string SharedText::none;

SharedText::SharedText(std::string_view text) {
  constexpr size_t mostKnown = 10'000;
  static std::unordered_map<std::string_view, Ref<Text>> known;
  if (text.empty()) return;
  if (auto found = known.find(text); found != known.end()) {
    shared_ = found->second;
    return;
  }
  shared_ = make<Text>(text);
  if (known.size() >= mostKnown) known.clear();  // the texts of players name files too
  known.emplace(shared_->text, shared_);
}
