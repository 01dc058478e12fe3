#pragma once

#include "engine/graphics/Camera.h"
#include "engine/ui/Button.h"
#include "game/popups/framework/PopupManager.h"
#include "game/widgets/ScreenTest.h"

namespace Corvex::Popup {

// A screen with the popup manager over it. A popup has arrived after a second, and gone after another.
class PopupTest : public ScreenTest {
protected:
    PopupTest() { Wait(0.1); }

    static void Wait(double seconds) {
        for (int i = 0, frames = static_cast<int>(std::lround(seconds * 60)); i < frames; ++i) {
            Engine::World::Get().Step(1.0 / 60);
        }
    }

    // As a player would: on the screen, whatever lies there.
    void TapOn(const PopupBase& popup, std::string_view path) {
        const auto target = popup.GetObject().Find(path);
        ASSERT_TRUE(target) << path;
        const Engine::Transform& place = target->GetTransform();
        const auto center = place.TransformPoint(Engine::Vector3(place.GetRect().GetCenter(), 0));
        Engine::Input::Tap(manager.GetPopupCamera()->WorldToScreen(center));
        Wait(0.05);
    }

    PopupManager& manager = PopupManager::GetInstance();
};

}  // namespace Corvex::Popup
