#include "phone/device/store.h"

#include <algorithm>
#include <fstream>
#include <nlohmann/json.hpp>
#include <random>

#include "phone/device/profile.h"
#include "phone/log/android_log.h"

using nlohmann::json;

namespace phone::device {

namespace {

constexpr char kBridge[] = "jp/co/kolvan/tamsel/lib/QVPaymentBridge";

std::string newToken() {
    std::random_device random;
    return "purchase-" + std::to_string(random()) + "-" + std::to_string(random());
}

}  // namespace

NLOHMANN_DEFINE_TYPE_NON_INTRUSIVE_WITH_DEFAULT(Product, id, currency, price, priceText, displayPrice, title,
                                                description)
NLOHMANN_DEFINE_TYPE_NON_INTRUSIVE_WITH_DEFAULT(Purchase, productId, token, data, signature)

Store::Store(MainQueue& queue, java::Machine& machine, Records& records, std::filesystem::path file)
    : queue_(queue), machine_(machine), records_(records), file_(std::move(file)) {
    load();
}

void Store::load() {
    std::ifstream file(file_);
    if (!file) return;
    try {
        const json stored = json::parse(file);
        products_ = stored.value("products", products_);
        purchases_ = stored.value("purchases", purchases_);
    } catch (const json::exception&) {
        // Paid purchases may stand in it: keep it for repair.
        std::filesystem::path kept = file_;
        kept += ".broken";
        std::filesystem::rename(file_, kept);
        log::error("Store", file_.string() + " cannot be read and was moved to " + kept.string());
    }
}

void Store::save() const {
    writeFile(file_, json{{"products", products_}, {"purchases", purchases_}}.dump(
                         2, ' ', false, json::error_handler_t::replace));
}

void Store::setProducts(std::vector<Product> products) {
    products_ = std::move(products);
    save();
}

void Store::script(Request request, Answer answer, std::chrono::milliseconds delay) {
    scripts_[request].emplace_back(answer, delay);
}

void Store::answerLater(Request request, std::function<void(Answer)> answer) {
    std::pair<Answer, std::chrono::milliseconds> script{Answer::usual, 0};
    if (auto& scripts = scripts_[request]; !scripts.empty()) {
        script = scripts.front();
        scripts.pop_front();
    }
    if (script.first == Answer::never) return;
    waiting_.push_back({script.second, [answer = std::move(answer), how = script.first] { answer(how); }});
    if (waiting_.size() == 1) answerNext();
}

// The game empties its list of products or purchases at each request, so answers never mix.
void Store::answerNext() {
    queue_.postAfter(waiting_.front().delay, [this] {
        const std::function<void()> answer = std::move(waiting_.front().answer);
        answer();
        waiting_.pop_front();
        if (!waiting_.empty()) answerNext();
    });
}

template <class... A>
void Store::tell(const char* callback, const A&... arguments) {
    machine_.callNative(kBridge, std::string("nativeCallbackFuncFor") + callback, arguments...);
}

void Store::requestDetails(std::vector<std::string> ids) {
    std::vector<std::string> record = ids;
    record.insert(record.begin(), "details");
    records_.add("store", std::move(record));
    answerLater(Request::details, [this, ids = std::move(ids)](Answer answer) {
        if (answer == Answer::failed)
            return tell("DidFailLoadingProductList", kFailedCode, "the store does not answer");
        for (const std::string& id : ids) {
            const auto found = std::ranges::find(products_, id, &Product::id);
            const bool known = answer == Answer::usual && found != products_.end();
            const Product product = known ? *found : Product();
            tell("LoadProduct", id, known, product.currency, product.price, product.priceText,
                 product.displayPrice, product.title, product.description);
        }
        tell("DidFinishLoadingProductList");
    });
}

void Store::requestPayment(std::int64_t requestId, const std::string& productId, int quantity) {
    records_.add("store", {"payment", productId, std::to_string(quantity)});
    answerLater(Request::payment, [this, requestId, productId](Answer answer) {
        if (answer == Answer::cancelled)
            return tell("DidFailPurchaseProduct", requestId, productId, kCancelledCode, "cancelled");
        if (answer == Answer::failed || answer == Answer::unknown)
            return tell("DidFailPurchaseProduct", requestId, productId, kFailedCode, "payment refused");
        Purchase purchase{.productId = productId, .token = newToken(), .data = {}, .signature = "stand-in"};
        purchase.data = json{{"productId", productId}, {"purchaseToken", purchase.token}}.dump(
            -1, ' ', false, json::error_handler_t::replace);
        purchases_.push_back(purchase);
        save();  // before the game hears of it: it may be killed in between
        if (answer != Answer::killed)
            tell("DidFinishPurchaseProduct", requestId, productId, purchase.data, purchase.signature);
    });
}

void Store::requestPurchases() {
    records_.add("store", {"purchases"});
    answerLater(Request::purchases, [this](Answer answer) {
        if (answer == Answer::failed)
            return tell("DidFailLoadingPurchaseList", kFailedCode, "the store does not answer");
        const std::vector<Purchase> purchases = purchases_;
        for (const Purchase& purchase : purchases)
            tell("LoadPurchase", purchase.productId, purchase.token, purchase.signature);
        tell("DidFinishLoadingPurchaseList");
    });
}

void Store::consume(std::int64_t requestId, const std::string& token) {
    const auto known = std::ranges::find(purchases_, token, &Purchase::token);
    records_.add("store", {"consume", known == purchases_.end() ? "" : known->productId});
    answerLater(Request::consume, [this, requestId, token](Answer answer) {
        const auto found = std::ranges::find(purchases_, token, &Purchase::token);
        if (answer != Answer::usual || found == purchases_.end())
            return tell("DidFailConsumePurchase", requestId, kFailedCode,
                        found == purchases_.end() ? "no such purchase" : "the store does not answer");
        const Purchase purchase = *found;
        purchases_.erase(found);
        save();
        tell("DidFinishConsumePurchase", requestId, purchase.productId, purchase.data, purchase.signature);
    });
}

}  // namespace phone::device
