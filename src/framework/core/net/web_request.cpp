#include "framework/core/net/web_request.h"

#include <cstring>
#include <utility>

#include "framework/core/net/qv_web_request_tb.h"

namespace tamselBase::Net {

WebRequest* WebRequest::create(const char* uri, tagMETHOD method) {
    auto* request = new Impl::QVWebRequest_TB;
    request->setMethod(method);
    request->init(uri);
    return request;
}

WebRequest* WebRequest::create(const char* uri, WebRequest** request, tagMETHOD method) {
    (*request)->rebase();
    (*request)->setMethod(method);
    (*request)->init(uri);
    return *request;
}

int WebRequest::setRequestHeader(const char* name, const char* value) {
    // Reject line breaks, which would allow header injection.
    const auto hasLineEnd = [](const char* text) { return text && std::strpbrk(text, "\r\n"); };
    return hasLineEnd(name) || hasLineEnd(value) ? 0 : requestHeaders_.set(name, value);
}

int WebRequest::setTimeout(int milliseconds) {
    return std::exchange(timeout_, milliseconds);
}

int WebRequest::setRequestBody(const char* text) {
    if (!text || !*text) return 0;
    return setRequestBody(reinterpret_cast<const std::uint8_t*>(text),
                          static_cast<unsigned>(std::strlen(text)));
}

int WebRequest::setRequestBody(const std::uint8_t* data, unsigned length) {
    return static_cast<int>(requestBody_.append(data, length));
}

void WebRequest::setRequestUri(const char* uri) {
    requestUri_.setty(uri, static_cast<int>(std::strlen(uri)));
}

}  // namespace tamselBase::Net
