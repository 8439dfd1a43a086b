// One attached volume of the archive pool: its container, the patches whose members come before its own, and
// the side files beside it. A patch is itself one of these, without patches. Counted, so that a thread that
// still reads from a volume keeps it while another one detaches it. Safe on any thread once it is attached.
#pragma once

#include <array>
#include <atomic>
#include <cstdint>
#include <map>
#include <memory>
#include <mutex>
#include <string>
#include <vector>

#include "framework/core/archive/nty_cache_manager.h"
#include "framework/core/archive/nty_pool_fso.h"
#include "framework/core/container/nty_reader.h"
#include "framework/core/data/md159.h"

namespace tamselBase::util::GNP {

using ContainerIdentifier = std::array<char, Data::NTY_IDENTIFIER_LENGTH>;  // without a closing zero

// An entry of the patch index.
struct NTYPOOL_PATCH_INDEX {
    std::uint64_t id = 0;
    ContainerIdentifier identifier{};  // of the patch's container; zeros when it has none
};

class NtyManager : public std::enable_shared_from_this<NtyManager> {
public:
    using TamselKey = Data::QV159::TamselKey;

    enum State : std::uint8_t { CHANGING = 0, READY = 1 };

    struct Member {
        std::shared_ptr<NtyManager> owner;  // null when there is none
        unsigned index = 0;
        bool exact = false;  // false: its title is only the beginning of the one looked for
    };

    NtyManager(const TamselKey* key, const char* path, std::shared_ptr<NtyCacheManager> cacheManager);
    // A patch.
    NtyManager(const NtyManager& volume, const std::string& file, std::uint64_t patchId);

    int attach();
    State state() const { return state_; }
    void setState(State state) { state_ = state; }

    // The name of the volume, also for its patches.
    const std::string& name() const { return name_; }
    const NtyPoolFSO& container() const { return container_; }
    NtyCacheManager& cacheManager() const { return *cacheManager_; }
    // Only after attach.
    Data::NtyReader& reader() const { return *reader_; }
    // The volume's own key, else the pool's default key; may be null.
    std::shared_ptr<const TamselKey> key() const;

    // Looks through the patches, newest first, and then the volume. An exact title wins over a beginning.
    Member find(const std::string& title);
    int findByTitile(const char* title, unsigned* index, std::shared_ptr<NtyManager>* owner);
    std::vector<std::string> getMemberList() const;
    // With the patches' members, newest first.
    std::vector<std::string> getMemberListAll();

    // Copies the patch into the volume's private folder. A source in the app's cache folder is deleted, but
    // not before the patch has proved good and is entered in the patch index.
    int addPatchModule(const char* file, std::uint64_t id);
    std::uint64_t lastPatchId();
    int loadPatchIndex(std::vector<NTYPOOL_PATCH_INDEX>* out) const;

    // Finds the member and registers where it is.
    int getCacheDescriptorByName(const std::string& name, std::shared_ptr<NtyCacheDescriptor>* out);
    int purgeCache(unsigned flags);

    // Deletes the container with everything that belongs to it; an asset's container stays.
    void destroyVolume();

private:
    using Patch = std::shared_ptr<NtyManager>;

    int openContainer(const std::string& burstIndexFile);
    int initCache();
    int writeStamp();
    void attachPatches();
    int attachSubVolume(const std::string& file, std::uint64_t id, const NTYPOOL_PATCH_INDEX* entry,
                        Patch* out);
    void addSubModule(const Patch& patch);
    int writePatchIndex(const Patch& added);
    bool hasPatch(std::uint64_t id);
    std::string patchFileName(std::uint64_t id) const;
    ContainerIdentifier identifier() const;
    Member findMember(const std::string& title);
    void updateMemberIndex();
    void removePatchFiles();

    std::atomic<State> state_{CHANGING};
    const std::shared_ptr<const TamselKey> key_;  // null: the pool's default key
    const std::shared_ptr<NtyCacheManager> cacheManager_;
    std::string name_;
    const std::uint64_t id_;  // of a patch
    std::unique_ptr<Data::NtyReader> reader_;
    NtyPoolFSO container_;
    NtyPoolFSO privateFolder_;
    NtyPoolFSO stampFile_;
    NtyPoolFSO patchIndexFile_;
    NtyPoolFSO burstIndexFile_;

    std::mutex patchLock_;        // one patch is added at a time; taken before lock_
    std::mutex lock_;             // guards the two below; taken before the cache manager's lock
    std::vector<Patch> patches_;  // newest first
    // Handed out, by name.
    std::map<std::string, std::shared_ptr<NtyCacheDescriptor>, std::less<>> descriptors_;
};

}  // namespace tamselBase::util::GNP
