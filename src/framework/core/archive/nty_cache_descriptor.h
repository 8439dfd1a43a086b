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

    const std::string& name() const { return m_name; }
    // The volume or patch whose container holds the member; null once that is detached.
    std::shared_ptr<NtyManager> owner() const { return m_owner.lock(); }
    unsigned index() const { return m_index; }
    // Not set for a name that has no place in the disk cache.
    const NtyPoolFSO& file() const { return m_file; }
    bool isSameMember(const NtyCacheDescriptor& other) const;

    // Whether the extracted file is there and sound; a damaged one is deleted.
    int validate();
    int createFileCache();
    // Extracts the member unless a sound file is there.
    int requireFile();

private:
    int validateFile();
    int extractFile();

    const std::string m_name;
    const std::weak_ptr<NtyManager> m_owner;
    const unsigned m_index;
    NtyPoolFSO m_file;
    std::mutex m_fileLock;  // one thread at a time checks or extracts; guards m_validated
    bool m_validated = false;
};

}  // namespace tamselBase::util::GNP
