// Where one member lies: its container, its index there, and its file in the disk cache once it is extracted.
// Never changes after it is made: a member that moves to a patch gets a new descriptor.
#pragma once

#include <memory>
#include <mutex>
#include <string>

#include "framework/core/archive/nty_pool_fso.h"

namespace tamselBase::util::GNP {

class NtyManager;

class NtyCacheDescriptor {
public:
    NtyCacheDescriptor(std::string name, const std::shared_ptr<NtyManager>& owner, unsigned index);

    const std::string& name() const { return name_; }
    // The volume or patch whose container holds the member; null once that is detached.
    std::shared_ptr<NtyManager> owner() const { return owner_.lock(); }
    unsigned index() const { return index_; }
    // Whether the member's title is the name, not only its beginning.
    bool isExact() const { return isExact_; }
    // Not set for a name that has no place in the disk cache.
    const NtyPoolFSO& file() const { return file_; }
    bool isSameMember(const NtyCacheDescriptor& other) const;

    // Whether the extracted file is there and sound; a damaged one is deleted.
    int validate();
    int createFileCache();
    // Extracts the member unless a sound file is there.
    int requireFile();

private:
    int validateFile();
    int extractFile();

    const std::string name_;
    const std::weak_ptr<NtyManager> owner_;
    const unsigned index_;
    const bool isExact_;
    NtyPoolFSO file_;
    std::mutex fileLock_;  // one thread at a time checks or extracts; guards validated_
    bool validated_ = false;
};

}  // namespace tamselBase::util::GNP
