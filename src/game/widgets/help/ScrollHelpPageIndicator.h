#pragma once

#include "engine/graphics/Image.h"

namespace Corvex {

// A dot below the help pages. Lights up while its page is visible.
class ScrollHelpPageIndicator : public Engine::Component {
public:
    void ShowActive() { FadeTo(1); }
    void ShowDisactive() { FadeTo(0); }
    Engine::Transform& GetRectTransform() const { return *rectTransform; }

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;

private:
    void FadeTo(float alpha);

    Engine::Handle<Engine::Image> activeImg;
    Engine::Handle<Engine::Transform> rectTransform;
    float showUpTime = 0.5f;
    float targetAlpha = -1;         // -1 before the first fade
    Engine::RunningRoutine fade;
};

}  // namespace Corvex
