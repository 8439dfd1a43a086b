#include "client/resources/mesh_resource_controller.h"

#include "client/data/area_map_manager.h"
#include "client/resources/battle_resource_controller.h"

namespace {

constexpr std::uint64_t kIdsPerContainer = 1000;
constexpr float kSecondsBetweenChecks = 0.1f;
constexpr float kSecondsBetweenSteps = 1.0f / 60;

}  // namespace

MeshResourceController* MeshResourceController::create(RetryDialog showRetryDialog) {
    return engine::createWith<MeshResourceController>([&](MeshResourceController& controller) {
        controller.showRetryDialog_ = std::move(showRetryDialog);
        return controller.init();
    });
}

MeshResourceController::~MeshResourceController() {
    stop();
}

void MeshResourceController::cleanUp() {
    Node::cleanUp();
    stop();
}

// Stops the controller, and resets the update that it has started. Nothing else would continue that update,
// so it would block all later ones.
void MeshResourceController::stop() {
    if (!updateCallbackToken_.expired()) ResourceController::getInstance()->resetUpdate();
    attachCallbackToken_.reset();
}

bool MeshResourceController::setEndCallback(engine::Callback<void()> callback) {
    if (!callback) return false;
    onEnd_ = callback;
    return true;
}

bool MeshResourceController::beginMeshDownload(engine::Node* parent) {
    std::vector<std::uint64_t> ids;
    for (const AreaMesh& mesh : AreaMapManager::getAreaMapData()->block.meshes)
        if (mesh.id != 0) ids.push_back(mesh.id);
    return beginMeshDownload(parent, ids);
}

bool MeshResourceController::beginMeshDownload(engine::Node* parent,
                                               const std::vector<std::uint64_t>& meshIds) {
    if (!parent) return false;
    stop();
    dialogParent_ = parent;
    contentIds_.clear();
    for (const std::uint64_t id : meshIds) contentIds_.push_back(id / kIdsPerContainer);
    schedule(&MeshResourceController::preLoadCheck, kSecondsBetweenChecks);
    preLoadCheck(0);
    return true;
}

void MeshResourceController::preLoadCheck(float) {
    if (BattleResourceController::getInstance()->isLoadedBattleResource()) startResourceLoad();
}

// If another update is already running, this controller first drives that one to completion. It retries its
// own update until it can start.
void MeshResourceController::startResourceLoad() {
    ResourceController* const resources = ResourceController::getInstance();
    if (!resources) return;
    const auto self = std::make_shared<MeshResourceController*>(this);
    if (resources->setUpdateResourceParams({ResourceController::kMesh}, {}, contentIds_) &&
        resources->startUpdateResource([self](const auto& message) { (*self)->updateDownload(message); })) {
        updateCallbackToken_ = self;
        unschedule(&MeshResourceController::preLoadCheck);
    }
    schedule(&MeshResourceController::continueDownload, kSecondsBetweenSteps);
}

void MeshResourceController::continueDownload(float) {
    if (!ResourceController::getInstance()->continueUpdateResource())
        unschedule(&MeshResourceController::continueDownload);
}

void MeshResourceController::updateDownload(const ResourceController::UpdateCallbackMessage& message) {
    using Message = ResourceController::UpdateCallbackMessage;
    if (message.kind == Message::kError) {
        retryEntry_ = message.entry;
        showRetryDialog_(dialogParent_, {this, &MeshResourceController::confirmationContinueDownload});
    } else if (message.kind == Message::kFinished) {
        attachCallbackToken_ = std::make_shared<MeshResourceController*>(this);
        ResourceController* const resources = ResourceController::getInstance();
        resources->addResource(ResourceController::kMesh, false);
        resources->loadResource([waiter = std::weak_ptr(attachCallbackToken_)](const auto& load) {
            if (const auto controller = waiter.lock()) (*controller)->updateAttaching(load);
        });
    }
}

void MeshResourceController::confirmationContinueDownload(engine::Object*) {
    if (!updateCallbackToken_.expired())
        ResourceController::getInstance()->replyRetryConfirm(std::exchange(retryEntry_, nullptr));
}

void MeshResourceController::updateAttaching(const ResourceController::LoadCallbackMessage& message) {
    if (message.finished()) onEnd_();
}
