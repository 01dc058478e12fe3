#pragma once

#include <algorithm>

#include "engine/scene/Transform.h"

namespace Corvex::Zuzivaz {

// A popup whose panel has something hanging below it, so far down, stands higher where a notch leaves no room for that.
inline void LiftIntoView(Engine::Transform& popup, const Engine::Transform& panel, float below) {
    const float lowest = panel.GetSize().y / 2 - panel.GetAnchoredPosition().y + below;
    popup.SetAnchoredPosition({0, std::max(lowest - popup.GetParent()->GetSize().y / 2, 0.0f)});
}

}  // namespace Corvex::Zuzivaz
