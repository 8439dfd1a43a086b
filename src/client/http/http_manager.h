// Makes a connector, or takes one that came back, and sends it with the game's headers and envelope. Lives
// for one send, on the GL thread. Scenes send through their request template, which does this:
//
//     HttpManager manager;
//     HttpConnector* connector = manager.createAsyncConnector(url, HttpMethod::POST);
//     connector->setRequestJSON(body);
//     connector->setHttpCallback(onJobThread)->setAsyncCallback(onGlThread);
//     HttpConnectorTable::insertConnector(connector);
//     manager.sendJsonQueue();
#pragma once

#include <ctime>
#include <memory>
#include <optional>
#include <string>
#include <string_view>

#include "client/http/http_connector.h"

class HttpManager {
public:
    using WebRequest = tamselBase::Net::WebRequest;

    static constexpr const char* kEnvelopeContentType = "kattapq159/x-qv-json";
    static constexpr const char* kJsonContentType = "application/json";

    // The connector lives as long as the manager, or the table once it is entered there.
    HttpConnector* createConnector(std::string_view url, HttpMethod method, std::string_view json = {});
    HttpConnector* createAsyncConnector(std::string_view url, HttpMethod method);
    // To send it again: forgets its reply, keeps all else, the retry count too.
    void setHttpConnector(HttpConnector* adopted);

    // On the job thread, before or after all that waits there.
    void sendQueue(bool atHead = false);
    void sendJsonQueue(bool atHead = false);
    void sendModifiedQueue(std::time_t since);

    // On the calling thread: the body's text, nothing when no reply came. Sets no result code.
    std::optional<std::string> sendRequest();
    std::optional<std::string> sendJsonRequest();
    // The body is empty unless it changed after that time.
    std::optional<std::string> sendModifiedRequest(std::time_t since);

    // Headers, time-out and body: for the game's server, and the plain form for the publisher's platform.
    void setRequestParameters(WebRequest* request);
    void setRequestParameters2(WebRequest* request);

    static const std::string& getUserAgent();
    // Of an HTTP date; 0 for any other text.
    static std::time_t getTimeModified(const std::string& text);

private:
    std::unique_ptr<WebRequest> createRequest();

    std::shared_ptr<HttpConnector> connector;
};
