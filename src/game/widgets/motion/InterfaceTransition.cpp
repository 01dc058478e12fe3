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
    LIST_FIELDS(fields, transform, moveVector, manualOverrideMoveVector);
}

Vector2 InterfaceTransition::Transition::GetOutsidePosition(bool manual) const {
    const bool hasOwnPosition = manual && manualOverrideMoveVector != Vector2(0);
    return insidePosition - (hasOwnPosition ? manualOverrideMoveVector : moveVector);
}

void InterfaceTransition::Describe(Engine::Fields& fields) {
    fields("handleActivation", isOnlyActiveWhileShown);
    LIST_FIELDS(fields, duration);
    fields("transitionsList", parts);
    fields("isTransitedIn", isShown);
}

// StorePositions() waits until all parts have their final positions. It runs on the dispatcher, because
// this object may be inactive by then.
void InterfaceTransition::OnStart() {
    DataFramework::Get<MainThreadDispatcher>()->StartRoutine(StorePositions(isShown));
    if (isOnlyActiveWhileShown && !isShown) GetObject().SetActive(false);
}

// Finds out where the parts of the interface belong on the screen. They are created either there (`startsInside`), or outside of
// the screen, where they are hidden. `moveVector` leads from outside to the position on the screen.
Engine::Routine InterfaceTransition::StorePositions(bool startsInside) {
    // The layout needs two frames until the positions are final.
    co_await Engine::NextFrame{};
    co_await Engine::NextFrame{};
    if (IsDestroyed()) co_return;
    const bool wasShownOrHidden = isShown != startsInside;   // during these two frames, when the parts couldn't move yet
    for (Transition& part : parts) {
        if (!part.hasNewPosition) {   // otherwise, UpdateTransition() has already set `insidePosition`
            const Vector2 position = part.transform->GetAnchoredPosition();
            part.insidePosition = startsInside ? position : position + part.moveVector;
        }
        const bool mustMove = wasShownOrHidden || part.hasNewPosition;
        if (!mustMove) continue;
        const Vector2 outsidePosition = part.GetOutsidePosition(isHiddenByPlayer);
        part.transform->SetAnchoredPosition(isShown ? part.insidePosition : outsidePosition);
    }
    isReady = true;
}

void InterfaceTransition::OnUpdate() { transitionQueue.Update(Engine::Clock::GetDelta()); }

void InterfaceTransition::SetShown(bool isIn) {
    isShown = isIn;
    onTransitionChanged(isIn);
}

// Slides all parts of the interface onto the screen, unless they are there already.
void InterfaceTransition::ShowAll() {
    if (isShown) return;
    transitionQueue.RunToEnd();     // the parts may still be sliding out
    if (isOnlyActiveWhileShown) {   // HideAll() has deactivated the object
        GetObject().SetActive(true);
        constexpr int framesBeforeSlide = 1;
        transitionQueue.Enqueue(Commands::WaitForFrames(framesBeforeSlide));
    }
    Assert::IsTrue(GetObject().IsActive());
    SetShown(true);
    isHiddenByPlayer = false;
    CommandList slides;
    for (const Transition& part : GetReadyParts()) slides.push_back(SlideIn(part.transform));
    transitionQueue.Enqueue(Commands::Parallel(std::move(slides)));
}

// Slides all parts of the interface off the screen: because something else needs the space, or because the player has pressed the
// button that hides them (`manual`).
void InterfaceTransition::HideAll(bool immediately, bool manual) {
    if (!isShown) {
        if (isHiddenByPlayer) MoveToNormalOutside(immediately);   // the player's button can put the parts somewhere else
        return;
    }
    Assert::IsTrue(GetObject().IsActive());
    SetShown(false);
    isHiddenByPlayer = manual;
    transitionQueue.RunToEnd();   // the parts may still be sliding in
    if (immediately) {
        PutAllOutside(manual);
    } else {
        transitionQueue.Enqueue(SlideAllOutside(manual));
    }
    transitionQueue.Enqueue(Commands::Do([this] {
        if (isOnlyActiveWhileShown) GetObject().SetActive(false);
    }));
}

// When the player hides the interface with a button, its parts can move to other positions than usual. Called when something else
// needs the space after that. Moves the parts to their usual positions outside of the screen.
void InterfaceTransition::MoveToNormalOutside(bool immediately) {
    if (immediately) {
        PutAllOutside(/*manual=*/false);
    } else {
        Commands::RunOn(SlideAllOutside(/*manual=*/false), *this);
    }
    isHiddenByPlayer = false;
}

void InterfaceTransition::PutAllOutside(bool manual) {
    for (const Transition& part : GetReadyParts()) part.transform->SetAnchoredPosition(part.GetOutsidePosition(manual));
}

CommandDelegate InterfaceTransition::SlideAllOutside(bool manual) {
    CommandList slides;
    for (const Transition& part : GetReadyParts()) slides.push_back(SlideOut(part.transform, manual));
    return Commands::Parallel(std::move(slides));
}

std::span<const InterfaceTransition::Transition> InterfaceTransition::GetReadyParts() const {
    return isReady ? std::span(parts) : std::span<const Transition>();
}

// Returns where a part of the interface belongs while it is visible, and while it is hidden. If the part doesn't belong to this
// object, logs a warning, and returns null.
const InterfaceTransition::Transition* InterfaceTransition::FindPositions(const Part& part) const {
    for (const Transition& positions : GetReadyParts()) {
        if (positions.transform == part) return &positions;
    }
    Engine::Log::Warning("{} is not a member of {}", part ? part->GetName() : "nothing", GetName());
    return nullptr;
}

CommandDelegate InterfaceTransition::SlideIn(const Part& part) {
    const Transition* positions = FindPositions(part);
    return positions ? Slide(part, positions->insidePosition, Ease::OutHermite(0, 1)) : Commands::None();
}

CommandDelegate InterfaceTransition::SlideOut(const Part& part, bool manual) {
    const Transition* positions = FindPositions(part);
    return positions ? Slide(part, positions->GetOutsidePosition(manual), Ease::InHermite(0, 1)) : Commands::None();
}

CommandDelegate InterfaceTransition::Slide(const Part& part, Vector2 end, CommandLibrary::CommandEase ease) {
    const CommandLibrary::Ref place(part, &RectTransform::GetAnchoredPosition, &RectTransform::SetAnchoredPosition);
    return Commands::ChangeTo(place, end, duration, std::move(ease));
}

// Gives a part another place on the screen, for example above an ad banner. If the part is visible, it slides there.
void InterfaceTransition::UpdateTransition(const Part& part, Vector2 newPosition) {
    const auto found = std::ranges::find(parts, part, &Transition::transform);
    if (found == parts.end()) return;
    found->insidePosition = newPosition;
    found->hasNewPosition = true;
    if (isShown && isReady) Commands::RunOn(SlideIn(part), *this);
}

void InterfaceTransitionButton::Describe(Engine::Fields& fields) {
    LIST_FIELDS(fields, button, transitionController, iconImage, showIcon, hideIcon);
}

// With this button, the player can hide parts of the interface, and show them again. They also come back when a tutorial starts.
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
    iconImage->SetSprite(transitionController->IsShown() ? hideIcon : showIcon);
}

// Called when the player taps the button that hides and shows parts of the interface.
void InterfaceTransitionButton::ToggleTransition() {
    if (transitionController->IsShown()) {
        transitionController->HideAll(/*immediately=*/false, /*manual=*/true);
    } else {
        transitionController->ShowAll();
    }
}

void InterfaceTransitionButton::EndManualTransition() {
    if (transitionController->IsHiddenByPlayer()) transitionController->ShowAll();
}

}  // namespace Corvex::Zuzivaz
