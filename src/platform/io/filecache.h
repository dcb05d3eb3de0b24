// Keeps what was read from files, by the names asked for.
#pragma once

#include <map>
#include <string>
#include <string_view>

#include "platform/device/clock.h"

/// T is something that may be none, such as an optional or a pointer.
template <class T>
class FileCache {
 public:
  /// Gives what the name leads to, which `read` finds out at first. A name that leads to none is tried again
  /// after a second, since its file may be downloaded meanwhile. The answer holds until the next call.
  template <class Read>
  const T& get(std::string_view name, Read read) {
    constexpr int64_t untilNextTry = 1'000'000;
    const int64_t now = Clock::ticks();
    auto found = entries_.find(name);
    if (found != entries_.end() && (found->second.content || now < found->second.nextTry)) {
      found->second.asked = now;
      return found->second.content;
    }
    if (entries_.size() >= mostEntries) entries_.clear();  // the texts of players name files too
    T content = read(name);
    return entries_.insert_or_assign(std::string(name), Entry{std::move(content), now + untilNextTry, now})
        .first->second.content;
  }

  /// Drops what nobody has asked for in the last seconds.
  void dropUnused(int seconds) {
    const int64_t since = Clock::ticks() - int64_t{seconds} * 1'000'000;
    std::erase_if(entries_, [since](const auto& entry) { return entry.second.asked < since; });
  }

  /// Calls the work with the name and content of each entry that has one.
  template <class Work>
  void visit(Work work) const {
    for (const auto& [name, entry] : entries_)
      if (entry.content) work(name, entry.content);
  }

 private:
  struct Entry {
    T content;
    int64_t nextTry, asked;
  };
  static constexpr size_t mostEntries = 5000;
  std::map<std::string, Entry, std::less<>> entries_;
};
