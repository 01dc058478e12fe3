#pragma once

#include "engine/graphics/Image.h"

namespace Corvex {

// A dot below the help's pages: it lights up while its page is in view.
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
    float goal = -1;                // -1: none yet
    Engine::RunningRoutine fade;
};

}  // namespace Corvex
