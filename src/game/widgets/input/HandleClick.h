#pragma once

#include <functional>

#include "engine/input/Input.h"
#include "game/widgets/input/ButtonTag.h"

namespace Corvex {

// Handles a click on a control. Does nothing while buttons are blocked. Otherwise reports the click to analytics and calls
// `handle`. Then blocks all buttons for 0.2 seconds, to prevent accidental double taps.
void HandleClick(const Engine::Component& control, const Engine::PointerEvent& event, UI::ButtonTag tag,
                 const std::function<void()>& handle);

}  // namespace Corvex
