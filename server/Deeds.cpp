#include "server/Deeds.h"

#include "Protocol/MessageSchema.h"
#include "server/Roles.h"

namespace {
Table& countsOf(Table& owner) { return Roles::part(owner, "deeds"); }
}  // namespace

void Deeds::note(Table& role, std::string_view deed, int times) {
  if (times <= 0) return;
  for (Table* counts : {&countsOf(role), &countsOf(Roles::today(role))})
    counts->set(deed, counts->get(deed).numberOr(0) + times);
}

void Deeds::noteRequest(Table& role, MessageId request) {
  const std::string& name = ProtocolCToS::get(request)->name;
  for (std::string_view routine : {"_Get", "SYSTEM_", "MAP_"})
    if (name.find(routine) != name.npos) return;
  note(role, name);
}

void Deeds::noteVictory(Table& role, std::string_view mode, const Value& id, int times) {
  const std::string deed = "won " + std::string(mode);
  note(role, deed, times);
  if (!id.isNil()) note(role, deed + " " + id.toText(), times);
}

int Deeds::total(Table& role, std::string_view deed) { return countsOf(role)[deed].integerOr(0); }
int Deeds::today(Table& role, std::string_view deed) { return total(Roles::today(role), deed); }
