#include "server/Handler.h"

#include <map>

namespace {
std::map<MessageId, Answering>& handlers() {
  static std::map<MessageId, Answering> entries;
  return entries;
}
}  // namespace

Answers::Answers(std::initializer_list<Answering> answers) {
  for (const Answering& answer : answers) handlers()[answer.request] = answer;
}

Answering answeringOf(MessageId request) {
  auto found = handlers().find(request);
  return found == handlers().end() ? Answering{request} : found->second;
}
