/*
 * Finds and calls methods by name, and runs callbacks whose owner may have died.
 */
#include "core/object.h"

#include "core/callback.h"
#include "core/error.h"

const ClassInfo& Object::staticClass() {
  static const ClassInfo info{"Object", nullptr, {}};
  return info;
}

const Method* Object::findMethod(std::string_view name) const {
  // The search goes from the object's own class up to its bases, so a derived class's entry wins.
  // Testing the function skips the empty entry with which SCP_METHODS ends a list.
  for (const ClassInfo* c = &classInfo(); c; c = c->base)
    for (const Method& m : c->methods)
      if (m.name == name && m.function) return &m;
  return nullptr;
}

const Method& Object::method(std::string_view name) const {
  const Method* found = findMethod(name);
  if (!found) fail(std::string(className()) + ":" + std::string(name) + " missing");
  return *found;
}

Value Object::callMethod(std::string_view name, Args args) { return method(name).function(this, args); }

void wrongObject(const Object& object, const ClassInfo& wanted) {
  fail("need " + std::string(wanted.name) + ", got " + std::string(object.className()));
}

Value Callback::invoke(Args args) const {
  if (owned_ && !owner_) return nil;
  Ref<Object> alive = owner_.get();  // the call may drop the last reference to its owner
  if (closure_) {
    // This second reference keeps the closure and its captures alive should the call overwrite or
    // destroy this callback.
    Ref<Closure> running = closure_;
    return running->work(args);
  }
  return function_ ? function_(alive.get(), args) : Value();
}

// A dead owner counts as null here, so the number can change when the owner dies. Different
// callbacks may share a number.
uint64_t Callback::identity() const {
  return reinterpret_cast<uintptr_t>(function_) ^ reinterpret_cast<uintptr_t>(closure_.get()) ^
         reinterpret_cast<uintptr_t>(owner_.get());
}
