#include "app/scene/quib_web_view_native_call_delegate.h"

#include <memory>

#include "app/scene/redirect_scene.h"
#include "engine/scene/director.h"
#include "framework/media/bridge/hand_off.h"

using tamselBase::QVSceneBaseLayer;

void WebPageCommands::handOver(std::function<void()> step) {
    using Step = std::function<void()>;
    handlerPost([](void* posted) { (*std::unique_ptr<Step>(static_cast<Step*>(posted)))(); },
                std::make_unique<Step>(std::move(step)).release(), 1);
}

void WebPageCommands::webviewNativeHandler(QVSceneBaseLayer* scene, const std::string& parameter) {
    if (!scene || scene != QVSceneBaseLayer::top()) return;
    const auto redirect = [scene](RedirectScene::SceneID id) {
        RedirectScene::setRedirectSceneID(id);
        QVSceneBaseLayer::leave(scene, tamselBase::Transition::Replace, doorOf<RedirectScene>);
    };
    if (parameter == "app_end") engine::Director::shared().end();
    if (parameter == "maintenance") redirect(RedirectScene::kMaintenance);
    if (parameter == "title_back") redirect(RedirectScene::kStart);
}
