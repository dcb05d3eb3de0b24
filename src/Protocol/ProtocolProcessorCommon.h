// The hub of the protocol: sends requests, keeps the handlers of replies and calls them. It remembers each
// request until it is answered, refused or lost with the connection. While the player waits for one, the
// loading tip covers the screen.
#pragma once

#include <string>
#include <vector>

#include "core/callback.h"
#include "platform/net/packet.h"

/// A request that may have to go out once more.
struct Request {
  MessageId message;
  Ref<Table> fields;
  /// The player waits for the answer.
  bool showLoading = true;
  /// Is dropped when there is no connection, or when it gets lost with one.
  bool noReconnect = false;
  /// Gets the reply to this very request, after the handlers of all such replies.
  Callback answered{};
  /// Is called when the request is refused, or got lost with the connection and isn't repeated.
  Callback refused{};
  /// The view that asks. What it has looked up is asked for anew when the screen may be wrong.
  Weak<Object> view{};
};

namespace ProtocolProcessorCommon {
/// Sends a request, whose fields bear their names of messages.tsv. A field that is missing or of the wrong
/// kind stops the send with a script error. Without a connection the request waits for the next one, unless
/// it may be dropped.
void sendRequest(const Request& request);
void send_ProtocolProcessor(MessageId message, const Ref<Table>& fields, bool showLoading = true,
                            bool noReconnect = false);
/// Asks for something whose reply doesn't say what it answers: `answered` knows, since it gets that reply
/// alone. What equals a request still unanswered isn't sent.
void ask(MessageId message, const Ref<Table>& fields, Callback answered);

/// Ends the wait for the oldest request of this kind, for one whose reply comes among others of its kind that
/// nobody has asked for.
void endWait(MessageId request);

/// Registers a handler: handler(record) is called for every such reply, in order of registration. An equal
/// one is not added twice.
void regOne(MessageId message, Callback handler);
void unregOne(MessageId message, const Callback& handler);
/// Removes every handler of the message, whoever registered it.
void unregOne(MessageId message);

/// Adds a processor: the handlers of a topic, which come and go together. Offers
/// "ProtocolProcessorTASK:regAll" and "ProtocolProcessorTASK:unregAll":
///   ON_LOAD(ProtocolProcessorCommon::addProcessor("TASK", {{TASK_ReceiveTaskOk, callback<&onReceived>()}});)
void addProcessor(const std::string& topic, std::vector<std::pair<MessageId, Callback>> handlers);
/// Registers the handlers of every processor that was added.
void regAllProcessors();

/// Takes each message from the socket, and calls its handlers. The loading tip closes with the last answer
/// for which the player waits, even when the window that asked is gone and the message has no handler. A
/// refused order refreshes the screen, and so does a new day.
void dispatch(MessageId message, const Ref<Table>& record);
/// Gives the format of a server message that has a handler; null for any other, which then comes undecoded.
const MessageFormat* wantedFormat(MessageId message);

/// Takes the requests that have got neither their reply nor their refusal, in the order of sending. The login
/// flow does so when the connection is lost.
std::vector<Request> takeUnanswered();
/// Tells whether the request changes nothing. Even the refreshing of a list may cost something.
bool isLookUp(const Request& request);
/// Asks anew for all that the views on the screen have looked up, unless that is being asked already. Does
/// nothing while a tutorial runs.
void refreshScreen();

/// Whether the login has been repeated on this connection, which must happen only once.
extern bool m_bReConnectSend;
}  // namespace ProtocolProcessorCommon
