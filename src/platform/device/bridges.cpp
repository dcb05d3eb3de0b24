#include "platform/device/bridges.h"

#include <algorithm>
#include <optional>

#include "platform/ui/director.h"

namespace {
constexpr size_t remembered = 1000;

struct Script {
  Value now;
  std::optional<Value> later;
};
using Name = std::pair<std::string, std::string>;

/// What a device without these SDKs answers, so that whoever waits for an answer goes on.
std::map<Name, Script> defaults() {
  return {
      {{"JuxMediaPlayerInterface", "playLocalVideo"}, {nil, ""}},
      {{"JuxFixedScreenSizeInterface", "getDeviceInfo"}, {nil, ""}},
      {{"UmengSocialInterface", "shareData"}, {nil, false}},
      {{"GoogleMobileAds", "getSwitch"}, {false, {}}},
      {{"IosToolInterface", "getIDFA"}, {"", {}}},
      {{"IosToolInterface", "getOpenUdid"}, {"", {}}},
      {{"IosToolInterface", "getSysVersion"}, {"", {}}},
      {{"IosToolInterface", "getCurrencyType"}, {"", {}}},
  };
}

std::map<Name, Script>& scripts() {
  static std::map<Name, Script> all = defaults();
  return all;
}

std::deque<Bridge::Call> record;
std::map<Name, Bridge::Call> lastCalls;
auto& adapters = *new std::vector<Ref<PlAdapter>>;  // outlives the owners that end with the program
int lastAdapter = 0;

void callNextFrame(const Callback& function, const Value& answer) {
  Director::post([function, answer] { function(answer); });
}
}  // namespace

Value Bridge::callValues(std::string_view bridge, std::string_view method, Args args) {
  Name name(bridge, method);
  auto kept = make<Table>();
  for (size_t i = 0; i < args.size(); ++i) kept->set(i + 1, args[i]);
  record.push_back({name.first, name.second, kept});
  if (record.size() > remembered) record.pop_front();
  lastCalls.insert_or_assign(name, record.back());

  auto found = scripts().find(name);
  if (found == scripts().end()) return nil;
  Script script = found->second;
  if (script.later)
    for (const Value& arg : args)
      if (arg.isFunction()) callNextFrame(arg.function(), *script.later);
  return script.now.isFunction() ? script.now.function().invoke(args) : script.now;
}

void Bridge::answer(std::string_view bridge, std::string_view method, Value answer) {
  scripts()[Name(bridge, method)].now = std::move(answer);
}

void Bridge::answerLater(std::string_view bridge, std::string_view method, Value answer) {
  scripts()[Name(bridge, method)].later = std::move(answer);
}

const std::deque<Bridge::Call>& Bridge::calls() { return record; }

const Bridge::Call* Bridge::lastCall(std::string_view bridge, std::string_view method) {
  auto found = lastCalls.find(Name(bridge, method));
  return found == lastCalls.end() ? nullptr : &found->second;
}

void Bridge::reset() {
  record.clear();
  lastCalls.clear();
  scripts() = defaults();
}

std::vector<Ref<Table>> JuxLocalPushInterface::pending() {
  std::vector<Ref<Table>> notices;
  for (const Bridge::Call& call : record) {
    if (call.bridge != "JuxLocalPushInterface") continue;
    if (call.method == "cancelAll") notices.clear();
    if (call.method == "createNotify") notices.push_back(call.args);
  }
  return notices;
}

// ---- SDK adapters

void PlAdapter::callMethodByName(std::string_view method, const Callback& done, std::string_view json) {
  Bridge::call(name_, method, done, json);
}

std::string PlAdapter::callMethodByNameReturn(std::string_view method, std::string_view json) {
  return Bridge::call(name_, method, nil, json).textOr("");
}

void PlAdapter::setCallbackByName(std::string_view method, Callback standing) {
  standing_.insert_or_assign(std::string(method), std::move(standing));
}

void PlAdapter::report(std::string_view method, std::string_view json) {
  auto found = standing_.find(method);
  if (found != standing_.end()) callNextFrame(found->second, json);
}

Ref<PlAdapter> JuxPlAdapterManager::createAdapter(std::string_view name) {
  if (!Bridge::call("JuxPlAdapterManager", "createAdapter", name).truthy()) return nullptr;
  return adapters.emplace_back(make<PlAdapter>(name, ++lastAdapter));
}

void JuxPlAdapterManager::destroyAdapter(int id) {
  std::erase_if(adapters, [&](const Ref<PlAdapter>& adapter) { return adapter->getId() == id; });
}

PlAdapter* JuxPlAdapterManager::find(std::string_view name) {
  for (const auto& adapter : adapters)
    if (adapter->getName() == name) return adapter.get();
  return nullptr;
}
