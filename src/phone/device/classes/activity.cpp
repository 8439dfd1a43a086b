#include "phone/device/classes/classes.h"
#include "phone/device/phone.h"

namespace phone::device {

void define_classes(Phone& phone, assets::Storage storage) {
    define_activity(phone, storage);
    define_handler(phone);
    define_helper(phone);
    define_platform_facts(phone);
    define_small_services(phone);
    define_notifications(phone);
    define_web_views(phone);
    define_movie_player(phone);
    define_location(phone);
    define_game_service(phone);
    define_twitter(phone);
    define_payment(phone);
}

java::Ref activity(java::Machine& machine) {
    return std::make_shared<java::Object>(machine.define("android/app/Activity"));
}

void define_activity(Phone& phone, assets::Storage storage) {
    const java::Ref manager = assets::create_manager(phone.machine, phone.profile.assets, storage);
    const java::Ref files = std::make_shared<java::Object>(phone.machine.define("java/io/File"));
    phone.machine.define("android/app/Activity")
        .method("getAssets", "()Landroid/content/res/AssetManager;", [manager] { return manager; })
        .method("getFilesDir", "()Ljava/io/File;", [files] { return files; });
    phone.machine.define("java/io/File").method("getAbsolutePath", "()Ljava/lang/String;", [&phone] {
        return java::Text(phone.profile.files().string());
    });
}

}  // namespace phone::device
