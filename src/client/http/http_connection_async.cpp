#include "client/http/http_connection_async.h"

#include "client/http/http_connector_table.h"

namespace {

using Event = HttpConnectionAsync::Event;

constexpr std::uint32_t kFailureBit = 0x40000000;

HttpResult resultOfFailure(Event::tagWebRequestEvent event) {
    if (event == Event::failed) return HttpResult::SocketError;
    return event == Event::failedOther ? HttpResult::Timeout : HttpResult::Other;
}

}  // namespace

std::shared_ptr<HttpConnectionAsync> HttpConnectionAsync::sharedInstance() {
    static const auto asyncInstance = std::make_shared<HttpConnectionAsync>();
    return asyncInstance;
}

void HttpConnectionAsync::recieveWebRequestEvent(Event::tagWebRequestEvent event,
                                                 tamselBase::Net::WebRequest* request,
                                                 Event::HttpEventArg* arg) {
    Transfer& transfer = *static_cast<Transfer*>(request->getObjectIdentifier());
    if (!goesOn(transfer)) return request->abort();

    if (event == Event::head) {
        transfer.reply.httpStatus = request->getResponseCode();
    } else if (event == Event::data) {
        transfer.reply.append(arg->data, arg->length);
    } else if (event == Event::completed) {
        transfer.reply.complete();
        deliver(transfer);
    } else if (event & kFailureBit) {
        transfer.reply.resultCode = resultOfFailure(event);
        deliver(transfer);
    }
}

bool HttpConnectionAsync::goesOn(const Transfer& transfer) {
    const auto lock = HttpConnectorTable::lock();
    HttpConnector& connector = *transfer.connector;
    connector.inFlight = connector.awaits(transfer.send);
    if (connector.removePending) HttpConnectorTable::removeConnector(&connector);
    return connector.inFlight;
}

void HttpConnectionAsync::deliver(Transfer& transfer) {
    // Held through the callback: one that pauses the queue just after a reset has resumed it would stop the
    // game's requests for good.
    const auto lock = HttpConnectorTable::lock();
    if (!goesOn(transfer)) return;
    HttpConnector& connector = *transfer.connector;
    connector.inFlight = false;
    static_cast<HttpReply&>(connector) = std::move(transfer.reply);
    connector.httpThreadCallfunc();
    if (connector.awaits(transfer.send)) connector.handlerPostGL();
}
