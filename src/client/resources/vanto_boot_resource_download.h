// One round of downloading and attaching what the game needs before its first screen: for the download scene,
// and for the practice that a new player has meanwhile. GL thread.
//
//     download = std::make_unique<VantoBootResourceDownload>(this);
//     download->bootDownloadSetting();
//     download->startDownLoad();  // then ResourceController::continueUpdateResource() in each frame
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "client/resources/resource_controller.h"

// It may destroy the download in all of these but `startAttach`.
class VantoBootResourceDownloadListener {
public:
    virtual ~VantoBootResourceDownloadListener() = default;
    virtual void downloadProgress(int done, int total) = 0;
    // Downloaded and attached.
    virtual void downloadComplete() = 0;
    // `entry` is null when it was the list that failed. Nothing more happens until a new download starts.
    virtual void downloadErrorCallback(const ResourceController::ResEntry* entry) = 0;
    // All is downloaded: the time to say what is to be attached.
    virtual void startAttach() = 0;
    virtual void loadErrorCallback() = 0;
};

class VantoBootResourceDownload {
public:
    using Type = ResourceController::RESOURCE_TYPE;

    explicit VantoBootResourceDownload(VantoBootResourceDownloadListener* listener) : listener_(listener) {}
    // Ends its download; of an attach that runs nobody hears any more.
    ~VantoBootResourceDownload();
    VantoBootResourceDownload(const VantoBootResourceDownload&) = delete;
    VantoBootResourceDownload& operator=(const VantoBootResourceDownload&) = delete;

    // ---- What to download
    void bootDownloadSetting();
    void addDownloadTips() { addResTypeDownLoad(ResourceController::kMasterGameTips); }
    void addResTypeDownLoad(Type type) { downloadList_.push_back(type); }
    // In the place of any update or check that runs.
    void startDownLoad();

    // ---- What to attach
    void bootLoadSetting();
    void addLoadTips() { addResTypeLoad(ResourceController::kMasterGameTips); }
    void addLoadSkillEffect() { addResTypeLoad(ResourceController::kSkill); }
    void addResTypeLoad(Type type);
    bool isLoadError() const { return loadError_; }

    // What the player is told of a failed download.
    static std::string downloadErrorText();
    // After the attach: reads the application's information and, anew, the master data. False, with the
    // masters untouched, when the information can't be read.
    static bool readAttached();

private:
    void resourceUpdateCallback(const ResourceController::UpdateCallbackMessage& message);
    bool startLoad();
    void resourceLoadCallback(const ResourceController::LoadCallbackMessage& message);

    VantoBootResourceDownloadListener* const listener_;
    std::vector<Type> downloadList_;
    bool loadError_ = false;
    std::weak_ptr<void> updateCallbackToken_;  // lives as long as the update's callback
    std::shared_ptr<VantoBootResourceDownload*> attachCallbackToken_;  // the load's callback knows it weakly
};
