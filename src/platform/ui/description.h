// Objects built over and over from one piece of XML: its names are looked up and its values read once, and
// faults are reported then.
#pragma once

#include <functional>
#include <span>
#include <tuple>
#include <vector>

#include "core/error.h"
#include "core/ref.h"
#include "platform/io/xml.h"
#include "platform/ui/units.h"

/// The value of an attribute: a text, or numbers with commas between them; true is 1, false 0.
struct Argument {
  std::string text;
  std::vector<double> numbers;
};
std::vector<double> readNumbers(std::string_view text);

/// An attribute of XML that one of the object's setters takes.
template <class Base>
struct Attribute {
  std::string_view name;
  size_t numbers;  // 0: a text
  bool (*fits)(Base&);
  void (*set)(Base&, const Argument&);
};

/// An element of XML that stands for a class.
template <class Base>
struct Kind {
  std::string_view name;
  Ref<Base> (*create)();
};

namespace detail {
template <class P>
constexpr size_t numbersOf() {
  if constexpr (std::is_same_v<P, std::string_view>)
    return 0;
  else if constexpr (std::is_same_v<P, Point> || std::is_same_v<P, Size>)
    return 2;
  else if constexpr (std::is_same_v<P, Color>)
    return 3;
  else
    return 1;
}

template <class P>
P take(const Argument& value, size_t& at) {
  const double* n = value.numbers.data() + at;
  at += numbersOf<P>();
  if constexpr (std::is_same_v<P, std::string_view>)
    return value.text;
  else if constexpr (std::is_same_v<P, Point> || std::is_same_v<P, Size>)
    return {n[0], n[1]};
  else if constexpr (std::is_same_v<P, Color>)
    return {static_cast<int>(n[0]), static_cast<int>(n[1]), static_cast<int>(n[2])};
  else
    return static_cast<P>(n[0]);
}

template <class Base, class W>
bool isA(Base& object) {
  if constexpr (std::is_same_v<Base, W>)
    return true;
  else
    return dynamic_cast<W*>(&object) != nullptr;
}

template <class Base, auto setter, class W, class... P>
constexpr Attribute<Base> attributeOf(std::string_view name) {
  return {name, (size_t{0} + ... + numbersOf<P>()), &isA<Base, W>, [](Base& object, const Argument& value) {
            size_t at = 0;
            std::tuple<P...> values{take<P>(value, at)...};
            std::apply([&](const P&... p) { std::invoke(setter, static_cast<W&>(object), p...); }, values);
          }};
}
template <class Base, auto setter, class W, class R, class... P>
constexpr Attribute<Base> attributeOf(std::string_view name, R (W::*)(P...)) {
  return attributeOf<Base, setter, W, std::remove_cvref_t<P>...>(name);
}
template <class Base, auto setter, class W, class R, class... P>
constexpr Attribute<Base> attributeOf(std::string_view name, R (*)(W&, P...)) {
  return attributeOf<Base, setter, W, std::remove_cvref_t<P>...>(name);
}
}  // namespace detail

/// Declares an attribute by its setter: attribute<HXUIElement, &HXUIImage::setFile>("file"). The setter may
/// also be a function that takes the object first.
template <class Base, auto setter>
constexpr Attribute<Base> attribute(std::string_view name) {
  return detail::attributeOf<Base, setter>(name, setter);
}

template <class Base>
class Description {
 public:
  /// Finds the kind that a node's name stands for. Gives null when it stands for none.
  static const Kind<Base>* kindOf(const XmlNode& node, std::span<const Kind<Base>> kinds) {
    for (const auto& kind : kinds)
      if (kind.name == node.name) return &kind;
    return nullptr;
  }
  /// Reads a node's attributes. They will be set in the order of the vocabulary; unknown and malformed ones
  /// are reported and left out.
  Description(const XmlNode& node, const Kind<Base>& kind, std::span<const Attribute<Base>> vocabulary)
      : create_(kind.create) {
    Ref<Base> sample = create_();
    size_t known = 0;
    for (const auto& attribute : vocabulary) {
      auto given = node.attributes.find(attribute.name);
      if (given == node.attributes.end() || !attribute.fits(*sample)) continue;
      ++known;
      Argument value{given->second, attribute.numbers ? readNumbers(given->second) : std::vector<double>()};
      if (value.numbers.size() == attribute.numbers)
        settings_.push_back({attribute.set, std::move(value)});
      else
        reportError(node.name + ": " + given->first + "=\"" + given->second + "\" is malformed");
    }
    if (known < node.attributes.size()) reportUnknown(node, *sample, vocabulary);
  }

  /// Makes an object without its attributes. set() gives it these.
  Ref<Base> create() const { return create_(); }
  void set(Base& object) const {
    for (const auto& setting : settings_) setting.set(object, setting.value);
  }

 private:
  struct Setting {
    void (*set)(Base&, const Argument&);
    Argument value;
  };
  static void reportUnknown(const XmlNode& node, Base& sample, std::span<const Attribute<Base>> vocabulary) {
    for (const auto& [name, value] : node.attributes) {
      bool known = false;
      for (const auto& attribute : vocabulary)
        known = known || (attribute.name == name && attribute.fits(sample));
      if (!known) reportError(node.name + ": no attribute \"" + name + "\"");
    }
  }

  Ref<Base> (*create_)();
  std::vector<Setting> settings_;
};
