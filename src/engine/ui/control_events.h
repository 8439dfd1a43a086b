// Bit flags for the events and states of controls. Events that are passed together are handled in ascending
// order of their values.
#pragma once

#include "engine/base/callback.h"

namespace engine {

using ControlEvent = unsigned;
inline constexpr ControlEvent kControlTouchDown = 1, kControlDragInside = 2, kControlDragOutside = 4,
                              kControlDragEnter = 8, kControlDragExit = 16, kControlTouchUpInside = 32,
                              kControlTouchUpOutside = 64, kControlTouchCancel = 128,
                              kControlValueChanged = 256;
inline constexpr int kControlEventCount = 9;

using ControlState = unsigned;
inline constexpr ControlState kControlStateNormal = 1, kControlStateHighlighted = 2,
                              kControlStateDisabled = 4, kControlStateSelected = 8;

using ControlHandler = Callback<void(Object* sender, ControlEvent events)>;

}  // namespace engine
