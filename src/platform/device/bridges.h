// Outside SDKs. One recording stand-in serves them all: it notes each call and gives what a test's script
// says, else nil.
#pragma once

#include <deque>
#include <map>
#include <string>
#include <vector>

#include "core/callback.h"

namespace Bridge {
struct Call {
  std::string bridge, method;
  Ref<Table> args;
};
/// Calls a method of an SDK: Bridge::call("JuxQinJiaIMInterface", "login", json). Callbacks among the
/// arguments are kept in the record.
Value callValues(std::string_view bridge, std::string_view method, Args args);
template <class... A>
Value call(std::string_view bridge, std::string_view method, const A&... args) {
  const Value values[] = {Value(args)..., nil};
  return callValues(bridge, method, Args(values, sizeof...(A)));
}

/// Sets what a method gives from now on. A function is called with the arguments and gives the answer.
void answer(std::string_view bridge, std::string_view method, Value answer);
/// Sets what a method hands, in the next frame, to the function among the arguments of each call.
void answerLater(std::string_view bridge, std::string_view method, Value answer);

/// Gives the latest calls, oldest first.
const std::deque<Call>& calls();
/// Gives the last call of that method, or null.
const Call* lastCall(std::string_view bridge, std::string_view method);
/// Forgets calls and scripts.
void reset();
}  // namespace Bridge

/// Local notifications: Bridge::call("JuxLocalPushInterface", "createNotify", id, title, body, 1, type, time,
/// cycle, extra).
namespace JuxLocalPushInterface {
constexpr int pushTypeDay = 1, pushTypeDelay = 2, pushTypeWeek = 3;
constexpr int cycleDay = 1, cycleEra = 2, cycleWeek = 3;
/// Gives the arguments of the notifications created since the last "cancelAll".
std::vector<Ref<Table>> pending();
}  // namespace JuxLocalPushInterface

/// The native end of a channel's SDK. Calls are recorded, and answered by scripts, under the SDK's name with
/// (callback or nil, JSON text).
class PlAdapter : public Shared {
 public:
  PlAdapter(std::string_view name, int id) : name_(name), id_(id) {}
  void callMethodByName(std::string_view method, const Callback& done, std::string_view json);
  std::string callMethodByNameReturn(std::string_view method, std::string_view json);
  /// Sets what is called whenever the SDK reports that event.
  void setCallbackByName(std::string_view method, Callback standing);
  int getId() const { return id_; }
  const std::string& getName() const { return name_; }
  /// Reports an event in the SDK's place, as stand-ins for SDKs and tests do.
  void report(std::string_view method, std::string_view json);

 private:
  std::string name_;
  int id_;
  std::map<std::string, Callback, std::less<>> standing_;
};

namespace JuxPlAdapterManager {
/// Connects to an SDK. Gives null unless a script offers it: Bridge::answer("JuxPlAdapterManager",
/// "createAdapter", true).
Ref<PlAdapter> createAdapter(std::string_view name);
void destroyAdapter(int id);
/// Finds the living adapter of that name, or gives null.
PlAdapter* find(std::string_view name);
}  // namespace JuxPlAdapterManager
