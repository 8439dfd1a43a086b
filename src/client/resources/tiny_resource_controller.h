// The containers of one folder, without a list: its owner names the URLs that it needs, and this downloads
// the missing ones, attaches them, and deletes the rest. GL thread.
//
//     tiny.attachCacheDirectry("/events/");
//     tiny.requireResource(url);
//     if (!tiny.updateResources(agent, onDone)) tiny.updateResourceDone(agent);
//     tiny.activateResources();  // when that is done
// Offered by the library; this game does not call it.
#pragma once

#include <cstdint>
#include <functional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

class ZJHttpAgent;
class ZJHttpResponse;

class TinyResourceController {
public:
    using DoneCallback = std::function<void(ZJHttpAgent& agent)>;
    struct Entry {
        enum State { kNotRequired, kMissing, kPresent, kDownloaded };

        std::string url;
        std::string fileName;
        State state;
    };

    TinyResourceController() = default;
    ~TinyResourceController();
    TinyResourceController(const TinyResourceController&) = delete;
    TinyResourceController& operator=(const TinyResourceController&) = delete;

    // Below the cache folder; made when it is missing. Both let go of the one before.
    void attachCacheDirectry(const std::string& subFolder);
    void detachCacheDirectory();

    // Nothing for a URL that doesn't end in the name of a container.
    void requireResource(const std::string& url);
    bool needUpdateResources() const { return findNotExistEntry() != nullptr; }
    const Entry* findNotExistEntry() const;

    // Downloads and attaches what is missing, one by one, then deletes what nobody required and calls back.
    // False when nothing is missing. A failure ends the run without a word.
    bool updateResources(ZJHttpAgent& agent, DoneCallback onDone);
    // The end of such a run.
    void updateResourceDone(ZJHttpAgent& agent);

    // What was in the folder already: all of it, or nothing.
    bool activateResources();
    void deactivateResources();

    // Empty for a URL without "/".
    static std::string stripContainerFilenameFromURL(std::string_view url);

private:
    std::string pathOf(const Entry& entry) const { return folder_ + entry.fileName; }
    Entry* find(std::string_view fileName);
    void downloadContainer(ZJHttpAgent& agent, const Entry& entry);
    void downloadContainerSucceed(ZJHttpAgent& agent, void* fileName, const ZJHttpResponse& response);
    static bool saveContainer(std::span<const std::uint8_t> bytes, const std::string& path);
    void removeNotRequiredEntries();
    void abandonDownload();

    std::string folder_;  // ends with "/"
    std::vector<Entry> entries_;
    DoneCallback onDone_;
    ZJHttpAgent* agent_ = nullptr;  // of the latest download
    int request_ = 0;               // its tag there
};
