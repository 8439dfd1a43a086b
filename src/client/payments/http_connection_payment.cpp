#include "client/payments/http_connection_payment.h"

#include "client/base/format_text.h"
#include "client/base/json.h"
#include "client/base/plm_data.h"
#include "client/base/rb159.h"
#include "client/base/tamsel_key_vanto.h"
#include "client/http/http_manager.h"
#include "client/storage/personal_database.h"
#include "framework/media/bridge/gl_thread.h"

using tamselBase::Net::WebRequest;

namespace {

constexpr std::size_t kBodyLimit = 5 << 20;  // bytes; a body of this size or more is rejected
constexpr unsigned kBufferSize = 8192;

std::string decryptIfNeeded(const std::string& data) {
    // Data that is already valid JSON isn't encrypted. This includes a plain "false".
    if (data.empty() || JSON::parse(data).result() == JSON::Result::Ok) return data;
    return tamselBase::Data::RB159(*TamselKeyVanto::getNetworkKey()).decodeText(data).value_or("");
}

}  // namespace

void HttpConnectionAsyncBase::recieveWebRequestEvent(Event::tagWebRequestEvent event, WebRequest* request,
                                                     Event::HttpEventArg* arg) {
    if (isAbandoned_) return request->abort();
    switch (event) {
        case Event::started:
            return;
        case Event::head:
            body_.clear();
            isTooLarge_ = false;
            return rcvStatusCode(request->getResponseCode());
        case Event::data:
            isTooLarge_ = isTooLarge_ || body_.size() + arg->length >= kBodyLimit;
            if (!isTooLarge_) body_.append(reinterpret_cast<const char*>(arg->data), arg->length);
            return;
        case Event::completed:
            return isTooLarge_ ? rcvError(kOtherError) : rcvBodyData(body_);
        case Event::failed:
            return rcvError(kConnectionFailed);
        case Event::timeOver:
            return rcvError(kTimeOver);
    }
}

void HttpConnectionPaymentAsync::connect(const std::string& url, const std::string& body) {
    PersonalDatabase& personal = *PersonalDatabase::getInstance();
    std::unique_ptr<WebRequest> request(WebRequest::create(url.c_str(), WebRequest::POST));
    request->setRequestHeader("Content-Type", HttpManager::kJsonContentType);
    request->setRequestHeader("Accept", HttpManager::kJsonContentType);
    request->setRequestHeader("User-Agent", HttpManager::getUserAgent().c_str());
    request->setRequestHeader("X-SESSION", personal.getSession().c_str());
    request->setRequestHeader("Locale", plmData::getInstance()->getLocale());
    if (const std::string code = personal.getUsercode(); !code.empty())
        request->setRequestHeader("Code", code.c_str());
    request->setBufferSize(kBufferSize);
    request->setRequestBody(body.c_str());

    // A job that is cancelled while queued reports no result, which would leave the purchase waiting forever.
    // To prevent this, the deleter of `cancelReporter` reports an error when the job is destroyed, unless
    // there has already been a result.
    const auto self = shared_from_this();
    const std::shared_ptr<void> cancelReporter(this, [self](void*) { self->rcvError(kOtherError); });
    tamselBase::Net::AsyncWebRequestWorker<HttpConnectionAsyncBase>::schedule(
        self, std::move(request), tamselBase::Threading::Artillery::METHOD_TAIL, cancelReporter);
}

void HttpConnectionPaymentAsync::rcvBodyData(const std::string& body) {
    if (status_ != HttpReply::kStatusOk) return rcvError(status_);
    if (type_ == Type::receipt) return reply(body, true);
    const JSON::Document document = JSON::parse(body);
    if (!document.root()) return rcvError(kConnectionFailed);
    reply(decryptIfNeeded(JSON::getString(document, "data")), true);
}

void HttpConnectionPaymentAsync::rcvError(int code) {
    reply(formatText("{ error: code=%d}", code), false);
}

void HttpConnectionPaymentAsync::reply(std::string text, bool success) {
    if (isAnswered_.exchange(true) || isAbandoned_) return;
    postToGlThread([self = shared_from_this(), text = std::move(text), success] {
        self->replyResultHandler(text, success);
    });
}

void HttpConnectionPaymentAsync::replyResultHandler(const std::string& text, bool success) {
    if (!isAbandoned_) target_.replyResult(type_, text, success);
}
