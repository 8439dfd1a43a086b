#include "scenes/shop/store/goods_info.h"

#include <charconv>

#include "client/base/plm_data.h"

GoodsInfo GoodsInfo::read(JSON::Value point) {
    const JSON::Document details = JSON::parse(JSON::getString(point, "description"));
    const bool isThai = plmData::getInstance()->isThai();
    GoodsInfo goods{.pointId = JSON::getInteger32(point, "id"),
                    .name = JSON::getString(details, isThai ? "name_th" : "name"),
                    .description = JSON::getString(details, isThai ? "description_th" : "description"),
                    .price = JSON::getDouble(details, "price"),
                    .productId = JSON::getString(point, "product_id"),
                    .type = GoodsKind(JSON::getInteger32(details, "type")),
                    .pack = JSON::getInteger32(details, "pack")};
    const std::string amount = JSON::getString(details, "kpoint");
    std::from_chars(amount.data(), amount.data() + amount.size(), goods.amount);
    return goods;
}
