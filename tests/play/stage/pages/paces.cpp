#include "engine/scene/composed_actions.h"
#include "engine/scene/interval_actions.h"
#include "play/stage/page.h"

namespace stage {
namespace {

using namespace engine;

// A page that compares all easing functions by running the same movement with each of them, side by side.
class PacesPage : public Page {
    void build() override {
        run({"steady", "สม่ำเสมอ"}, [](IntervalAction* move) { return move; });
        run({"starts slowly", "เริ่มช้า"}, [](IntervalAction* move) { return EaseIn::create(move, 3); });
        run({"ends slowly", "จบช้า"}, [](IntervalAction* move) { return EaseOut::create(move, 3); });
        run({"late", "มาสาย"}, EaseExponentialIn::create);
        run({"early", "มาก่อน"}, EaseExponentialOut::create);
        run({"late and early", "สายแล้วก่อน"}, EaseExponentialInOut::create);
        run({"swings", "แกว่ง"}, [](IntervalAction* move) { return EaseElasticOut::create(move, 0.3f); });
        run({"takes a run-up", "ถอยตั้งหลัก"}, EaseBackIn::create);
        run({"goes too far", "เลยไปหน่อย"}, EaseBackOut::create);
        run({"both", "ทั้งสอง"}, EaseBackInOut::create);
    }

    template <class Bend>
    void run(const Words& label, Bend bend) {
        constexpr float kLane = 40, kFrom = 152, kTo = 248, kTime = 1.4f;
        const float y = kHeight - 32 - float(lanes_++) * kLane;
        add(stretched("stage_tile.png", {kWidth - 138, kLane - 8}), 122, y - kLane / 2 + 4);
        TextLabel* const words = text(translate(label), 13, kSoftInk);
        words->setAnchorPoint({0, 0.5f});
        add(words, 18, y);
        Sprite* const star = Sprite::create("stage_star.png");
        if (!star) return;
        star->setScale(0.7f);
        add(star, kFrom, y);
        star->runAction(RepeatForever::create(
            Sequence::create({bend(MoveTo::create(kTime, {kTo, y})), Delay::create(0.5f),
                              bend(MoveTo::create(kTime, {kFrom, y})), Delay::create(0.5f)})));
    }

    int lanes_ = 0;
};

const PageEntry entry{70, {"Paces", "จังหวะ"}, makePage<PacesPage>};

}  // namespace
}  // namespace stage
