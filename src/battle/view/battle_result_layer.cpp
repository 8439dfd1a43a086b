#include "battle/view/battle_result_layer.h"

#include "app/widgets/screen.h"
#include "battle/rules/battle_result_data.h"
#include "battle/view/battle_screen.h"
#include "framework/core/platform/not_built_yet.h"

BattleResultLayer* BattleResultLayer::create(BattleScreen* scene) {
    NOT_BUILT_YET("the result's pages");
    constexpr float kFadeTime = 0.3f;
    return engine::createWith<BattleResultLayer>([scene](BattleResultLayer& pages) {
        if (!BattleResultData::sInstance || !pages.init()) return false;
        screen::after(&pages, kFadeTime, [scene] { scene->mRequestUserActiveSkills(); });
        return true;
    });
}
