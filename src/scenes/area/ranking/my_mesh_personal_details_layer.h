// The popup of one ranked player: his best score, the quest and the party that won it, and his comment.
#pragma once

#include "app/dialogs/common_popup_layer.h"
#include "scenes/area/ranking/ranking_records.h"

class MyMeshPersonalDetailsLayer : public CommonPopupLayer {
public:
    // The caller shows it. The delegate is not owned.
    static MyMeshPersonalDetailsLayer* create(CommonPopupContentLayerDelegate* delegate,
                                              const RankingPersonalData& player);
};
