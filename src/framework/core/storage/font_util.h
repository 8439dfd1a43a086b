// Text measurement for layouts. The actual measuring function is platform code, which is registered with
// `setMeasurer` at start-up.
#pragma once

namespace tamselBase {

class QVFontUtil {
public:
    class ImpFontUtil {
    public:
        virtual ~ImpFontUtil() = default;
        // Measures the text in pixels. Sets `length` to the number of characters that fit into `maxWidth`.
        // Returns false if the text can't be measured.
        virtual bool getDrawSize(float& width, float& height, unsigned& length, const char* text,
                                 const char* font, float size, float maxWidth) = 0;
    };

    // Creates the instance on the first call.
    static ImpFontUtil* getImp();

private:
    static ImpFontUtil* m_pImp;
};

class QVFontUtil_Android : public QVFontUtil::ImpFontUtil {
public:
    using Measurer = bool (*)(float* width, float* height, unsigned* length, const char* text,
                              const char* font, float size, float maxWidth);

    static void setMeasurer(Measurer measurer);

    bool getDrawSize(float& width, float& height, unsigned& length, const char* text, const char* font,
                     float size, float maxWidth) override;
};

}  // namespace tamselBase
