// Messages put the parts of several things into one list; a count for each thing says how many are its own.
#pragma once

#include "core/value.h"

/// Deals out such a list. One that is too short leaves the last things with fewer parts.
class Groups {
 public:
  explicit Groups(Ref<Table> parts) : parts_(std::move(parts)) {}

  /// Gives the parts of the next thing, so many as its count says. With a member they are numbered in it.
  Ref<Table> next(const Value& count, std::string_view member = {}, int first = 1) {
    auto group = table();
    while (group->length() < count.numberOr(0) && last_ < parts_->length()) {
      const Value& part = parts_->get(++last_);
      if (!member.empty()) part.table().set(member, first + group->length());
      group->append(part);
    }
    return group;
  }

 private:
  Ref<Table> parts_;
  int last_ = 0;
};
