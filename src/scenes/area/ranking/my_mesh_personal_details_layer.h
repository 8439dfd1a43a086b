// The popup with the details of a player in the ranking: his comment, his best score, and the quest and party
// that earned it.
#pragma once

#include "app/dialogs/common_popup_layer.h"
#include "scenes/area/ranking/ranking_records.h"

class MyMeshPersonalDetailsLayer : public CommonPopupLayer {
public:
    // Creates the popup without showing it. The delegate isn't owned.
    static MyMeshPersonalDetailsLayer* create(CommonPopupContentLayerDelegate* delegate,
                                              const RankingPersonalData& player);
};
