#include "app/units/unit_detail_layer.h"

#include "app/dialogs/popup_frames.h"
#include "app/units/unit_images.h"
#include "app/widgets/screen.h"
#include "client/data/unit_local_db.h"
#include "framework/core/platform/not_built_yet.h"

using namespace engine;

UnitDetailLayer* UnitDetailLayer::create(const UserCardInfo& unit) {
    NOT_BUILT_YET("the unit's detail");
    constexpr ColorA kShade{0, 0, 0, 204};
    constexpr float kHeight = 340;
    return createWith<UnitDetailLayer>([&](UnitDetailLayer& detail) {
        if (!detail.init()) return false;
        const MasterCardInfo& master = UnitLocalDB::getInitialStatus(unit.card_id);
        detail.addChild(ColorLayer::create(kShade));
        detail.addChild(ZQPopupFactory::createCentredPopup(master.getFullName(), kHeight));
        screen::add(&detail, UnitImageCreator::createMainImage(master.image_number),
                    {.at = screen::centre(), .scale = 0.8f});
        return true;
    });
}

void UnitDetailLayer::popup() {
    constexpr int kBeforeTheFooter = -257;
    setTouchMode(TouchMode::OneByOne);
    setTouchPriority(kBeforeTheFooter);
    setTouchEnabled(true);
}

void UnitDetailLayer::touchEnded(Touch*, Event*) {
    if (close_) close_();
}
