// HTTP requests on a worker thread; results arrive on the logic thread, never inside the call that started
// them.
#pragma once

#include "core/callback.h"

namespace HttpTask {
/// Starts a GET. The callback gets (task id, reply text, status code, failed) once; failed: no reply was
/// obtained, or an error status. http and https only. Gives the task id.
int get(std::string_view address, Callback done);
/// Starts a GET whose answer nobody waits for.
void send(std::string_view address);
/// Loads a file into the writable directory, then calls done(failed).
void download(std::string_view address, std::string_view file, Callback done);
/// Sets the time limit of requests that start from now on. Only tests call this so far.
void setTimeout(double seconds);
/// Answers requests in place of the network: the script gets the address and gives the reply text, or nil to
/// fail.
void setScript(Callback script);
}  // namespace HttpTask
