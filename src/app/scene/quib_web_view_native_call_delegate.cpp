#include "app/scene/quib_web_view_native_call_delegate.h"

#include "app/scene/redirect_scene.h"
#include "engine/scene/director.h"

using tamselBase::QVSceneBaseLayer;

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
