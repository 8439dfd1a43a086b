// The layer over the title on which a player logs in with name and password of the publisher's platform.
#pragma once

#include "scenes/boot/accounts/plm_account_layer.h"

class PlmSigninForm;

class PlmLoginScene : public PlmAccountLayer {
public:
    static constexpr int kCancelled = 1001;

    PlmLoginScene();

private:
    void initScene() override;
    void submitConvertForm() override;
    void successConvert(JSON::Value reply) override;

    PlmSigninForm* fields_ = nullptr;  // its child
    std::string username_, password_;  // as they were sent
};
