#pragma once

#include "engine/input/Input.h"
#include "game/widgets/layout/IResizable.h"

namespace Corvex::Zuzivaz {

// An area of the screen where the player can't drag pages.
class BaseUiPointerDetector : public Engine::Component {
public:
    virtual bool IsUnderPointer(const Engine::Touch& touch) const = 0;

protected:
    float ToScreen(float y) const;   // converts a local coordinate to pixels
};

// The area from the upper edge of this object down to the bottom of the screen.
class BottomUiPointerDetector : public BaseUiPointerDetector {
public:
    bool IsUnderPointer(const Engine::Touch& touch) const override;
};

// The area from the lower edge of this object up to the top of the screen. On narrow screens, moves its object below the notch,
// and extends the background to the top.
class TopUiPointerDetector : public BaseUiPointerDetector, public IResizable {
public:
    bool IsUnderPointer(const Engine::Touch& touch) const override;
    void ResizeUI() override;

    void Describe(Engine::Fields& fields) override;

protected:
    void OnStart() override { StartRoutine(ResizeInNextFrame(*this)); }

private:
    Engine::Handle<Engine::RectTransform> bgRect;
};

}  // namespace Corvex::Zuzivaz
