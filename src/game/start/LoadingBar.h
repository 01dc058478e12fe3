#pragma once

#include "engine/graphics/Canvas.h"
#include "engine/graphics/Image.h"
#include "engine/text/Text.h"

namespace Corvex {

// Shows the progress of loading.
class LoadingBar : public Engine::Component {
public:
    float GetFillAmount() const { return fillAmount; }
    void SetFillAmount(float amount) { fillAmount = amount; }   // the bar moves there smoothly
    void ContinueFrom(const LoadingBar& other);                 // then looks the same, so that players don't notice the change

    Engine::Routine FadeIn();
    Engine::Routine FadeOut();

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void OnUpdate() override;

private:
    Engine::Handle<Engine::Image> barImage;
    Engine::Handle<Engine::CanvasGroup> canvasGroup;
    Engine::Handle<Engine::Text> label;
    float startScale = 1;
    float fillAmount = 0;
};

}  // namespace Corvex
