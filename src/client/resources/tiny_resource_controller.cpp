#include "client/resources/tiny_resource_controller.h"

#include <algorithm>
#include <utility>

#include "client/resources/container_files.h"
#include "client/resources/resource_controller.h"
#include "client/second_http/zj_http_agent.h"
#include "framework/core/archive/pool_files.h"
#include "framework/core/io/directory.h"

using namespace tamselBase;

TinyResourceController::~TinyResourceController() {
    detachCacheDirectory();
}

void TinyResourceController::attachCacheDirectry(const std::string& subFolder) {
    detachCacheDirectory();
    folder_ = inCacheFolder(subFolder);
    if (!folder_.ends_with('/')) folder_ += '/';
    IO::Directory::getIMP()->createDirectory(folder_.c_str());
    for (const std::string& name : util::GNP::filesIn(folder_))
        if (name.ends_with(kContainerExtension)) entries_.push_back({"", name, Entry::kNotRequired});
}

void TinyResourceController::detachCacheDirectory() {
    abandonDownload();
    deactivateResources();
    entries_.clear();
    folder_.clear();
}

void TinyResourceController::requireResource(const std::string& url) {
    const std::string name = stripContainerFilenameFromURL(url);
    if (!isContainerName(name)) return;
    Entry* const known = find(name);
    if (!known)
        entries_.push_back({url, name, Entry::kMissing});
    else if (known->state == Entry::kNotRequired)
        *known = {url, name, Entry::kPresent};
}

const TinyResourceController::Entry* TinyResourceController::findNotExistEntry() const {
    const auto found = std::ranges::find(entries_, Entry::kMissing, &Entry::state);
    return found == entries_.end() ? nullptr : &*found;
}

TinyResourceController::Entry* TinyResourceController::find(std::string_view fileName) {
    const auto found = std::ranges::find(entries_, fileName, &Entry::fileName);
    return found == entries_.end() ? nullptr : &*found;
}

std::string TinyResourceController::stripContainerFilenameFromURL(std::string_view url) {
    return url.find('/') == url.npos ? "" : baseName(url);
}

// ---- Downloading

bool TinyResourceController::updateResources(ZJHttpAgent& agent, DoneCallback onDone) {
    const Entry* const first = findNotExistEntry();
    if (!first) return false;
    downloadContainer(agent, *first);
    agent.beginTransactions();
    onDone_ = std::move(onDone);
    return true;
}

void TinyResourceController::downloadContainer(ZJHttpAgent& agent, const Entry& entry) {
    abandonDownload();
    agent_ = &agent;
    // Pass the entry's file name, not its address, because adding an entry may move the others.
    request_ = agent.createGetRequest(entry.url, entry.fileName.c_str(), entry.fileName.size() + 1);
    agent.setDefaultStatusCodeErrorHandlingType(request_, HTTPERROR_HANDLING_TYPE::kPopupRetry);
    agent.startRequest(request_, std::bind_front(&TinyResourceController::downloadContainerSucceed, this),
                       nullptr, 0);
}

void TinyResourceController::downloadContainerSucceed(ZJHttpAgent& agent, void* fileName,
                                                      const ZJHttpResponse& response) {
    Entry& entry = *find(static_cast<const char*>(fileName));
    const std::string path = pathOf(entry);
    if (!saveContainer(response.getResponseRawBody(), path) || !ResourceController::attachImmediately(path)) {
        ResourceController::removeContainer(path);
        return agent.showUnexpectedErrorPopup(response.getTag());
    }
    entry.state = Entry::kDownloaded;
    if (const Entry* const next = findNotExistEntry())
        downloadContainer(agent, *next);
    else
        updateResourceDone(agent);
}

bool TinyResourceController::saveContainer(std::span<const std::uint8_t> bytes, const std::string& path) {
    ResourceController::removeContainer(path);
    return writeContainerFile(path, bytes);
}

void TinyResourceController::updateResourceDone(ZJHttpAgent& agent) {
    removeNotRequiredEntries();
    if (!onDone_) return;
    agent.endTransactions();
    std::exchange(onDone_, nullptr)(agent);
}

void TinyResourceController::removeNotRequiredEntries() {
    const auto isNotRequired = [](const Entry& entry) { return entry.state == Entry::kNotRequired; };
    for (const Entry& entry : entries_)
        if (isNotRequired(entry)) ResourceController::removeContainer(pathOf(entry));
    std::erase_if(entries_, isNotRequired);
}

void TinyResourceController::abandonDownload() {
    if (agent_) std::exchange(agent_, nullptr)->abandon(request_);
}

// ---- Attaching

bool TinyResourceController::activateResources() {
    bool all = true;
    for (const Entry& entry : entries_)
        if (entry.state == Entry::kNotRequired || entry.state == Entry::kPresent)
            all &= ResourceController::attachImmediately(pathOf(entry));
    if (!all) deactivateResources();
    return all;
}

void TinyResourceController::deactivateResources() {
    for (const Entry& entry : entries_)
        if (entry.state != Entry::kMissing) ResourceController::detachContainer(pathOf(entry));
}
