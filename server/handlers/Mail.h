// The mailboxes of the roles. Whatever is paid to a role that may be away goes by mail.
#pragma once

#include <string>

#include "core/value.h"

namespace Mail {
struct Letter {
  std::string sender, subject, text;
  Ref<Table> items = table();  // {id, count} each
};
/// Puts the letter into the role's mailbox. If he is playing, his client hears of it with its next request.
void send(Table& role, const Letter& letter);
}  // namespace Mail
