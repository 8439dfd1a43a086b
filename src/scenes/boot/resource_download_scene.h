// Between the title and the game: brings the downloaded resources up to date and attaches them. First the
// tips alone, under a spinner, so that there is something to read while the rest comes.
#pragma once

#include <memory>

#include "app/scene/redirect_scene.h"
#include "app/scene/zq_base_scene.h"
#include "client/resources/vanto_boot_resource_download.h"

class HttpDownLoadingLayer;

class ResourceDownloadScene : public ZQBaseScene<ResourceDownloadScene>, VantoBootResourceDownloadListener {
public:
    // Where the next one leads. Home stands for the place that the first run has come to.
    static void setRedirectSceneID(int id) { sSceneID = id; }

    void initScene() override;
    void termScene() override;
    void update(float) override;

private:
    bool isBootPhase() const { return counter_ != nullptr; }
    void startDownload();
    void redirectScene();
    void retryDownload() { startDownload(); }
    void returnTitle() { replaceScene<StartScene>(); }

    void downloadProgress(int done, int total) override;
    void startAttach() override;
    void downloadComplete() override;
    void downloadErrorCallback(const ResourceController::ResEntry*) override;
    void loadErrorCallback() override;

    static inline int sSceneID = RedirectScene::kMyPage;

    std::unique_ptr<VantoBootResourceDownload> download_;
    HttpDownLoadingLayer* counter_ = nullptr;  // its child, once the tips are there
};
