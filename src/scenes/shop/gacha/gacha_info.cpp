#include "scenes/shop/gacha/gacha_info.h"

#include "framework/core/storage/storage.h"
#include "rules/prices.h"

GachaInfo createGachaInfo(JSON::Value json) {
    return {.id = JSON::getId(json, "id"),
            .path = JSON::getString(json, "path"),
            .name = JSON::getString(json, "name"),
            .kind = GACHA_KIND{JSON::getInteger32(json, "kind")},
            .button_kind = JSON::getInteger32(json, "button_kind"),
            .point_kind = GACHA_POINT_KIND{JSON::getInteger32(json, "point_kind")},
            .price = JSON::getInteger32(json, "price"),
            .ribbon = JSON::getString(json, "ribbon"),
            .start_at = JSON::getInteger(json, "start_at"),
            .end_at = JSON::getInteger(json, "end_at")};
}

GachaResultInfo createGachaResultInfo(JSON::Value json) {
    return {JSON::getId(json, "id"), JSON::getString(json, "content_type"), JSON::getBool(json, "is_new")};
}

GachaBonusInfo createGachaBonusInfo(JSON::Value json) {
    return {JSON::getId(json, "content_id"), JSON::getString(json, "content_type")};
}

int getMultiGachaPrice(GACHA_POINT_KIND kind) {
    if (kind == GACHA_POINT_KIND::Premium) return rules::kTenDrawsPrice;
    return kind == GACHA_POINT_KIND::Friend ? rules::kTenFriendDrawsPrice : 0;
}

int GachaInfo::priceOf(int lotCount) const {
    return lotCount > 1 ? getMultiGachaPrice(point_kind) : price;
}

bool isStored(const std::string& picture) {
    return tamselBase::QVStorage::exists(picture.c_str(), tamselBase::STORAGE_USUAL) == 0;
}
