#include "app/decks/unit_deck_detail_handler.h"

#include "app/units/unit_icon.h"
#include "client/data/unit_cache.h"

using namespace engine;

// The popup may outlive this handler.
UnitDeckDetailHandler::~UnitDeckDetailHandler() {
    if (detailLayer) detailLayer->handler = nullptr;
}

void UnitDeckDetailHandler::setup(tamselApp::ui::QXListView* list, const std::vector<Node*>& icons,
                                  const Host& host) {
    UnitDeckTouchHandler::setup(list, icons);
    if (!host.hostLayer) return;
    host_ = host;
    setLongTouchCallback({this, &UnitDeckDetailHandler::openDetail});
}

bool UnitDeckDetailHandler::isOptionEnabled() const {
    return host_.skillEquipCloseCallback && host_.skillSealedCallback && host_.favoriteCallback &&
           host_.skillRemoveCallback;
}

void UnitDeckDetailHandler::openDetail(Node* node) {
    const Ref<UnitIcon> icon = dynamic_cast<UnitIcon*>(node);
    if (!icon || !host_.hostLayer || detailLayer) return;
    const UserCardInfo* const own = UnitCache::getInstance()->getCacheByID(icon->getCard().id);
    UnitDetailLayer* const detail =
        UnitDetailLayer::create(own ? *own : icon->getCard(), false, own != nullptr);
    detail->setCloseButtonCallback([detail] { detail->close(); });
    detail->setFavoriteButtonCallback([favorite = host_.favoriteCallback, icon] { favorite(icon.get()); });
    detail->handler = this;
    detail->open(icon->getCard().id == 0);  // a supporter's card has no id and no experience
    detail->setOptionButtonEnable(own && isOptionEnabled());
    host_.hostLayer->addChild(detail, host_.detailZOrder);
    detailLayer = detail;
}
