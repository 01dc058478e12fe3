#pragma once

#include "engine/graphics/Camera.h"
#include "engine/ui/Button.h"
#include "game/Play.h"
#include "game/popups/framework/PopupManager.h"
#include "game/widgets/ScreenTest.h"

namespace Corvex::Popup {

// A screen with the popup manager. Popups take up to a second to open, and up to a second to close.
class PopupTest : public ScreenTest {
protected:
    PopupTest() { Wait(0.1); }

    static void Wait(double seconds) { Play::For(seconds); }

    // Taps the screen where the object at `path` is, even if something else covers it.
    void TapOn(const PopupBase& popup, std::string_view path, Play::Line line = Play::Line::current()) {
        const auto target = popup.GetObject().Find(path);
        if (!target) GTEST_FAIL_AT(line.file_name(), line.line()) << popup.GetTypeName() << " has no " << path;
        Play::Tap(target->GetTransform());
    }

    PopupManager& manager = PopupManager::GetInstance();
};

}  // namespace Corvex::Popup
