// Helps tests of what is paid by mail.
#pragma once

#include "tests/support/finger.h"

/// Opens the mailbox from the town, takes the goods of one mail (0: the newest) and closes all windows.
inline void takeMail(Finger& player, size_t which = 0) {
  player.closeWindows();
  player.tapMenu("Mail");
  player.tap("CellMail", which);
  player.tap("btnTake_WndMailbox");
  player.closeWindows();
}
