// Messages put the parts of several things into one list; a count for each thing says how many are its own.
#pragma once

#include "core/value.h"

/// Walks through such a list. One that is too short leaves the last things with fewer parts.
class Groups {
 public:
  explicit Groups(const Value& parts) : length_(parts.table().length()) {}

  /// make(index, place) for each part of the next thing: the index in the message, and its place among the
  /// thing's own, both counted from 1.
  template <class Make>
  Ref<Table> next(const Value& count, Make make) {
    auto group = table();
    for (int place = 1; place <= count.integer() && last_ < length_; ++place)
      group->append(make(++last_, place));
    return group;
  }

 private:
  int length_, last_ = 0;
};
