#pragma once

#include "engine/input/Input.h"
#include "game/widgets/layout/IResizable.h"

namespace Corvex::Zuzivaz {

// A region of the screen where no drag may run.
class BaseUiPointerDetector : public Engine::Component {
public:
    virtual bool IsUnderPointer(const Engine::Touch& touch) const = 0;

protected:
    float ToScreen(float y) const;   // from its own units to pixels
};

// From its own rectangle down to the screen's lower edge.
class BottomUiPointerDetector : public BaseUiPointerDetector {
public:
    bool IsUnderPointer(const Engine::Touch& touch) const override;
};

// From its own rectangle up to the screen's upper edge. It moves below the notch, and its background grows over it.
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
