// The event handler for queued API requests. Collects each reply on the job thread, then passes it to the
// request's connector if the connector is still waiting for it.
#pragma once

#include <memory>

#include "client/http/http_connector.h"
#include "framework/core/net/async_web_request_worker.h"

class HttpConnectionAsync : public tamselBase::Net::AsyncWebRequestDelegate<HttpConnectionAsync> {
public:
    using Event = tamselBase::Net::WebRequestEvent;

    // One attempt to send a connector's request. Attached to the web request as its object identifier.
    // `reply` is used only on the job thread, so it needs no lock.
    struct Transfer {
        std::shared_ptr<HttpConnector> connector;
        unsigned send;
        HttpReply reply;
    };

    static std::shared_ptr<HttpConnectionAsync> sharedInstance();

    void recieveWebRequestEvent(Event::tagWebRequestEvent event, tamselBase::Net::WebRequest* request,
                                Event::HttpEventArg* arg) override;

private:
    // Updates the connector's in-flight flag. Returns true if the connector is still waiting for this
    // transfer. Otherwise returns false and completes any pending removal.
    static bool updateInFlight(const Transfer& transfer);
    static void deliver(Transfer& transfer);
};
