#include "Protocol/Activity/ActivityRequests.h"

#include <algorithm>
#include <deque>

#include "Global/State/GlobalData.h"
#include "Protocol/ProtocolDefine.h"
#include "Protocol/ProtocolProcessorCommon.h"
#include "platform/device/clock.h"
#include "platform/io/json.h"

namespace {
using namespace ProtocolProcessorCommon;

/// Seconds after which a reply counts as lost with its connection.
constexpr double patience = 15;

struct Asked {
  MessageId request;
  Ref<Table> fields;
  ActivityRequests::Answered answered;

  MessageId reply() const { return {request.main, request.sub + 1}; }
};

struct Queue {
  std::deque<Asked> asked;  // the first is out
  double sentAt = 0;
};
Queue& queue() { return loginPart<Queue>(); }

void onReply(Table& reply);
void onRefusal(const Table& refusal);

void sendFirst() {
  const Asked& first = queue().asked.front();
  queue().sentAt = Clock::steady();
  regOne(first.reply(), callback<&onReply>());
  regOne(ProtocolDefine::ERROR_ProtocolError, callback<&onRefusal>());
  send_ProtocolProcessor(first.request, first.fields);
}

/// Takes the first request off the queue and sends the next.
Asked finishFirst() {
  auto& asked = queue().asked;
  Asked first = std::move(asked.front());
  asked.pop_front();
  unregOne(first.reply(), callback<&onReply>());
  if (!asked.empty()) sendFirst();
  return first;
}

void onReply(Table& reply) {
  if (!queue().asked.empty()) finishFirst().answered(reply);
}

void onRefusal(const Table& refusal) {
  const MessageId refused{refusal["nErrorType"].integer(), refusal["nErrorSubType"].integer()};
  if (!queue().asked.empty() && queue().asked.front().request == refused) finishFirst();
}
}  // namespace

void ActivityRequests::ask(MessageId request, const Ref<Table>& fields, Answered answered) {
  auto& asked = queue().asked;
  if (!asked.empty() && Clock::steady() - queue().sentAt >= patience) finishFirst();
  auto isSame = [&](const Asked& other) {
    return other.request == request && toJson(other.fields) == toJson(fields);
  };
  if (std::ranges::any_of(asked, isSame)) return;
  asked.push_back({request, fields, std::move(answered)});
  if (asked.size() == 1) sendFirst();
}

void ActivityRequests::claim(int type, int id, Answered answered) {
  ask(ProtocolDefine::ACTIVITIES_ReceiveItem, table({{"nReceiveType", type}, {"nReceiveId", id}}),
      std::move(answered));
}
