// The request that refreshes a cache. The cache only describes it; a scene sends it like any of its own and
// gives the reply to the cache.
#pragma once

#include <string>

#include "framework/core/net/web_request.h"

struct CacheUpdateRequest {
    // The server wants JSON with every POST.
    const char* body() const { return method == tamselBase::Net::WebRequest::POST ? "{}" : ""; }

    std::string url;
    tamselBase::Net::WebRequest::tagMETHOD method = tamselBase::Net::WebRequest::GET;
};
