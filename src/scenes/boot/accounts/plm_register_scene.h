// The layer over the title on which a player makes a new account at the publisher's platform.
#pragma once

#include "scenes/boot/accounts/plm_account_layer.h"

class PlmRegisterForm;

class PlmRegisterScene : public PlmAccountLayer {
public:
    static constexpr int kCancelled = 1002;

    PlmRegisterScene();

private:
    void initScene() override;
    void submitConvertForm() override;
    void successConvert(JSON::Value reply) override;

    PlmRegisterForm* fields_ = nullptr;  // its child
    std::string username_, password_;    // as they were sent
};
