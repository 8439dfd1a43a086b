// How a test steers the server: one JSON object a line on standard input, {"order": name, ...}, and one line
// back for each, {"result": ...} or {"error": sentence}. tests/support/local_server.h is their other end.
#pragma once

#include "server/server.h"

namespace server {

// Says that the server is ready, then obeys until the input ends.
void executeOrders(Server& server);

}  // namespace server
