#include "play/stage/style.h"

#include <algorithm>
#include <memory>

#include "engine/base/services.h"
#include "phone/audio/audio.h"
#include "phone/device/phone.h"

namespace stage {

using namespace engine;

namespace {

constexpr const char* kTapSound = "stage_tap.ogg";

// Creates the picture for one state of a button: a stretched background with a caption. `lift` is the height
// of the caption above the centre; pressed buttons use a smaller value.
Node* face(const std::string& picture, const std::string& caption, const Size& size, float lift) {
    Node* const face = Node::create();
    face->setContentSize(size);
    face->addChild(stretched(picture, size));
    TextLabel* const words = text(caption, size.height > 38 ? 16.0f : 14.0f, kWhite);
    words->setPosition(size.width / 2, size.height / 2 + lift);
    words->setScale(std::min(1.0f, (size.width - 16) / std::max(words->getContentSize().width, 1.0f)));
    face->addChild(words);
    return face;
}

class SoundingButton : public MenuItemSprite {
public:
    void activate() override {
        if (isEnabled()) playSound(kTapSound);
        MenuItemSprite::activate();
    }
};

class SoundingToggle : public MenuItemToggle {
public:
    void activate() override {
        if (isEnabled()) playSound(kTapSound);
        MenuItemToggle::activate();
    }
};

}  // namespace

std::string translate(const Words& words) {
    return getCurrentLanguage() == kLanguageThai ? words.thai : words.english;
}

TextLabel* text(const std::string& words, float size, Color color, float width, TextAlignment alignment) {
    TextLabel* const label = TextLabel::create(words, TextLabel::kDefaultFont, size, {width, 0}, alignment);
    label->setColor(color);
    return label;
}

NinePartSprite* stretched(const std::string& picture, const Size& size) {
    NinePartSprite* sprite = NinePartSprite::create(picture);
    if (!sprite) sprite = NinePartSprite::create();
    sprite->setAnchorPoint({0, 0});
    sprite->setContentSize(size);
    return sprite;
}

MenuItemSprite* button(const std::string& caption, const Size& size, MenuItem::Handler handler,
                       ButtonStyle style) {
    const std::string picture = style == ButtonStyle::Strong ? "stage_button" : "stage_button_calm";
    return createWith<SoundingButton>([&](SoundingButton& button) {
        return button.initWithSprites(face(picture + ".png", caption, size, 1),
                                      face(picture + "_pressed.png", caption, size, -1.5f),
                                      face("stage_button_off.png", caption, size, 1), handler);
    });
}

MenuItemToggle* onOff(bool on, MenuItem::Handler handler) {
    const auto state = [](const char* picture) { return MenuItemImage::create(picture, picture); };
    return createWith<SoundingToggle>([&](SoundingToggle& toggle) {
        if (!toggle.initWithItems({state("stage_off.png"), state("stage_on.png")}, handler)) return false;
        toggle.setSelectedIndex(on ? 1 : 0);
        return true;
    });
}

Menu* menu(const std::vector<MenuItem*>& items) {
    Menu* const menu = Menu::create(items);
    menu->setPosition(0, 0);
    return menu;
}

void playSound(const std::string& name) {
    // Keep each sound alive until it has finished. If too many are playing, remove the oldest one.
    static std::vector<std::unique_ptr<phone::audio::Player>> playing;
    constexpr std::size_t kMaxPlaying = 6;
    phone::audio::Output* const output = phone::audio::output();
    const phone::device::Phone* const phone = phone::device::Phone::current();
    if (!output || !phone) return;
    std::erase_if(playing,
                  [](const auto& player) { return player->state() != phone::audio::PlayState::playing; });
    if (playing.size() >= kMaxPlaying) playing.erase(playing.begin());
    if (auto player = output->create(phone::audio::FileSource{phone->profile.assets / name})) {
        player->setState(phone::audio::PlayState::playing);
        playing.push_back(std::move(player));
    }
}

}  // namespace stage
