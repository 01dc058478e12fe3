#pragma once

#include "engine/graphics/Canvas.h"
#include "engine/graphics/Image.h"

namespace Corvex {

// How far loading has come. It appears once there is something to show, and goes when nothing is left.
class LoadingBar : public Engine::Component {
public:
    float GetFillAmount() const { return fillAmount; }
    void SetFillAmount(float amount) { fillAmount = amount; }   // which it reaches in a moment
    void GoOnFrom(const LoadingBar& other);

    Engine::Routine FadeIn();
    Engine::Routine FadeOut();

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void OnUpdate() override;

private:
    Engine::Handle<Engine::Image> barImage;
    Engine::Handle<Engine::CanvasGroup> canvasGroup;
    float startScale = 1;
    float fillAmount = 0;
};

}  // namespace Corvex
