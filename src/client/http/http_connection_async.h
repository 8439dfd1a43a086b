// The one listener of all queued API requests. On the job thread it collects a transfer's reply, and hands it
// to the connector if that still waits for it.
#pragma once

#include <memory>

#include "client/http/http_connector.h"
#include "framework/core/net/async_web_request_worker.h"

class HttpConnectionAsync : public tamselBase::Net::AsyncWebRequestDelegate<HttpConnectionAsync> {
public:
    using Event = tamselBase::Net::WebRequestEvent;

    // One send of a connector, and the object identifier of its web request. The reply is the job thread's
    // alone, so that nothing slow happens under the table's lock.
    struct Transfer {
        std::shared_ptr<HttpConnector> connector;
        unsigned send;
        HttpReply reply;
    };

    static std::shared_ptr<HttpConnectionAsync> sharedInstance();

    void recieveWebRequestEvent(Event::tagWebRequestEvent event, tamselBase::Net::WebRequest* request,
                                Event::HttpEventArg* arg) override;

private:
    // Marks the connector as in flight; or, when nobody waits any more, does the removal that was put off.
    static bool updateInFlight(const Transfer& transfer);
    static void deliver(Transfer& transfer);
};
