// Textures and their cache. Pictures come by bare name through the file source; a missing one is one log line
// and the null that callers rely on. Only hits are remembered, since archives with more pictures may be
// attached later. After a lost GL context every live texture, drawn ones included, gets its content back.
#pragma once

#include <functional>
#include <memory>
#include <string>
#include <unordered_map>

#include "engine/base/callback.h"
#include "engine/base/geometry.h"
#include "engine/draw/gl_state.h"
#include "engine/draw/image.h"

namespace engine {

// Picture pixels for each design point.
float getContentScaleFactor();
void setContentScaleFactor(float factor);

class Texture : public Object {
public:
    Texture();
    ~Texture() override;

    // Uploads the picture and keeps what is needed to upload it again after a lost context.
    bool initWithImage(Image image);
    // An empty texture to draw into.
    bool initWithPixelSize(int width, int height);
    // New content of any size under the same identity.
    void replaceImage(Image image);

    GLuint getName() const { return name_; }
    // What it was last cached under, also when the cache has let go of it; else "".
    const std::string& getKey() const { return key_; }
    int getPixelsWide() const { return width_; }
    int getPixelsHigh() const { return height_; }
    Size getContentSize() const;  // points
    Size getContentSizeInPixels() const { return {float(width_), float(height_)}; }
    bool hasPremultipliedAlpha() const { return premultiplied_; }
    int bitsPerPixel() const { return 32; }
    // What a sprite with this texture blends with unless told otherwise.
    BlendFunction defaultBlend() const { return premultiplied_ ? kBlendPremultiplied : BlendFunction(); }

    // Who can make the content anew (a file, a text) sets this and saves the copy in memory; it calls
    // `replaceImage`.
    void setRestorer(std::function<void(Texture&)> restorer);
    // Reads the content back and restores from that: what it came from may be gone when it is needed.
    void storeContentCopy();
    // After a lost context, for all live textures.
    static void restoreAll();

private:
    friend class TextureCache;
    void upload(const Image& image);

    GLuint name_ = 0;
    std::string key_;
    int width_ = 0, height_ = 0;
    bool premultiplied_ = false;
    Image contentCopy_;
    std::function<void(Texture&)> restorer_;
    std::size_t index_;  // in the list of live textures
};

class TextureCache {
public:
    using Loaded = Callback<void(Object* texture)>;
    static TextureCache& shared();

    // By picture name, full path or the key it was added under; null when it was never loaded.
    Texture* textureForKey(const std::string& key);
    // The cached one, or loaded now; null when there is no such picture or it can't be decoded.
    Texture* addImage(const std::string& name);
    // A drawn picture under a key of one's own (an existing one is returned as it is), or without: then it
    // lives as long as somebody uses it.
    Texture* addImage(Image image, const std::string& key);
    void addTexture(Texture* texture, const std::string& key);
    // Reads and decodes on a worker thread; `loaded` comes from `callLoadedCallbacks`, once for each request,
    // also for a cached picture, and with null for one that can't be loaded. It may ask for the next one.
    void addImageAsync(const std::string& name, Loaded loaded);
    // Answers, in their order, the requests whose pictures are there, with those that the answers make; the
    // director calls it at the start of each frame.
    void callLoadedCallbacks();

    // Live sprites keep their texture; the next request loads again.
    void removeTextureForKey(const std::string& key);
    void removeTexture(Texture* texture);
    void removeAllTextures();

    std::size_t count() const { return textures_.size(); }
    // Sum of bits x width x height / 8.
    std::size_t totalBytes() const;

    ~TextureCache();

private:
    TextureCache();
    struct Worker;
    using Entries = std::unordered_map<std::string, Ref<Texture>>;
    Entries::iterator find(const std::string& key);
    Texture* addToCache(const Ref<Texture>& texture, const std::string& key);
    Texture* cachePicture(Image image, const std::string& name, const std::string& path);
    Entries textures_;
    std::unique_ptr<Worker> worker_;
};

}  // namespace engine
