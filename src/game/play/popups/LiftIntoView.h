#pragma once

#include <algorithm>

#include "engine/scene/Transform.h"

namespace Corvex::Zuzivaz {

// Moves a popup up if the screen is too short for the content below its panel. `below` is the height of that content.
inline void LiftIntoView(Engine::Transform& popup, const Engine::Transform& panel, float below) {
    const float lowest = panel.GetSize().y / 2 - panel.GetAnchoredPosition().y + below;
    popup.SetAnchoredPosition({0, std::max(lowest - popup.GetParent()->GetSize().y / 2, 0.0f)});
}

}  // namespace Corvex::Zuzivaz
