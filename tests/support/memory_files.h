// A file source that serves files to the engine from memory.
#pragma once

#include <map>

#include "engine/base/services.h"
#include "engine/draw/texture.h"

namespace engine {

class MemoryFiles : public FileSource {
public:
    MemoryFiles() { setFiles(this); }
    ~MemoryFiles() override {
        TextureCache::shared().removeAllTextures();
        setFiles(nullptr);
    }
    std::string fullPath(const std::string& name) override { return content.contains(name) ? name : ""; }
    std::optional<Bytes> read(const std::string& name) override {
        const auto found = content.find(name);
        return found == content.end() ? std::nullopt : std::optional(found->second);
    }
    void write(const std::string& name, const std::string& text) {
        content[name] = {text.begin(), text.end()};
    }

    std::map<std::string, Bytes> content;
};

}  // namespace engine
