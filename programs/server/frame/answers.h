// Makes requests idempotent, so that the game can retry if a reply gets lost. Each request has a random key,
// and its retries have the same key. The server answers a retry with the stored reply, without running the
// handler again. Only the server time in the reply is updated.
#pragma once

#include "server/frame/domain.h"

namespace server {

extern const std::string_view kAnswerTables;

// Returns the stored reply if this request is a retry. Otherwise calls the handler and stores its reply. Call
// this inside the handler's transaction, so that nothing is stored if the handler fails or rejects the
// request.
Json answerOnce(Call& call, Route::Handler handler);

}  // namespace server
