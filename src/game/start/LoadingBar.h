#pragma once

#include "engine/graphics/Canvas.h"
#include "engine/graphics/Image.h"

namespace Corvex {

// How far loading has come. It appears once there is something to show, and goes when nothing is left.
class LoadingBar : public Engine::Component {
public:
    float GetFillAmount() const { return barImage->GetFillAmount(); }
    void SetFillAmount(float amount) { barImage->SetFillAmount(amount); }

    Engine::Routine FadeIn();
    Engine::Routine FadeOut();

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;

private:
    Engine::Handle<Engine::Image> barImage;
    Engine::Handle<Engine::CanvasGroup> canvasGroup;
    float startScale = 1;
};

}  // namespace Corvex
