#include "game/widgets/motion/InterfaceTransition.h"

#include "engine/core/Clock.h"
#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/foundation/commands/Commands.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/foundation/hub/MainThreadDispatcher.h"
#include "game/foundation/logging/Assert.h"
#include "game/tutorials/FTUEManager.h"

namespace Corvex::Zuzivaz {

using Assertions::Assert;
using CommandLibrary::CommandDelegate;
using CommandLibrary::CommandList;
using CommandLibrary::Commands;
using CommandLibrary::Ease;
using Engine::RectTransform;
using Engine::Vector2;

REGISTER_COMPONENT(InterfaceTransition)
REGISTER_COMPONENT(InterfaceTransitionButton)

void InterfaceTransition::Transition::Describe(Engine::Fields& fields) {
    AUTHORED(fields, transform, moveVector, manualOverrideMoveVector);
}

Vector2 InterfaceTransition::Transition::GetEnd(bool manual) const {
    const bool hasManualPosition = manual && manualOverrideMoveVector != Vector2(0);
    return startVector - (hasManualPosition ? manualOverrideMoveVector : moveVector);
}

void InterfaceTransition::Describe(Engine::Fields& fields) {
    AUTHORED(fields, transitionsList, handleActivation, isTransitedIn, duration);
}

// Register() waits until all parts have their final positions. It runs on the dispatcher, because
// this object may be inactive by then.
void InterfaceTransition::OnStart() {
    DataFramework::Get<MainThreadDispatcher>()->StartRoutine(Register(isTransitedIn));
    if (handleActivation && !isTransitedIn) GetObject().SetActive(false);
}

Engine::Routine InterfaceTransition::Register(bool startsIn) {
    co_await Engine::NextFrame{};
    co_await Engine::NextFrame{};
    if (IsDestroyed()) co_return;
    for (Transition& each : transitionsList) {
        const Vector2 authored = each.transform->GetAnchoredPosition() + (startsIn ? Vector2(0) : each.moveVector);
        const bool hasChanged = isTransitedIn != startsIn || each.isMoved;   // since OnStart(), which ran two frames ago
        if (!each.isMoved) each.startVector = authored;
        if (hasChanged) {
            each.transform->SetAnchoredPosition(isTransitedIn ? each.startVector : each.GetEnd(isManuallyTransited));
        }
    }
    isInited = true;
}

void InterfaceTransition::OnUpdate() { transitionQueue.Update(Engine::Clock::GetDelta()); }

void InterfaceTransition::SetTransitedIn(bool isIn) {
    isTransitedIn = isIn;
    onTransitionChanged(isIn);
}

void InterfaceTransition::TransitionAllIn() {
    if (isTransitedIn) return;
    transitionQueue.RunToEnd();
    if (handleActivation) {
        GetObject().SetActive(true);
        transitionQueue.Enqueue(Commands::WaitForFrames(1));
    }
    Assert::IsTrue(GetObject().IsActive());
    SetTransitedIn(true);
    isManuallyTransited = false;
    CommandList slides;
    for (const Transition& each : GetRegistered()) slides.push_back(TransiteIn(each.transform));
    transitionQueue.Enqueue(Commands::Parallel(std::move(slides)));
}

void InterfaceTransition::TransitionAllOut(bool immediately, bool manual) {
    if (!isTransitedIn) {
        if (isManuallyTransited) MoveOnOut(immediately);
        return;
    }
    Assert::IsTrue(GetObject().IsActive());
    SetTransitedIn(false);
    isManuallyTransited = manual;
    transitionQueue.RunToEnd();
    if (immediately) {
        PutAllOut(manual);
    } else {
        transitionQueue.Enqueue(SlideAllOut(manual));
    }
    transitionQueue.Enqueue(Commands::Do([this] {
        if (handleActivation) GetObject().SetActive(false);
    }));
}

// Moves all parts to their normal position outside of the screen. Parts that the player has hidden may have a different
// position there.
void InterfaceTransition::MoveOnOut(bool immediately) {
    if (immediately) {
        PutAllOut(false);
    } else {
        Commands::RunOn(SlideAllOut(false), *this);
    }
    isManuallyTransited = false;
}

void InterfaceTransition::PutAllOut(bool manual) {
    for (const Transition& each : GetRegistered()) each.transform->SetAnchoredPosition(each.GetEnd(manual));
}

CommandDelegate InterfaceTransition::SlideAllOut(bool manual) {
    CommandList slides;
    for (const Transition& each : GetRegistered()) slides.push_back(TransiteOut(each.transform, manual));
    return Commands::Parallel(std::move(slides));
}

std::span<const InterfaceTransition::Transition> InterfaceTransition::GetRegistered() const {
    return isInited ? std::span(transitionsList) : std::span<const Transition>();
}

const InterfaceTransition::Transition* InterfaceTransition::Find(const Part& part) const {
    const auto registered = GetRegistered();
    const auto found = std::ranges::find(registered, part, &Transition::transform);
    if (found != registered.end()) return &*found;
    Engine::Log::Warning("{} is not a member of {}", part ? part->GetName() : "nothing", GetName());
    return nullptr;
}

CommandDelegate InterfaceTransition::TransiteIn(const Part& part) {
    const Transition* found = Find(part);
    return found ? Slide(part, found->startVector, Ease::OutHermite(0, 1)) : Commands::None();
}

CommandDelegate InterfaceTransition::TransiteOut(const Part& part, bool manual) {
    const Transition* found = Find(part);
    return found ? Slide(part, found->GetEnd(manual), Ease::InHermite(0, 1)) : Commands::None();
}

CommandDelegate InterfaceTransition::Slide(const Part& part, Vector2 end, CommandLibrary::CommandEase ease) {
    const CommandLibrary::Ref place(part, &RectTransform::GetAnchoredPosition, &RectTransform::SetAnchoredPosition);
    return Commands::ChangeTo(place, end, duration, std::move(ease));
}

void InterfaceTransition::UpdateTransition(const Part& part, Vector2 endPos) {
    const auto found = std::ranges::find(transitionsList, part, &Transition::transform);
    if (found == transitionsList.end()) return;
    found->startVector = endPos;
    found->isMoved = true;
    if (isTransitedIn && isInited) Commands::RunOn(TransiteIn(part), *this);
}

void InterfaceTransitionButton::Describe(Engine::Fields& fields) {
    AUTHORED(fields, button, transitionController, iconImage, showIcon, hideIcon);
}

void InterfaceTransitionButton::OnCreate() {
    Assert::IsNotNull(button, "button");
    Assert::IsNotNull(transitionController, "transitionController");
    Assert::IsNotNull(iconImage, "iconImage");
    Assert::IsNotNull(showIcon, "showIcon");
    Assert::IsNotNull(hideIcon, "hideIcon");
    button->clicked.Add(this, &InterfaceTransitionButton::ToggleTransition);
    transitionController->onTransitionChanged.Add(*this, [this](bool) { ShowIcon(); });
    FTUEManager::GetInstance()->onFTUEStart.Add(this, &InterfaceTransitionButton::EndManualTransition);
}

void InterfaceTransitionButton::ShowIcon() {
    iconImage->SetSprite(transitionController->IsTransitedIn() ? hideIcon : showIcon);
}

void InterfaceTransitionButton::ToggleTransition() {
    if (transitionController->IsTransitedIn()) {
        transitionController->TransitionAllOut(false, true);
    } else {
        transitionController->TransitionAllIn();
    }
}

void InterfaceTransitionButton::EndManualTransition() {
    if (transitionController->IsManuallyTransited()) transitionController->TransitionAllIn();
}

}  // namespace Corvex::Zuzivaz
