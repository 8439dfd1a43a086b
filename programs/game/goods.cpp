#include "game/goods.h"

#include <algorithm>
#include <fstream>
#include <sstream>

#include "client/base/format_text.h"
#include "client/base/json.h"
#include "phone/log/android_log.h"

namespace game {

std::vector<phone::device::Product> readGoods(const std::filesystem::path& file,
                                              const phone::device::Profile& profile) {
    std::ostringstream text;
    text << std::ifstream(file).rdbuf();
    const JSON::Document goods = JSON::parse(text.str());
    if (!goods.root()) phone::log::warn("Store", "nothing is on sale: " + file.string() + " cannot be read");

    std::vector<phone::device::Product> products;
    for (const JSON::Value row : JSON::elements(goods)) {
        // "Title|second line"
        const std::string name = JSON::getString(row, profile.language == "th" ? "name_th" : "name");
        const std::size_t bar = std::min(name.find('|'), name.size());
        const double price = JSON::getDouble(row, "price");
        products.push_back({.id = JSON::getString(row, "product_id"),
                            .currency = profile.currency,
                            .price = float(price),
                            .priceText = formatText("%.2f", price),
                            .displayPrice = formatText("%s %.2f", profile.currency, price),
                            .title = name.substr(0, bar),
                            .description = name.substr(std::min(bar + 1, name.size()))});
    }
    return products;
}

}  // namespace game
