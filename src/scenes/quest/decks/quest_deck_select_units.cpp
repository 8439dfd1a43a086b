// The deck choice sends what the detail popup of a unit asks for. The popup has changed the caches already.
#include "app/units/unit_icon.h"
#include "scenes/quest/decks/quest_deck_select_scene.h"

using namespace engine;

void QuestDeckSelectScene::requestFavorite(Node* icon) {
    auto* const unit = dynamic_cast<UnitIcon*>(icon);
    if (unit && unit->callFavoriteAPI(this, kFavorite, kUnfavorite)) showLoadingLayer(kWaitingZ);
}

void QuestDeckSelectScene::httpSuccessCallback(HttpConnector* connector) {
    closeLoadingLayer();
    if (connector->identifier <= kJoinRoom) return enterRoom(*connector);
    skills_.accept(connector);
}

bool QuestDeckSelectScene::httpErrorCallback(HttpConnector* connector) {
    closeLoadingLayer();
    return connector->identifier <= kJoinRoom ? showRoomRefusal(*connector) : skills_.explain(connector);
}
