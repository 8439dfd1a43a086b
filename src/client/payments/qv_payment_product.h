// A product of the phone's store, or a purchase of one that is paid and not consumed yet.
#pragma once

#include <memory>
#include <string>
#include <utility>

namespace tamselBase::payment {

// The dispatcher's lists own them; whoever needs one beyond the next request shares it.
class QVPaymentProduct : public std::enable_shared_from_this<QVPaymentProduct> {
public:
    explicit QVPaymentProduct(std::string identifier) : identifier_(std::move(identifier)) {}
    virtual ~QVPaymentProduct() = default;

    const std::string& productIdentifier() const { return identifier_; }

    bool isValid = false;  // the store offers it
    std::string localizedTitle, localizedDescription;
    float price = 0;
    std::string currencyCode;  // three letters
    std::string priceString, displayPrice;

private:
    const std::string identifier_;
};

class QVPaymentProductIAB : public QVPaymentProduct {
public:
    using QVPaymentProduct::QVPaymentProduct;

    std::string token;  // by which a purchase is consumed
    std::string signature;
};

}  // namespace tamselBase::payment
