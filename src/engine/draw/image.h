// A picture in memory: rows from the top, 8 bits a channel. PNG and JPEG are read here; other formats
// register a decoder by the ending of the name.
#pragma once

#include <functional>
#include <optional>
#include <string>

#include "engine/base/services.h"

namespace engine {

struct Image {
    int width = 0, height = 0;  // pixels
    bool hasAlpha = false;
    bool premultiplied = false;  // colours already multiplied by alpha
    Bytes pixels;                // RGBA, 4 bytes a pixel, no padding between rows

    // By its content; `name` decides only for registered endings. Nothing when the data is no whole picture.
    static std::optional<Image> decode(const Bytes& data, const std::string& name = "");
    Bytes encodePng() const;
    bool writePng(const std::string& path) const;
    void flipVertically();
    void premultiply();
};

using ImageDecoder = std::function<std::optional<Image>(const Bytes& data)>;
// For names with that ending, ".jxr" for instance.
void registerImageDecoder(const std::string& extension, ImageDecoder decoder);

}  // namespace engine
