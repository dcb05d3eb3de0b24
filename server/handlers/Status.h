// Red dots that have no message of their own. They travel in the status that a client asks for at its login,
// so the whole status is pushed again when one of them changes. Defined beside the status's handler.
#pragma once

#include "server/Handler.h"

namespace Status {
/// Sets a field of the status, and remembers that the client knows this value.
void tell(Visitor& visitor, Table& status, std::string_view field, const Value& value);
/// Pushes the status if the client has been told another value of that field.
void watch(Visitor& visitor, std::string_view field, const Value& value);
}  // namespace Status
