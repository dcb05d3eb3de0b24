#include "server/Handler.h"

#include <map>

namespace {
std::map<MessageId, Answering>& handlers() {
  static std::map<MessageId, Answering> entries;
  return entries;
}
}  // namespace

void answerWith(MessageId request, Handler handler, After needs) { handlers()[request] = {handler, needs}; }

Answering answeringOf(MessageId request) {
  auto found = handlers().find(request);
  return found == handlers().end() ? Answering{} : found->second;
}
