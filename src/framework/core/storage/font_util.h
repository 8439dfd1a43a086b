// Measures how large a text is drawn in a font. The layouts ask here; the bridge to the phone's Java part
// does the measuring and says so with setMeasurer when it starts.
#pragma once

namespace tamselBase {

class QVFontUtil {
public:
    class ImpFontUtil {
    public:
        virtual ~ImpFontUtil() = default;
        // Width and height in pixels, length in characters that fit into maxWidth. False when not measured.
        virtual bool getDrawSize(float& width, float& height, unsigned& length, const char* text,
                                 const char* font, float size, float maxWidth) = 0;
    };

    // Made on first use.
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
