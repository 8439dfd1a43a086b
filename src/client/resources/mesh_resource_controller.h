// Downloads and attaches the map pictures of some meshes, once the battle's resources are loaded. A screen
// adds it as a child, which gives it its frames; when it leaves with the screen, its download ends.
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
    // Tells the player, on the parent, that a download failed. Calling `closed` repeats it; there is no
    // giving up.
    using RetryDialog =
        std::function<void(engine::Node* parent, engine::Callback<void(engine::Object* sender)> closed)>;

    static MeshResourceController* create(RetryDialog showRetryDialog);
    ~MeshResourceController() override;

    // Called when the pictures are attached. False, keeping the old one, for an empty callback.
    bool setEndCallback(engine::Callback<void()> callback);
    // False without a parent. Without ids: the meshes of the area map.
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
    std::weak_ptr<void>
        updateCallbackToken_;  // lives in its callback, and so ends with it, whoever resets it
    const ResourceController::ResEntry* retryEntry_ = nullptr;
    std::shared_ptr<MeshResourceController*> attachCallbackToken_;  // the load's callback knows it weakly
};
