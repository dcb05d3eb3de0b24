// The rules of the features, from data/server/rules.json.
#include "Protocol/ProtocolDefine.h"
#include "server/DataFiles.h"
#include "server/Handler.h"

namespace {
using namespace ProtocolDefine;

Ref<Table> directions(Visitor&, const Table& request) {
  const Value rules = DataFiles::read("server/rules.json")->get(request["nGenre"].toText());
  if (rules.isNil()) refuse("没有这个说明");
  return table({{"sTitle", rules["title"]}, {"vsContent", rules["lines"]}});
}

const Answers answers = {{RULE_GetDirectionsInfo, directions}};
}  // namespace
