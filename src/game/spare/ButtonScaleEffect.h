#pragma once

#include "engine/input/Input.h"
#include "engine/ui/Selectable.h"
#include "game/foundation/commands/CommandDelegate.h"

namespace Corvex::Zuzivaz {

// Shrinks a part of a control while the control is pressed, and lets the part spring back afterwards. Buttons already do
// this with their `pressedPart`, or with their whole object. If you add this component to a Button, set the button's
// pressedScale to 1.
class ButtonScaleEffect : public Engine::Component, public Engine::IPointerDownHandler, public Engine::IPointerUpHandler,
                          public Engine::IPointerExitHandler, public Engine::IPointerEnterHandler {
public:
    void SetValuesFrom(const ButtonScaleEffect& other);   // copies everything except the bounce's duration and period
    void Clone(const ButtonScaleEffect& other);           // only copies the part and the scale

    const Engine::Handle<Engine::Transform>& GetOverrideTarget() const { return overrideTrans; }
    void SetOverrideTarget(Engine::Handle<Engine::Transform> target);   // scales `target` instead of effectTransform

    void OnPointerDown(const Engine::PointerEvent& event) override;
    void OnPointerUp(const Engine::PointerEvent& event) override;
    void OnPointerExit(const Engine::PointerEvent& event) override { OnPointerUp(event); }
    void OnPointerEnter(const Engine::PointerEvent& event) override;
    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override { SetUp(); }
    void OnDisable() override;

private:
    void SetUp();
    void ScaleTo(Engine::Vector3 scale, double duration, CommandLibrary::CommandEase ease);

    Engine::Handle<Engine::Transform> effectTransform;   // a child or sibling of the control
    Engine::Handle<Engine::Transform> overrideTrans;
    Engine::Handle<Engine::Selectable> selectable;
    Engine::Vector3 baseScale = {1, 1, 1};
    float scaleFactor = 0.9f;
    float bounceBackDuration = 1.2f;
    float bounceBackAmplitude = 1.9f;
    float bounceBackPeriod = 0.2f;
    bool hasCopiedValues = false;
};

}  // namespace Corvex::Zuzivaz
