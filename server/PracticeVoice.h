// The stand-in for the messaging service that records voice messages. It runs in the game's process, records
// no sound, and answers in a later frame: a recording starts, ends with its length in milliseconds (20,000 at
// most), or is cancelled. That is also the answer under a second, before the login and when it is switched
// off.
#pragma once

namespace PracticeVoice {
/// Lets the bridge of the messaging service answer from now on.
void install();
}  // namespace PracticeVoice
