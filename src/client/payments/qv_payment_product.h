// A product in the phone's store, or a purchase that has been paid for but not consumed yet.
#pragma once

#include <memory>
#include <string>
#include <utility>

namespace tamselBase::payment {

// The dispatcher owns its products only until its next request. Keep shared_from_this() to use a product
// longer.
class QVPaymentProduct : public std::enable_shared_from_this<QVPaymentProduct> {
public:
    explicit QVPaymentProduct(std::string identifier) : identifier_(std::move(identifier)) {}
    virtual ~QVPaymentProduct() = default;

    const std::string& productIdentifier() const { return identifier_; }

    bool isValid = false;  // true if the store offers the product
    std::string localizedTitle, localizedDescription;
    float price = 0;
    std::string currencyCode;  // three-letter code, such as "THB"
    std::string priceString, displayPrice;

private:
    const std::string identifier_;
};

class QVPaymentProductIAB : public QVPaymentProduct {
public:
    using QVPaymentProduct::QVPaymentProduct;

    std::string token;  // needed to consume the purchase
    std::string signature;
};

}  // namespace tamselBase::payment
