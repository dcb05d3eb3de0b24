// The server refuses a request: this comes in place of its reply.
#pragma once

namespace ProtocolProcessorERROR {
void regAll();
void unregAll();
}  // namespace ProtocolProcessorERROR
