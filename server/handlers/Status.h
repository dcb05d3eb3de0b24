// Red dots that change while a client plays. They travel in the status that he asks for at his login. Defined
// beside the status's handler.
#pragma once

#include <optional>

#include "server/Handler.h"

namespace Status {
/// Sets a field of the status, and remembers that the client knows this value.
void tell(Visitor& visitor, Table& status, std::string_view field, const Value& value);
/// Pushes the status if the client has been told another value of that field. `own` is pushed in its place: a
/// message that has only this field.
void watch(Visitor& visitor, std::string_view field, const Value& value, std::optional<MessageId> own = {});
}  // namespace Status
