#include "client/resources/battle_resource_controller.h"

#include "client/resources/resource_controller.h"

BattleResourceController* BattleResourceController::getInstance() {
    static BattleResourceController instance;
    return &instance;
}

void BattleResourceController::startBattleResourceLoad() {
    ResourceController* const resources = ResourceController::getInstance();
    if (loaded_ || loading_ || !resources) return;
    resources->addResource(ResourceController::kSkill, false);
    loading_ = resources->loadResource([this](const ResourceController::LoadCallbackMessage& message) {
        if (message.finished()) loadComplete();
    });
}

void BattleResourceController::loadComplete() {
    loading_ = false;
    loaded_ = true;
}
