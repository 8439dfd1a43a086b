// The keyboard of the desk as the phone's keyboard: open while an edit box is being edited.
#pragma once

#include "engine/ui/edit_box.h"
#include "phone/window/glass.h"

namespace phone::window {

class DeskKeyboard : public engine::Keyboard {
public:
    explicit DeskKeyboard(const Glass& glass);
    void open(engine::EditBox* box) override;
    void close(engine::EditBox* box) override;

private:
    const Glass& glass_;
};

}  // namespace phone::window
