// The rows of the gacha's list: an offer for premium points, one for friend points, and the way to the page
// about an event. Each hands its presses to the scene, which holds it.
#pragma once

#include <vector>

#include "app/widgets/screen.h"
#include "scenes/shop/gacha/gacha_info.h"

class GachaScene;

// What the page about an offer is told before it is pushed. GachaTopicScene derives from this.
struct GachaTopicEntrance {
    static inline std::uint64_t mTopicId = 0;
};

class GachaEntry : public engine::Layer {
public:
    // Of the menus: a button that is off for a reason of its own stays off.
    void setButtonEnable(bool enable);
    const std::vector<engine::MenuItem*>& getButtons() const { return buttons_; }

protected:
    enum MenuTag { kSingleTag = 2, kMultiTag = 3 };

    // Makes the row as high as the picture, whose middle stands at that part of the height. Null without it.
    engine::Sprite* addBackground(const std::string& picture, float middle);
    // In a menu of its own. Null without the picture.
    ZQButton* addButton(engine::Node* parent, const std::string& picture, engine::MenuItem::Handler handler,
                        const engine::Point& place, MenuTag tag);

    GachaScene* scene_ = nullptr;

private:
    std::vector<engine::MenuItem*> buttons_;  // descendants
};

class RareGachaLayer : public GachaEntry {
public:
    // Null when the offer's banner or button has not been downloaded.
    static RareGachaLayer* create(const GachaInfo& info, GachaScene* scene);
    engine::MenuItem* getSingleButton() const { return getButtons().front(); }

private:
    bool build();
    void drawOne(engine::Object*);
    void drawTen(engine::Object*);

    GachaInfo info_;
};

// Shows the player's friend points; a draw that they don't pay for is grey, unless it is paid already.
class FriendGachaLayer : public GachaEntry {
public:
    static FriendGachaLayer* create(const GachaInfo& info, GachaScene* scene);
    void deduct(int spent);

private:
    bool build();
    void showBalance();
    void drawOne(engine::Object*);
    void drawTen(engine::Object*);

    GachaInfo info_;
    int pointBalance = 0;
    // Descendants.
    ZQButton *singleButton = nullptr, *multiButton = nullptr;
    ZQLabelTTF* balanceLabel = nullptr;
};

class GachaTopicButton : public GachaEntry {
public:
    static GachaTopicButton* create(std::uint64_t topicId, GachaScene* scene);

private:
    bool build();
    void openTopic(engine::Object*);

    std::uint64_t topicId_ = 0;
};
