#include "app/guide/zq_quest_tutorial_layer.h"

#include "app/widgets/screen.h"
#include "client/storage/zq_database_manager.h"
#include "framework/core/platform/not_built_yet.h"

ZQQuestTutorialLayer* ZQQuestTutorialLayer::showStep(Node* scene, Step step) {
    ZQDatabaseManager* const records = ZQDatabaseManager::getInstance();
    if (!records->isQuestTutorial()) return nullptr;
    records->setQuestTutorialStep(step);
    records->saveQuestTutorial();
    auto* const layer = engine::createWith<ZQQuestTutorialLayer>([](Layer& made) { return made.init(); });
    layer->goOnWith(step);
    return screen::add(scene, layer);
}

void ZQQuestTutorialLayer::goOnWith(Step) {
    NOT_BUILT_YET("the guide through the first quest");
}

void ZQQuestTutorialLayer::invisibleTouchFocus() {
    NOT_BUILT_YET("the guide's spotlight");
}
