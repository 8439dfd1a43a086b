// The phone's keyboard, which is open while an edit box is being edited. The computer's keyboard takes the
// place of an on-screen keyboard.
#pragma once

#include "engine/ui/edit_box.h"
#include "phone/window/surface.h"

namespace phone::window {

class DesktopKeyboard : public engine::Keyboard {
public:
    explicit DesktopKeyboard(const Surface& surface);
    void open(engine::EditBox* box) override;
    void close(engine::EditBox* box) override;

private:
    const Surface& surface_;
};

}  // namespace phone::window
