// A fake phone with the app's assets in a temporary folder.
#pragma once

#include <memory>

#include "framework/core/platform/android_platform.h"
#include "phone/assets/asset_manager.h"
#include "phone/java/java_vm.h"
#include "support/temporary_folder.h"

class PhoneWithAssets {
public:
    void start() {
        using namespace phone::java;
        machine.define("jp/co/kolvan/tamsel/lib/IndependenceException");
        machine.define("jp/co/kolvan/tamsel/lib/IndependenceCrasher")
            .staticMethod("crash", "(Ljava/lang/String;)V", [](Text) {});
        machine.define("jp/co/kolvan/tamsel/lib/QVJNIHelper")
            .staticMethod("setContext", "(Landroid/app/Activity;)V", [](Ref) {});
        const Ref file = std::make_shared<Object>(
            machine.define("java/io/File").method("getAbsolutePath", "()Ljava/lang/String;", [this] {
                return Text(assets.path());
            }));
        const Ref manager = phone::assets::createManager(machine, assets.path());
        const Ref activity = std::make_shared<Object>(
            machine.define("android/app/Activity")
                .method("getAssets", "()Landroid/content/res/AssetManager;", [manager] { return manager; })
                .method("getFilesDir", "()Ljava/io/File;", [file] { return file; }));
        machine.attach();
        QV_android_init(machine.vm(), machine.newLocal(activity), {[] {}, [] {}});
    }
    ~PhoneWithAssets() {
        QV_android_terminate();
        QV_android_init(nullptr, nullptr, {});
    }

    TemporaryFolder assets;

private:
    phone::java::Machine machine;
};
