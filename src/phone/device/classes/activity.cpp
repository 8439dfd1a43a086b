#include "phone/device/classes/classes.h"
#include "phone/device/phone.h"

namespace phone::device {

void defineClasses(Phone& phone, assets::Storage storage) {
    defineActivityClasses(phone, storage);
    defineHandlerClasses(phone);
    defineHelperClasses(phone);
    definePlatformClass(phone);
    defineSmallServiceClasses(phone);
    defineNotificationClass(phone);
    defineWebViewClasses(phone);
    defineMoviePlayerClasses(phone);
    defineLocationClass(phone);
    defineGameServiceClass(phone);
    defineTwitterClass(phone);
    definePaymentClass(phone);
}

java::Ref activity(java::Machine& machine) {
    return std::make_shared<java::Object>(machine.define("android/app/Activity"));
}

void defineActivityClasses(Phone& phone, assets::Storage storage) {
    const java::Ref manager = assets::createManager(phone.machine, phone.profile.assets, storage);
    const java::Ref files = std::make_shared<java::Object>(phone.machine.define("java/io/File"));
    phone.machine.define("android/app/Activity")
        .method("getAssets", "()Landroid/content/res/AssetManager;", [manager] { return manager; })
        .method("getFilesDir", "()Ljava/io/File;", [files] { return files; });
    phone.machine.define("java/io/File").method("getAbsolutePath", "()Ljava/lang/String;", [&phone] {
        return java::Text(phone.profile.files().string());
    });
}

}  // namespace phone::device
