// The stage: a test scene whose pages try out the building blocks of the game. The game itself never opens
// it; see on_stage.h.
#pragma once

#include <cstddef>

#include "app/scene/qv_scene.h"
#include "play/stage/page.h"

namespace stage {

// The frame around a page: the background, the title, the buttons for the previous and the next page, and the
// back key.
class Stage : public tamselBase::QVScene<Stage> {
public:
    enum class From { Nowhere, Left, Right };
    // Replaces the running scene with the stage, showing this page. The page slides in from the side given by
    // `from`.
    static void open(std::size_t page, From from = From::Nowhere);
    // Recreates the current page after a change of language.
    static void reopen();

    std::size_t getPageNumber() const { return number_; }
    void initScene() override;
    void callBackForApplicationDidEnterBackground() override;
    void callBackForApplicationWillEnterForeground() override;
    void keyBackClicked() override;

private:
    engine::MenuItem* arrow(bool forward);
    void showPrevious(engine::Object*);
    void showNext(engine::Object*);
    void leave(class Dialog* dialog);

    // The next page to create, and the side from which it slides in.
    static inline std::size_t s_page = 0;
    static inline From s_from = From::Nowhere;

    std::size_t number_ = 0;
};

}  // namespace stage
