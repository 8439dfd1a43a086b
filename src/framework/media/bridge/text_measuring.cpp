#include "framework/media/bridge/text_measuring.h"

#include "framework/core/storage/font_loader.h"
#include "framework/media/bridge/java_call.h"

using namespace tamselBase;

namespace {

// Returns the file path of a registered font. For any other font, returns the name itself.
const char* typefaceOf(const char* fontName) {
    QVFontLoader::IMP* const fonts = fontName ? QVFontLoader::getImp() : nullptr;
    const char* const path = fonts ? fonts->getTypeface(fontName) : nullptr;
    return path ? path : fontName;
}

}  // namespace

bool getDrawSize(float* width, float* height, unsigned* length, const char* text, const char* fontName,
                 float size, float widthLimit) {
    JNIEnv* const environment = Java::environment();
    if (!environment || !text || !fontName) return false;
    const Java::Local measurer(environment, environment->FindClass(Java::pathOf("QVFontUtil").c_str()));
    const jmethodID measure =
        measurer
            ? environment->GetStaticMethodID(
                  measurer.get(), "getDrawSize",
                  "(Ljava/lang/String;Ljava/lang/String;FF)Ljp/co/kolvan/tamsel/lib/QVFontUtil$TextProperty;")
            : nullptr;
    if (!measure) return false;

    const Java::Argument<const char*> javaText(environment, text), font(environment, typefaceOf(fontName));
    const Java::Local found(
        environment, environment->CallStaticObjectMethod(measurer.get(), measure, javaText.get(), font.get(),
                                                         size, widthLimit));
    if (!found) return false;
    const Java::Local type(environment, environment->GetObjectClass(found.get()));
    const jfieldID fields[] = {environment->GetFieldID(type.get(), "m_width", "I"),
                               environment->GetFieldID(type.get(), "m_height", "I"),
                               environment->GetFieldID(type.get(), "m_stringLength", "I")};
    if (!fields[0] || !fields[1] || !fields[2]) return false;
    *width = static_cast<float>(environment->GetIntField(found.get(), fields[0]));
    *height = static_cast<float>(environment->GetIntField(found.get(), fields[1]));
    *length = static_cast<unsigned>(environment->GetIntField(found.get(), fields[2]));
    return true;
}
