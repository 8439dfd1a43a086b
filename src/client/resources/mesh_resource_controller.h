// A controller that downloads and attaches the map tiles of meshes once the battle resources are loaded. Add
// the controller to the screen as a child node, because its timers run only on stage. Removing or destroying
// the controller cancels the download.
//
//     auto* meshes = MeshResourceController::create(showRetryDialog);
//     meshes->setEndCallback({this, &AreaMapScene::endDownloadMesh});
//     meshes->beginMeshDownload(this, meshIds);
//     addChild(meshes);
#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <vector>

#include "client/resources/resource_controller.h"
#include "engine/scene/node.h"

class MeshResourceController : public engine::Node {
public:
    // Shows an error dialog on `parent`, with retrying as the only option. The dialog must call `closed` to
    // start the retry.
    using RetryDialog =
        std::function<void(engine::Node* parent, engine::Callback<void(engine::Object* sender)> closed)>;

    static MeshResourceController* create(RetryDialog showRetryDialog);
    ~MeshResourceController() override;

    // Sets the callback that is called once the tiles have been attached. Returns false and keeps the
    // previous callback if `callback` is empty.
    bool setEndCallback(engine::Callback<void()> callback);
    // These functions return false if `parent` is null. If `meshIds` is omitted, the meshes of the area map
    // are downloaded.
    bool beginMeshDownload(engine::Node* parent);
    bool beginMeshDownload(engine::Node* parent, const std::vector<std::uint64_t>& meshIds);

    void cleanUp() override;

private:
    void preLoadCheck(float);
    void startResourceLoad();
    void continueDownload(float);
    void updateDownload(const ResourceController::UpdateCallbackMessage& message);
    void confirmationContinueDownload(engine::Object* sender);
    void updateAttaching(const ResourceController::LoadCallbackMessage& message);
    void stop();

    RetryDialog showRetryDialog_;
    engine::Node* dialogParent_ = nullptr;
    engine::Callback<void()> onEnd_;
    std::vector<std::uint64_t> contentIds_;
    // Expires when this controller's update ends or is reset, because only the update's callback owns the
    // token.
    std::weak_ptr<void> updateCallbackToken_;
    const ResourceController::ResEntry* retryEntry_ = nullptr;
    // The load callback holds a weak_ptr to this token, so resetting the token cancels the callback.
    std::shared_ptr<MeshResourceController*> attachCallbackToken_;
};
