#pragma once

#include <functional>

#include "engine/input/Input.h"
#include "game/widgets/input/ButtonTag.h"

namespace Corvex {

// What all controls do with a click: none while buttons are blocked. Others are told to analytics and handled, and then
// all buttons stay blocked for a moment, so that nothing is tapped twice by accident.
void TakeClick(const Engine::Component& control, const Engine::PointerEvent& event, UI::ButtonTag tag,
               const std::function<void()>& handle);

}  // namespace Corvex
