#include "server/Handler.h"

#include <map>

#include "Global/Save/SaveFile.h"
#include "platform/io/json.h"
#include "server/Bosses.h"
#include "server/Features.h"
#include "server/Starts.h"

namespace {
std::map<MessageId, Answering>& handlers() {
  static std::map<MessageId, Answering> entries;
  return entries;
}
/// Packed blocks can't be kept as text; whoever misses one asks for it otherwise.
Ref<Table> withoutBytes(const Table& fields) {
  auto kept = table();
  for (const auto& [name, value] : fields)
    if (!value.isBytes()) kept->set(name, value);
  return kept;
}
}  // namespace

Answers::Answers(std::initializer_list<Answering> answers) {
  for (const Answering& answer : answers)
    check(handlers().emplace(answer.request, answer).second, "the server has two handlers for " +
                                                                 std::to_string(answer.request.main) + "/" +
                                                                 std::to_string(answer.request.sub));
}

Answering answeringOf(MessageId request) {
  auto found = handlers().find(request);
  return found == handlers().end() ? Answering{request} : found->second;
}

Ref<Table> answerResult(Visitor& visitor, const Table& request, Handler handler) {
  std::string asked;
  for (auto [name, value] : request) asked += name.toText() + "=" + Util::serialize(list({value}));
  if (const Table* last = visitor.role->get("lastResult").tableOrNull();
      last && last->get("asked") == asked) {
    visitor.isRepeat = true;
    const Value first = parseJson(last->get("answer").text());
    for (const Value& push : first["pushed"].table().items())
      visitor.push({push[1].integer(), push[2].integer()}, Ref(&push[3].table()));
    return Ref(&first["reply"].table());
  }
  Ref<Table> reply = handler(visitor, request);
  auto pushed = table();
  for (const auto& [message, fields] : visitor.pushed)
    pushed->append(list({message.main, message.sub, withoutBytes(*fields)}));
  // As a text, since replies share tables with the role, which goes on changing.
  visitor.role->set("lastResult", table({{"asked", asked},
                                         {"answer", toJson(table({{"reply", reply}, {"pushed", pushed}}))}}));
  return reply;
}

Ref<Table> answerStart(Visitor& visitor, const Table& request, Handler handler, MessageId proof) {
  Table& role = *visitor.role;
  Boss::payAbandoned(role);
  Features::call(&Hooks::payDue, visitor);
  const Ref<Table> before = Starts::copyOf(role);
  Ref<Table> reply = handler(visitor, request);
  role.remove("lastResult");
  before->remove("lastResult");  // gone for good, even when the start is taken back: this one may end alike
  Starts::note(role, *before, proof);
  return reply;
}

Ref<Table> follow(Visitor& visitor, MessageId reply, Ref<Table> (*fieldsOf)(Table& role)) {
  const Ref<Table> fields = fieldsOf(*visitor.role);
  visitor.followed[reply] = {fieldsOf, toJson(fields)};
  return fields;
}
