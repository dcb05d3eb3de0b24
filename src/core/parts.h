// State that single files keep for the life of an owner, such as a battle or a login, and that goes with it.
#pragma once

#include <memory>
#include <vector>

class Parts {
 public:
  /// Gives the owner's one object of this type. It is made at its first use.
  template <class Part>
  Part& get() {
    static const size_t place = places_++;
    if (place >= parts_.size()) parts_.resize(place + 1);
    if (!parts_[place]) parts_[place] = std::make_shared<Part>();
    return *static_cast<Part*>(parts_[place].get());
  }

 private:
  static inline size_t places_ = 0;
  std::vector<std::shared_ptr<void>> parts_;
};
