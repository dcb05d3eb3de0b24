// Motion as a function of age, for what is shown so often that a list of actions for each would count.
#pragma once

#include <initializer_list>

#include "platform/ui/units.h"

template <class V>
struct Key {
  double time;
  V value;
};

/// Gives the value at a time: it runs through these keys, and stays at the last.
template <class V = double>
V along(std::initializer_list<Key<V>> keys, double time) {
  const Key<V>* key = keys.begin();
  while (key + 1 != keys.end() && time >= key[1].time) ++key;
  if (key + 1 == keys.end()) return key->value;
  return blend(key->value, key[1].value, (time - key->time) / (key[1].time - key->time));
}
