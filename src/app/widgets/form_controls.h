// The fields and buttons of forms: pictures that are stretched to a size. Without its picture a control is
// unseen, and works.
#pragma once

#include "app/widgets/screen.h"
#include "engine/ui/control_events.h"
#include "engine/ui/edit_box.h"

struct ControlStyle {
    const char* picture;
    engine::Size size;
    engine::ControlEvent event = engine::kControlTouchUpInside;  // on which a button acts
};

void addFormButton(engine::Node* parent, const ControlStyle& style, engine::ControlHandler handler,
                   const screen::Placement& placement);
// Written in black; its return key says "done".
engine::EditBox* addFormField(engine::Node* parent, const ControlStyle& style, engine::EditBoxInputMode mode,
                              const screen::Placement& placement);

// The frame around a group of fields or figures, in a layer as wide as the window.
engine::Layer* createFormFrame(float height);
