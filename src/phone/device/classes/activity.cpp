#include "phone/device/classes/classes.h"
#include "phone/device/phone.h"

namespace phone::device {

void defineClasses(Phone& phone, assets::Storage storage) {
    defineActivity(phone, storage);
    defineHandler(phone);
    defineHelper(phone);
    definePlatformFacts(phone);
    defineSmallServices(phone);
    defineNotifications(phone);
    defineWebViews(phone);
    defineMoviePlayer(phone);
    defineLocation(phone);
    defineGameService(phone);
    defineTwitter(phone);
    definePayment(phone);
}

java::Ref activity(java::Machine& machine) {
    return std::make_shared<java::Object>(machine.define("android/app/Activity"));
}

void defineActivity(Phone& phone, assets::Storage storage) {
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
