// The registry of the game's fonts, which maps font keys to file paths. Main thread only.
#pragma once

#include <map>
#include <memory>
#include <string>

namespace tamselBase {

class QVFontLoader {
public:
    class IMP {
    public:
        virtual ~IMP() = default;
        // Registers a font, unless the key is already registered. Returns 0, or 0x80000000 if the font wasn't
        // found.
        virtual int load(const char* path, const char* key) = 0;
        // Returns the path of the font, or null if the key isn't registered.
        virtual const char* getTypeface(const char* key) = 0;
        virtual void dispose() = 0;
    };

    static void initialize();
    static void dispose();
    // Returns null before `initialize` and after `dispose`.
    static IMP* getImp();

private:
    static std::unique_ptr<QVFontLoader> m_spInstance;
    std::unique_ptr<IMP> imp_;
};

class QVFontLoader_Android : public QVFontLoader::IMP {
public:
    int load(const char* path, const char* key) override;
    const char* getTypeface(const char* key) override;
    void dispose() override;

    // Finds and registers a font. Fonts with an "NTY://" name are extracted from their archive. Other fonts
    // are looked up by path, then in the cache folder. As a last resort, a font is joined from the parts of a
    // split file.
    int lookupLocalFont(const char* path, const char* key);
    int registerFontKey(const char* path, const char* key);

private:
    std::map<std::string, std::string> paths_;  // file paths by font key
};

}  // namespace tamselBase
