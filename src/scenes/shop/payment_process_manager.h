// Keeps purchases until store and server have both finished them.
#pragma once

#include "framework/core/platform/not_built_yet.h"

class PaymentProcessManager {
public:
    static PaymentProcessManager* getInstance() {
        static PaymentProcessManager instance;
        return &instance;
    }

    // At the start: takes up what an earlier run left unfinished.
    void restorePaymentProcess() { NOT_BUILT_YET("restoring unfinished purchases"); }
    // Back in the foreground.
    void resumeBGProcess() { NOT_BUILT_YET("resuming purchases"); }
};
