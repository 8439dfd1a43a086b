// The downloadable resources: brings the containers in the cache folder in line with the server's list,
// attaches them to the archive pool, and takes them away again. GL thread.
//
//     resources->setUpdateResourceParams({kBgm}, {kEverySubType}, {});
//     resources->startUpdateResource(onUpdate);
//     resources->continueUpdateResource();  // each frame, until it gives false
//     resources->addResource(kBgm, false);  // when the update has finished
//     resources->loadResource(onLoad);
#pragma once

#include <cstdint>
#include <deque>
#include <functional>
#include <memory>
#include <optional>
#include <set>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "framework/core/archive/global_nty_pool.h"

struct yajl_val_s;
class ZJHttpAgent;
class ZJHttpConnector;
class ZJHttpResponse;

class ResourceController {
public:
    // From 4 to 34 each has a name: its "type" in the list, and its folder.
    enum RESOURCE_TYPE : int {
        kResDat = 0,  // the one container "RES.DAT"
        kApplicationInformation = 4,
        kBackgroundImage,
        kBgm,
        kCharacter,
        kGachaBanner,
        kGachaButton,
        kSkill,
        kSkillExtend,
        kSkillData,
        kMasterCardData,
        kMasterCardLevel,
        kMasterCompositionEvent,
        kMasterEvolutionItem,
        kMasterItemCard,
        kMasterSpecialStage,
        kMasterSpecialStageEvent,
        kMasterSpecialStageCondition,
        kMasterStage,
        kMasterStageEvent,
        kMasterUserLevel,
        kMasterMission,
        kMasterSpecialWeekDayStageCondition,
        kMasterFooterTips,
        kMesh,
        kClientBattle,
        kClientUi,
        kQuestBanner,
        kMasterGameTips,
        kMasterStageTicket,
        kStageTicket,
        kTwitterImage,
        kEveryType,
        kUnknownType,
    };
    enum RESOURCE_SUB_TYPE : int { kTutorial, kEverySubType, kUnknownSubType };

    struct ResEntry {
        std::string url;  // of the folder that holds the container
        std::string name;
        std::string type;
        std::string subType;
        std::uint32_t crc32 = 0;
        std::int64_t contentId = -1;
        std::string localPath;
    };
    // The list names them, but none is ever downloaded.
    struct Patch : ResEntry {};
    struct Resource : ResEntry {
        // When its file is missing. With the check also when that is damaged, which deletes it.
        bool needDownload(bool checkCrc) const;
        // False, leaving no file, for other bytes than the listed ones or when there is no room.
        bool write(std::span<const std::uint8_t> bytes) const;

        std::vector<Patch> patches;
    };

    // Null while the archive pool can't be prepared.
    static ResourceController* getInstance();
    // Gives the pool the resource key and empties its disk cache. The first getInstance does it.
    bool initialize();

    // Null for a value without a name.
    static const char* type2TypeName(RESOURCE_TYPE type);
    static RESOURCE_TYPE typeName2Type(std::string_view name);
    static const char* subType2SubTypeName(RESOURCE_SUB_TYPE subType);
    static RESOURCE_SUB_TYPE subTypeName2SubType(std::string_view name);

    // ---- The update: downloads the selected containers that are missing or damaged, one at a time, and
    // deletes those of the selected types that the list no longer names.
    struct UpdateCallbackMessage {
        enum Kind { kProgress, kFinished, kError };
        Kind kind = kProgress;
        const ResEntry* entry = nullptr;  // whose download failed; null for an error of the list
    };
    using UpdateCallback = std::function<void(const UpdateCallbackMessage& message)>;

    // Selected is what has one of the content ids, or one of the types and one of the sub types. Both
    // refuse while an update or a check runs.
    bool setUpdateResourceParams(const std::vector<RESOURCE_TYPE>& types,
                                 const std::vector<RESOURCE_SUB_TYPE>& subTypes,
                                 const std::vector<std::uint64_t>& contentIds);
    bool startUpdateResource(UpdateCallback callback);
    // False on the call that finishes the update, and while none runs.
    bool continueUpdateResource();
    // Gives `done`. The total is -1 until it is known.
    int getUpdateProgress(int* done, int* total) const;
    // After an error the update waits for one of these two. This repeats the request that failed, or begins
    // with a new list when the server no longer has the container.
    void replyRetryConfirm(const ResEntry* entry);
    // Ends the update or check wherever it stands; nothing more is reported. For a fresh start, and for a
    // caller that goes away.
    void resetUpdate();

    // Of the last failed request for the list or its location: -1 when the line failed, else 0.
    int lastListErrorStatus = 0;
    // The status for which screens blame the resource, and not the signal.
    static constexpr int kStatusResourceUnavailable = 15001;
    // Made by the practice that runs beside the first download, sent by the registration.
    std::string practiceToken;

    // ---- The check: tells whether an update of everything would download anything.
    struct UpdateCheckCallbackMessage {
        bool needUpdate = false;
    };
    using CheckCallback = std::function<void(const UpdateCheckCallbackMessage& message)>;

    // Refuses while an update runs; replaces a check that runs.
    bool startUpdateCheck(ZJHttpAgent& agent, CheckCallback callback, bool checkCrc);
    // Each frame, until it gives false. A check that has not reported by then has failed.
    bool continueUpdateCheck();
    // Sums the containers while an update asks for the list, on a thread of its own.
    static void startBuildCRCCache();
    static void stopBuildCRCCache();
    static void clearCRCCache();

    // ---- Attaching
    struct LoadCallbackMessage {
        bool finished() const { return event == tamselBase::util::GNP::GNP_DRAIN_ENDED; }

        tamselBase::util::GNP::GNP_ASYNC_OPERATION_EVENT event;
        const tamselBase::util::GNP::GNPAsyncResult* result;  // for the event of one container
    };
    using LoadCallback = std::function<void(const LoadCallbackMessage& message)>;

    // All containers of the type, now or with the next loadResource. False when there is none, and at the
    // first that fails.
    bool addResource(RESOURCE_TYPE type, bool immediately);
    // Attaches what is queued, in the background. Every call that gives true ends with one `finished`
    // message, never inside the call, and only when all that was queued before has had its turn. There is no
    // taking it back: the callback must own what it uses, or be able to tell that it is gone. A container
    // that doesn't open is deleted, so that the next update brings it again. `onPoolThread` hears of each
    // event first, for work on files that no frame should wait for.
    bool loadResource(LoadCallback callback, LoadCallback onPoolThread = {});
    // Each replaces an earlier attachment of the same file.
    static bool attachImmediately(const std::string& path);
    static bool attachLazily(const std::string& path);
    static bool attachImmediately(const std::vector<std::string>& paths);
    static bool attachLazily(const std::vector<std::string>& paths);
    bool loadFont(const std::string& container, const std::string& fontFile, const std::string& fontName);
    static bool isExistResourceFile(const std::string& name);

    // ---- Releasing. A type without a name stands for all containers.
    void clearResource(RESOURCE_TYPE type, bool keepFiles);
    // Drops the cached textures of the container's members.
    static void clearCache(const std::string& path);
    // Drops its textures, and takes its volume out of the pool.
    static void detachContainer(const std::string& path);
    // The same, and deletes its file. True when there was one and it is gone.
    static bool removeContainer(const std::string& path);

    // ---- Files. Whole paths, in the order of their names.
    static std::vector<std::string> type2Filenames(RESOURCE_TYPE type);
    // "a" of ".../a.nty"; empty for any other form.
    static std::string storeFileNameFromContainerURL(std::string_view url);

    // ---- The list, as update and check work with it.
    // False, leaving the list empty, for a text that is none. Entries that could lead out of the folder of a
    // known type are dropped.
    bool parseResList(const char* text);
    void clearResList();
    bool includeResList(const std::string& path) const { return listedPaths_.contains(path); }
    bool needDownload(const Resource& resource, bool checkCrc) const;
    // Picks what is to be downloaded, and deletes what is stale.
    void updateDLList();
    void removeOldResources() const;

private:
    enum class UpdateState {
        kNone,
        kStarted,
        kLocationDue,
        kLocationRunning,
        kListDue,
        kListRunning,
        kDownloading,
        kFinishing,
    };
    enum class DownloadState { kIdle, kRunning, kWritten };  // one that failed still counts as running
    enum class CheckState { kNone, kLocationRunning, kListRunning, kTesting, kTested, kFinishing };
    struct Selection {
        std::set<RESOURCE_TYPE> types;
        std::set<RESOURCE_SUB_TYPE> subTypes;
        std::set<std::int64_t> contentIds;
    };
    struct Check {
        ZJHttpAgent* agent = nullptr;
        CheckCallback callback;
        bool checkCrc = false;
        int request = -1;  // the agent's tag
        int locationRequests = 0;
        std::size_t next = 0;  // in the resource list
    };
    class GNPEventListener;
    using ReplyHandler = std::function<void(const ZJHttpResponse& response)>;

    ResourceController();
    ~ResourceController();
    bool isBusy() const { return updateState != UpdateState::kNone || checkState != CheckState::kNone; }

    void addResInfo2List(yajl_val_s* info);
    bool loadResList(std::span<const std::uint8_t> container);
    static bool saveAndAttachResList(std::span<const std::uint8_t> container);
    static void removeResListFile();

    void request(const std::string& url, const ResEntry* entry, ReplyHandler onReply);
    void requestLocation();
    void handleLocation(std::optional<std::string> text);
    void requestList();
    void downloadNext();
    bool download(const Resource& resource);
    void finishUpdate();
    void report(UpdateCallbackMessage::Kind kind, const ResEntry* entry = nullptr);

    void sendCheckRequest(const std::string& url, void (ResourceController::*onReply)(const ZJHttpResponse&));
    void requestLocationForCheck();
    void handleCheckLocation(const ZJHttpResponse& response);
    void handleCheckList(const ZJHttpResponse& response);
    void updateCheckNextResource();
    void updateCheckFinish();

    bool initialised_ = false;
    UpdateState updateState = UpdateState::kNone;
    CheckState checkState = CheckState::kNone;
    std::vector<Resource> resources_;
    std::set<std::string> listedPaths_;
    Selection selection_;
    std::deque<const Resource*> downloads_;
    DownloadState downloadState_ = DownloadState::kIdle;  // of the first of them
    int totalCount_ = -1;
    std::string listUrl_;
    std::unique_ptr<ZJHttpConnector> connector_;  // of the update's one request
    UpdateCallback updateCallback_;
    Check check_;
};
