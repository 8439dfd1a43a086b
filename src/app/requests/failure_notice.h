// What the player is told of a request that has failed for good, and where its button leads.
#pragma once

#include <optional>
#include <string>

#include "app/scene/redirect_scene.h"

class HttpConnector;

struct FailureNotice {
    // By the result code.
    static FailureNotice of(const HttpConnector& connector);
    // For the failures of which no scene is asked; nothing for all others.
    static std::optional<FailureNotice> ofLockOut(const HttpConnector& connector);
    static std::optional<FailureNotice> ofCongestion(const HttpConnector& connector);

    std::string text;
    int redirectId = RedirectScene::kStart;
    std::string button{};  // empty: the usual OK
};
