// What a window of growth shows of the chosen thing: how it is, how it would be, the cost and the buttons.
#pragma once

#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "core/value.h"

/// A thing at one stage of its growth.
struct Card {
  Value item = nil;              // name, icon and quality, as items have them
  std::string stage = {};        // its level or stars
  Value attributes = nil;        // as an AttributeBase record has them
  std::string description = {};  // in place of attributes
};

struct Cost {
  Cost(int gold = 0, Ref<Table> materials = table(), int level = 0);
  Cost(const Cost&) = default;
  Cost& operator=(const Cost&) = default;
  ~Cost();  // not inline: GCC 12 would take the materials of a half-made offer for uninitialized

  int gold;
  /// Items with the m_nItemCount that is owned and the m_nItemCountHope that is needed.
  Ref<Table> materials;
  /// The level that the player must have.
  int level;
};

struct Offer {
  struct Button {
    std::string_view label;  // key of its text
    std::function<void()> press;
    /// Whether the button also works when the cost can't be paid.
    bool isFree = false;
  };
  struct Progress {
    std::string_view label;  // key of its text
    int reached, goal;
  };

  Card now = {};
  std::optional<Card> next = {};
  Cost cost = {};
  /// Items that the player gets, shown in place of a cost.
  Ref<Table> gains = table();
  std::optional<Progress> progress = {};
  /// Why the thing can't be raised at any cost; empty when it can.
  std::string obstacle = {};
  /// Three at most, the main one first.
  std::vector<Button> buttons = {};
};

/// Makes an item of something that isn't one but is shown like it.
Ref<Table> shownAs(const Value& name, const Value& icon, const Value& quality);
/// Makes such a thing, or an item, a material of a cost.
Ref<Table> asMaterial(const Value& item, const Value& owned, const Value& needed);
/// Reads the cost that a reply of the smithy or of a pet's quality names.
Cost costIn(const Table& reply);
/// Reads the attributes in a reply's fields: with the prefix "Next" those of "nNextAttack" and so on.
Ref<Table> attributesIn(const Table& reply, const std::string& prefix = {});
/// Writes the stage of a thing: "Lv.3", and "Lv.3 2星" with stars.
std::string stageText(const Value& level, const Value& stars = nil);
