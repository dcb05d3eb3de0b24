// HTTP requests on a worker thread; results arrive on the logic thread, never inside the call that started
// them.
#pragma once

#include "core/callback.h"

namespace HttpTask {
/// Starts a GET. The callback gets (task id, reply text, status code, failed) once; failed: no reply was
/// obtained, or an error status. http and https only. Gives the task id.
int get(std::string_view address, Callback done);
/// Nobody waits for the answer.
void send(std::string_view address);
/// Loads a file into the writable directory, then calls done(failed).
void download(std::string_view address, std::string_view file, Callback done);
/// For requests that start from now on.
void setTimeout(double seconds);
/// Tests answer requests themselves: the script gets the address and gives the reply text, or nil to fail.
void setScript(Callback script);
}  // namespace HttpTask
