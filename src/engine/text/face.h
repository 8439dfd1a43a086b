// Font faces and the chain in which a sign is looked for: the asked face first, then the phone's own ones, so
// that a Thai face without Latin letters, digits or arrows still shows every text on one baseline. GL thread
// only.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/base/services.h"

struct FT_FaceRec_;
struct hb_blob_t;
struct hb_font_t;

namespace engine {

class Face {
public:
    ~Face();
    Face(const Face&) = delete;
    Face& operator=(const Face&) = delete;

    // Fonts of the machine are mapped, so that only what is used of them is read. Those of the game are read
    // whole: their files may be written again.
    enum class Source { Game, System };
    // Null when there is no such file or it is no font. A path is opened once, however many chains use it.
    static std::shared_ptr<Face> open(const std::string& path, Source source = Source::Game);

    FT_FaceRec_* getFreeType() const { return face_; }
    hb_font_t* getShaper() const { return shaper_; }
    bool hasGlyphFor(char32_t sign) const;
    // Pixels; the shaper follows.
    void setSize(float pixels);
    const std::string& getPath() const { return path_; }
    // Never used again for another face, unlike the address.
    unsigned getId() const { return id_; }
    // Fractions of the font size above and below the baseline.
    float getAscent() const;
    float getDescent() const;

private:
    Face() = default;
    std::string path_;
    hb_blob_t* data_ = nullptr;
    unsigned id_ = 0;
    int size_ = 0;  // 1/64 pixel
    FT_FaceRec_* face_ = nullptr;
    hb_font_t* shaper_ = nullptr;
};

// `name` is a registered key, a path or the name of a font of this machine; an unknown one is one log line
// and the phone's default. Ascent and line height are the same for the whole chain.
class FaceChain {
public:
    // Valid until the next call with the same name: a font registered meanwhile takes the place of the old
    // one.
    static const FaceChain& get(const std::string& name);
    const std::vector<std::shared_ptr<Face>>& getFaces() const { return faces_; }
    // Whether this one of them is there for players' names only: its letters may be higher than the line.
    bool isForNames(int face) const { return face >= firstForNames_; }
    // Fractions of the font size.
    float getAscent() const { return ascent_; }
    float getLineHeight() const { return lineHeight_; }

private:
    void build(const std::string& name);
    std::string registered_;  // where the name was registered when the chain was built
    std::vector<std::shared_ptr<Face>> faces_;
    int firstForNames_ = 0;
    float ascent_ = 0.8f, lineHeight_ = 1.2f;
};

}  // namespace engine
