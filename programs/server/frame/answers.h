// The game sends a request again when its reply gets lost. A random key, which it makes for each request and
// keeps over the repeats, tells the two apart: a repeat gets the first reply, without any work. Only the
// server's time is always the present one.
#pragma once

#include "server/frame/domain.h"

namespace server {

extern const std::string_view kAnswerTables;

// For what a player asks, within the transaction of the work: a refusal or a failure leaves nothing behind,
// and the repeat is then worked like a first one.
Json answerOnce(Call& call, Route::Handler handler);

}  // namespace server
