#include "Global/Scene/PopupQueue.h"

#include <algorithm>
#include <vector>

#include "Global/Util/Modules.h"
#include "core/error.h"
#include "core/registry.h"

namespace {

/// Whether an entry keeps its place before a new one that wants the same or a lower position.
bool staysAhead(const PopupEntry& entry, const PopupEntry& fresh) {
  if (!entry.nIndex) return false;
  return entry.nIndex < fresh.nIndex || (entry.nIndex == fresh.nIndex && entry.nOrder >= fresh.nOrder);
}

bool isFinished(const Callback& condition) {
  bool waits = false;
  guarded([&] { waits = condition() == false; });
  return !waits;
}

}  // namespace

/// Finds the new entry's position and moves those that come behind it one position back.
int PopupQueue::placeFor(const PopupEntry& entry) {
  if (!entry.nIndex) return entries_.empty() ? 1 : std::max(entries_.rbegin()->first, 0) + 1;
  int wanted = *entry.nIndex;
  if (!entries_.contains(wanted)) return wanted;

  std::vector<int> taken;
  for (auto at = entries_.find(wanted); at != entries_.end(); ++at) taken.push_back(at->first);
  for (; !taken.empty(); taken.pop_back()) {
    int position = taken.back();
    if (staysAhead(*entries_[position], entry)) return position + 1;
    auto moved = entries_.extract(position);
    moved.key() = position + 1;
    entries_.insert(std::move(moved));
    if (followsMoves_ && current_ == position) current_ = position + 1;
  }
  return wanted;
}

PopupEntry popupOf(std::string_view opener, const Value& data) {
  const std::string name(opener);
  check(bool(NamedFunctions::find(name)), "nobody offers " + name);
  return {.sName = name,
          .work = callback([name](const Value& in) { Modules::tell(name, in); }),
          .DataIn = data,
          .fChkFinish = waitForWindow(name.substr(0, name.find_first_of(".:"))).fChkFinish};
}

PopupEntry waitForWindow(std::string_view window) {
  return {.sName = std::string(window),
          .bStatus = true,
          .fChkFinish = callback(
              [isExist = std::string(window) + ":isExist"] { return !Modules::call(isExist).truthy(); })};
}

void PopupQueue::insert(PopupEntry entry) {
  int place = placeFor(entry);
  entries_[place] = std::make_shared<PopupEntry>(std::move(entry));
}

void PopupQueue::reset() {
  entries_.clear();
  current_.reset();
  running_ = false;
}

bool PopupQueue::has(std::string_view name) const {
  return std::any_of(entries_.begin(), entries_.end(),
                     [&](const auto& at) { return at.second->sName == name; });
}

void PopupQueue::step() {
  // What is called here may put in entries, which moves others, and stop or empty the queue.
  while (running_) {
    auto at = entries_.find(current_.value_or(1));
    if (at == entries_.end() || !at->second->bStatus) {
      if (entries_.empty()) return reset();
      at = entries_.begin();
    }
    current_ = at->first;
    const std::shared_ptr<PopupEntry> entry = at->second;
    if (!std::exchange(entry->bStatus, true))
      guarded([&] { entry->work(entry->DataIn); });
    else if (isFinished(entry->fChkFinish))
      remove(entry);
    else
      return;
  }
}

/// The next step looks at the position behind it first.
void PopupQueue::remove(const std::shared_ptr<PopupEntry>& entry) {
  const auto at = std::ranges::find(entries_, entry, [](const auto& each) { return each.second; });
  if (at == entries_.end()) return;
  current_ = at->first + 1;
  entries_.erase(at);
}
