// Pages that try everything the game is made of. No way leads here from the game (on_stage.h).
#pragma once

#include <cstddef>

#include "app/scene/qv_scene.h"
#include "play/stage/page.h"

namespace stage {

// The screen around a page: background, title, the buttons that turn the pages, the back key.
class Stage : public tamselBase::QVScene<Stage> {
public:
    enum class From { Nowhere, Left, Right };
    // Takes the place of the running scene; `from` is the side from which the page slides in.
    static void open(std::size_t page, From from = From::Nowhere);
    // The same page anew, after a change of the language.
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

    // Of the one that is built next.
    static inline std::size_t s_page = 0;
    static inline From s_from = From::Nowhere;

    std::size_t number_ = 0;
};

}  // namespace stage
