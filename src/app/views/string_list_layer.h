// A full-screen popup with a title and a scrollable list of text lines. It doesn't lock the screen below. The
// close button removes it.
#pragma once

#include <functional>
#include <string>
#include <vector>

#include "engine/scene/layer.h"

class StringListLayer : public engine::ColorLayer {
public:
    static StringListLayer* create(const std::string& title, const std::vector<std::string>& strings);
    bool init() override;

    // Sets the callback that runs just before the layer is removed. The target isn't retained.
    void setCloseCallback(std::function<void(engine::Object* layer)> handler) {
        onClose_ = std::move(handler);
    }
    template <class Target, class Owner>
    void setCloseCallback(Target* target, void (Owner::*function)(engine::Object*)) {
        onClose_ = engine::Callback<void(engine::Object*)>(target, function);
    }

private:
    void setup(const std::string& title, const std::vector<std::string>& strings);
    void createParts_ListView(const std::vector<std::string>& strings, float height);
    void createParts_Title(const std::string& title);
    void createParts_CloseButton();
    void pushCloseButton(engine::Object* sender);

    std::function<void(engine::Object*)> onClose_;
};
