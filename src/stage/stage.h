// What the program shows until the game's first scene takes the place: pages that try everything the game is
// made of.
#pragma once

#include <cstddef>

#include "engine/scene/scene.h"
#include "stage/page.h"

namespace stage {

// The screen around a page: background, title, the buttons that turn the pages, the back key.
class Stage : public engine::Layer {
public:
    enum class From { Nowhere, Left, Right };
    // Takes the place of the running scene; `from` is the side from which the page slides in.
    static void open(std::size_t page, From from = From::Nowhere);
    // The same page anew, after a change of the language.
    static void reopen();

    std::size_t getPageNumber() const { return number_; }
    void keyBackClicked() override;

private:
    bool build(std::size_t page, From from);
    engine::MenuItem* arrow(bool forward);
    void showPrevious(engine::Object*);
    void showNext(engine::Object*);
    void leave(class Dialog* dialog);

    std::size_t number_ = 0;
};

}  // namespace stage
