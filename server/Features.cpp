#include "server/Features.h"

namespace {
std::vector<Hooks>& features() {
  static std::vector<Hooks> all;
  return all;
}
}  // namespace

Feature::Feature(Hooks hooks) {
  for (const Single& single : hooks.singles)
    check(!Features::single(single.type), "two features give shop item " + std::to_string(single.type));
  features().push_back(std::move(hooks));
}

const std::vector<Hooks>& Features::all() { return features(); }

const Single* Features::single(int type) {
  for (const Hooks& hooks : all())
    for (const Single& single : hooks.singles)
      if (single.type == type) return &single;
  return nullptr;
}
