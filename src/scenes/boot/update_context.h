// Leads the player to the app's page in the store, and tells who asked what the phone made of it.
#pragma once

#include "framework/media/bridge/phone_services.h"

class UpdateContext {
public:
    UpdateContext() = delete;

    // The result may come on any thread; null doesn't care for it.
    static void startUpdate(void (*onResult)(int result) = nullptr) {
        setCallbackForCheckUpdate(onResult);
        execUpdate("", "");
    }
};
