#include "game/spare/ButtonScaleEffect.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/foundation/commands/Commands.h"
#include "game/foundation/logging/Assert.h"
#include "game/widgets/input/ButtonBlockManager.h"

namespace Corvex::Zuzivaz {

using Assertions::Assert;
using CommandLibrary::Commands;
using CommandLibrary::Ease;

REGISTER_COMPONENT(ButtonScaleEffect)

namespace {

constexpr double pressDuration = 0.1;

}  // namespace

void ButtonScaleEffect::Describe(Engine::Fields& fields) {
    LIST_FIELDS(fields, effectTransform, scaleFactor, bounceBackDuration, bounceBackAmplitude, bounceBackPeriod);
}

// Buttons shrink a little while the player presses them, and then bounce back. Prepares this effect. It changes only a part of the
// button (`effectTransform`), and not the button itself.
void ButtonScaleEffect::SetUp() {
    if (hasCopiedValues || !effectTransform) return;   // the button from which they were copied has already prepared them
    Assert::IsTrue(effectTransform != &GetTransform(),
                   "Scale effect cannot be applied to button transform. Select child or sibling (NOT parent)");
    selectable = GetComponent<Engine::Selectable>();
    ASSERT_PRESENT(selectable);
    baseScale = effectTransform->GetLocalScale();
    bounceBackAmplitude /= scaleFactor * scaleFactor;   // parts that shrink more also bounce more
}

// Lets this control scale the same part as `other`, in the same way.
void ButtonScaleEffect::SetValuesFrom(const ButtonScaleEffect& other) {
    effectTransform = other.effectTransform;
    selectable = other.selectable;
    baseScale = other.baseScale;
    scaleFactor = other.scaleFactor;
    bounceBackAmplitude = other.bounceBackAmplitude;
    hasCopiedValues = true;   // SetUp() must not change them again
}

void ButtonScaleEffect::Clone(const ButtonScaleEffect& other) {
    effectTransform = other.effectTransform;
    scaleFactor = other.scaleFactor;
    SetUp();
}

void ButtonScaleEffect::SetOverrideTarget(Engine::Handle<Engine::Transform> target) {
    overrideTrans = target;
    StopAllRoutines();
}

void ButtonScaleEffect::OnPointerDown(const Engine::PointerEvent&) {
    if (!selectable || !selectable->IsInteractable() || !selectable->IsEnabled()) return;
    if (!ButtonBlockManager::GetButtonsBlocked()) ScaleTo(baseScale * scaleFactor, pressDuration, Ease::OutSin());
}

void ButtonScaleEffect::OnPointerUp(const Engine::PointerEvent& event) {
    if (event.pressed != &GetObject()) return;
    ScaleTo(baseScale, bounceBackDuration, Ease::OutEase(Ease::Elastic(bounceBackAmplitude, bounceBackPeriod)));
}

void ButtonScaleEffect::OnPointerEnter(const Engine::PointerEvent& event) {
    if (event.pressed == &GetObject()) OnPointerDown(event);
}

// Buttons shrink a little while the player presses them, and then bounce back. Starts one of these two animations.
void ButtonScaleEffect::ScaleTo(Engine::Vector3 scale, double duration, CommandLibrary::CommandEase ease) {
    // The template chooses the part of the button that shrinks (`effectTransform`). SetOverrideTarget() can replace it.
    const auto target = overrideTrans ? overrideTrans : effectTransform;
    if (!target) return;
    StopAllRoutines();   // the previous animation may still run
    // "Unscaled" means real time: the animation also runs while the game's time is stopped.
    Commands::RunOnUnscaled(Commands::ScaleTo(target, scale, duration, std::move(ease)), *this);
}

void ButtonScaleEffect::OnDisable() {
    StopAllRoutines();
    if (effectTransform) effectTransform->SetLocalScale(baseScale);
}

}  // namespace Corvex::Zuzivaz
