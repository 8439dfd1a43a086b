// Workers that spread the loading of animations over several frames. SSPlayerLoadWorker creates one SSPlayer
// per frame. SSPlayerTextureAsyncLoadWorker preloads textures in the background. The scheduler
// (worker/scheduler.h) owns the workers.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "framework/media/spritestudio/player.h"
#include "framework/media/worker/scheduler.h"

class SSPlayerLoadRequest {
public:
    using Replacements = SSImageList::Replacements;
    SSPlayerLoadRequest(const char* file, const char* imageDir) : SSPlayerLoadRequest(file, {}, imageDir) {}
    SSPlayerLoadRequest(const char* file, const Replacements& replacements, const char* imageDir)
        : file_(file ? file : ""), imageDir_(imageDir ? imageDir : ""), replacements_(replacements) {}
    virtual ~SSPlayerLoadRequest() = default;

    const char* getFileName() const { return file_.c_str(); }
    const char* getImageDir() const { return imageDir_.c_str(); }
    const Replacements& getReplaceImageFileMap() const { return replacements_; }

private:
    std::string file_, imageDir_;
    Replacements replacements_;
};
using SSPlayerLoadRequests = std::vector<std::unique_ptr<SSPlayerLoadRequest>>;

class SSPlayerLoadResult {
public:
    SSPlayerLoadResult(unsigned index, SSPlayerLoadRequest* request, SSPlayer* player)
        : index_(index), request_(request), player_(player) {}

    unsigned getLoadIndex() const { return index_; }
    SSPlayerLoadRequest* getRequestData() const { return request_; }
    // Returns null if the file couldn't be loaded. Retain the player if you need it after the worker has been
    // deleted.
    SSPlayer* getPlayer() const { return player_.get(); }

private:
    unsigned index_;
    SSPlayerLoadRequest* request_;
    engine::Ref<SSPlayer> player_;
};

class SSPlayerLoadWorker;

class ISSPlayerLoadWorkerEventListner {
public:
    virtual ~ISSPlayerLoadWorkerEventListner() = default;
    virtual void onLoadStart(SSPlayerLoadWorker* worker) = 0;
    virtual void onLoadedPlayer(SSPlayerLoadWorker* worker, SSPlayerLoadResult* result) = 0;
    virtual void onLoadExit(SSPlayerLoadWorker* worker) = 0;
};

// Creates one SSPlayer per frame.
class SSPlayerLoadWorker : public tamselApp::util::IQXScheduleWorker {
public:
    SSPlayerLoadWorker(const std::vector<std::string>& files, ISSPlayerLoadWorkerEventListner* listener);
    SSPlayerLoadWorker(SSPlayerLoadRequests requests, ISSPlayerLoadWorkerEventListner* listener);

    const std::vector<std::unique_ptr<SSPlayerLoadResult>>& getLoadedPlayer() const { return results_; }
    unsigned getLoadedCount() const { return unsigned(results_.size()); }

    void start(tamselApp::util::QXScheduler*) override;
    void update(tamselApp::util::QXScheduler*, float dt) override;
    bool requestCancel(tamselApp::util::QXScheduler*) override { return cancelled_ = true; }
    void end(tamselApp::util::QXScheduler*) override;
    bool isDone(tamselApp::util::QXScheduler*) override {
        return cancelled_ || results_.size() == requests_.size();
    }

private:
    SSPlayerLoadRequests requests_;
    std::vector<std::unique_ptr<SSPlayerLoadResult>> results_;
    ISSPlayerLoadWorkerEventListner* listener_;
    bool cancelled_ = false;
};

class SSPlayerTextureAsyncLoadWorker;

class ISSPlayerTextureAsyncLoadWorkerEventListner {
public:
    virtual ~ISSPlayerTextureAsyncLoadWorkerEventListner() = default;
    virtual void onLoadStart(SSPlayerTextureAsyncLoadWorker* worker) {}
    // Called once for each file that uses the image, even if the image can't be loaded.
    virtual void onLoadedTexture(SSPlayerTextureAsyncLoadWorker* worker, const std::string& name) {}
    virtual void onLoadExit(SSPlayerTextureAsyncLoadWorker* worker) = 0;
};

// Preloads textures in the background, one after another. This only helps SSPlayers that are created with an
// empty image directory, because the textures are cached under their names without a directory.
class SSPlayerTextureAsyncLoadWorker : public tamselApp::util::IQXScheduleWorker {
public:
    SSPlayerTextureAsyncLoadWorker(const std::vector<std::string>& files,
                                   ISSPlayerTextureAsyncLoadWorkerEventListner* listener);
    ~SSPlayerTextureAsyncLoadWorker() override;

    int getLoadedCount() const { return loaded_; }

    void start(tamselApp::util::QXScheduler*) override;
    void update(tamselApp::util::QXScheduler*, float dt) override;
    bool requestCancel(tamselApp::util::QXScheduler*) override;
    void end(tamselApp::util::QXScheduler*) override;
    bool isDone(tamselApp::util::QXScheduler*) override { return done_; }

private:
    class Receiver;
    void loadNext();
    void finishLoad();

    SSPlayerLoadRequests requests_;
    std::vector<std::string> textureNames_;
    ISSPlayerTextureAsyncLoadWorkerEventListner* listener_;
    engine::Ref<Receiver> receiver_;
    int loaded_ = 0;
    bool done_ = false, cancelRequested_ = false, loading_ = false;
};
