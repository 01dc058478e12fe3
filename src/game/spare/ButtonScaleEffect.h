#pragma once

#include "engine/input/Input.h"
#include "engine/ui/Selectable.h"
#include "game/foundation/commands/CommandDelegate.h"

namespace Corvex::Zuzivaz {

// Shrinks a part of a control while it is pressed, and lets it spring back with some overshoot. For controls whose parts
// move apart; a plain Button moves by itself, so give that a pressedScale of 1.
class ButtonScaleEffect : public Engine::Component, public Engine::IPointerDownHandler, public Engine::IPointerUpHandler,
                          public Engine::IPointerExitHandler, public Engine::IPointerEnterHandler {
public:
    void SetValuesFrom(const ButtonScaleEffect& other);   // ready for use, with its control
    void Clone(const ButtonScaleEffect& other);           // part and scale only

    const Engine::Handle<Engine::Transform>& GetOverrideTarget() const { return overrideTrans; }
    void SetOverrideTarget(Engine::Handle<Engine::Transform> target);   // moves in place of its own part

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
    bool hasCustomValues = false;
};

}  // namespace Corvex::Zuzivaz
