#include "game/lessons/Lesson.h"

#include <algorithm>

#include "engine/scene/World.h"
#include "game/maps/LevelMapBehaviour.h"
#include "game/popups/framework/PopupManager.h"
#include "game/widgets/motion/InterfaceTransition.h"

namespace Corvex {

namespace {

constexpr double targetTimeout = 1;    // in seconds
constexpr double longestFrame = 0.1;   // longer frames count as this long, because the game may be loading the next screen

bool IsDisabledControl(const Engine::SceneObject& object) {
    const auto control = object.GetComponent<Engine::Selectable>();
    return control && !(control->IsEnabled() && control->GetInteractable());
}

// The map hides its controls while a popup is open, and for a moment after that. If the object is one of them, shows them again
// and returns true. Doesn't show controls that the player has hidden.
bool ShowMapControlsWith(const Engine::SceneObject& object) {
    const auto controls = object.GetComponentInParent<Zuzivaz::InterfaceTransition>();
    const auto map = Engine::World::Get().FindComponent<LevelMapBehaviour>();
    if (!controls || !map || controls->IsHiddenByPlayer() || Popup::PopupManager::GetInstance().HasOpenPopup()) return false;
    map->ShowUI();
    return true;
}

}  // namespace

Lesson::Command Lesson::ShowBubbleAndWait(FTUEPopupData data) {
    overlay.StayInFrontOfExplainedPopup();
    return overlay.GetPopup().Show(std::move(data));
}

// Shows a speech bubble until the player taps anywhere. With `data.withMask`, everything except the explained objects is dark.
// `usableButton` can be null. If the player's tap hits this button, the button also does its normal work.
Lesson::CommandEnumerator Lesson::ShowBubbleUntilTap(FTUEPopupData data, Handle<Engine::Button> usableButton) {
    data.showTapToContinue = !data.yellowAction;   // the yellow button replaces the text "tap to continue"
    if (data.withMask) {
        overlay.Darken(true);
        overlay.Lift(data.about);
    }
    co_yield ShowBubbleAndWait(std::move(data));
    co_yield WaitForAnyTouch(usableButton);
    co_yield HideBubbleAndWait();
    // If another speech bubble follows, it darkens the screen again before this frame is drawn.
    overlay.Darken(false);
}

// Waits until the player taps `target`, a button or toggle. `tapped` is the event that it raises then. Meanwhile, an arrow points
// at the target, everything except the target and `highlightables` is dark, and nothing else can be tapped.
template <class Target, class Tap>
Lesson::CommandEnumerator Lesson::WaitForTap(Handle<Target> target, Tap Target::*tapped, FTUEAnchorPosition arrowFrom,
                                             Objects highlightables) {
    const auto isTapped = std::make_shared<bool>(false);
    const auto token = ((*target).*tapped).Add([isTapped](auto...) { *isTapped = true; });
    const Scope listener([=] {   // also stops listening if the lesson is interrupted
        if (target) ((*target).*tapped).Remove(token);
    });
    const Object object = target->GetObject();
    highlightables.push_back(object);
    overlay.Darken(true);
    overlay.Lift(highlightables);
    overlay.SetTarget(object);
    ShowArrow(object, arrowFrom);
    co_yield WaitUntil([isTapped] { return *isTapped; }, object);
    HideArrow();
    overlay.StopWaiting();
    overlay.ExpectExplainedPopup();   // the tap may open a popup that the lesson explains next
    overlay.Darken(false);
}

Lesson::CommandEnumerator Lesson::WaitForButtonTap(Handle<Engine::Button> target, FTUEAnchorPosition arrowFrom,
                                                   Objects highlightables) {
    return WaitForTap(target, &Engine::Button::clicked, arrowFrom, std::move(highlightables));
}

Lesson::CommandEnumerator Lesson::WaitForToggleTap(Handle<Engine::Toggle> target, FTUEAnchorPosition arrowFrom) {
    return WaitForTap(target, &Engine::Toggle::changed, arrowFrom, {});
}

// Waits until the player taps anywhere on the screen. If the tap hits `usableButton`, that button also does its normal work.
Lesson::CommandEnumerator Lesson::WaitForAnyTouch(Handle<Engine::Button> usableButton) {
    const auto isTapped = std::make_shared<bool>(false), isButtonHit = std::make_shared<bool>(false);
    const auto invisibleButton = overlay.AwaitAnyTouch();   // covers the whole screen, and receives the tap
    const auto token = invisibleButton->clicked.Add([this, usableButton, isTapped, isButtonHit] {
        *isTapped = true;
        *isButtonHit = usableButton && overlay.IsTouched(usableButton->GetObject());
    });
    const Scope listener([invisibleButton, token] {   // also stops listening if the lesson is interrupted
        if (invisibleButton) invisibleButton->clicked.Remove(token);
    });
    co_yield Commands::WaitWhile([isTapped] { return !*isTapped; });
    HideArrow();
    overlay.StopWaiting();
    if (*isButtonHit && usableButton) {
        overlay.Darken(false);     // before the button opens something else
        usableButton->clicked();   // the invisible button has covered it, so it hasn't noticed the tap
    }
}

// Explains a button with a speech bubble and an arrow, and waits until the player taps the button. Without a text, there is only an
// arrow.
Lesson::CommandEnumerator Lesson::ExplainUntilPressed(Handle<Engine::Button> button, FTUEAnchorPosition arrowFrom,
                                                      FTUEPopupData speech, Objects highlightables) {
    if (!speech.text.empty()) {
        speech.about = highlightables;
        speech.about.push_back(button->GetObject());
        ShowBubble(std::move(speech));
    }
    co_yield WaitForButtonTap(button, arrowFrom, std::move(highlightables));
    HideBubble();
}

// Waits until the game has reported an event, for example a match. The event may have been reported before this call.
Lesson::Command Lesson::WaitForEvent(FTUEGameState state) {
    return Commands::WaitWhile([this, state] {
        while (!events.empty()) {
            const FTUEGameState next = events.front();
            events.pop_front();
            if (next == state) return false;
        }
        return true;
    });
}

// Waits until the player has done what the lesson asks for. Ends the lesson with an exception if they can't do it, because `target`
// has been out of reach for too long. This time doesn't count while a popup is open, because the map then hides its controls.
Lesson::Command Lesson::WaitUntil(std::function<bool()> isDone, Object target) {
    return [this, isDone = std::move(isDone), target, secondsOutOfReach = 0.0](double& frameTime) mutable {
        if (isDone()) return true;
        const bool isInReach = target && target->IsActive() && !IsDisabledControl(*target) && overlay.CanTouch(*target);
        const bool isCovered = overlay.IsBehindPopup() || Popup::PopupManager::IsAnimating();
        // Only a part of a very long frame counts, because the game may be loading the next screen.
        secondsOutOfReach = isInReach || isCovered ? 0 : secondsOutOfReach + std::min(frameTime, longestFrame);
        if (!target || secondsOutOfReach > targetTimeout) throw std::runtime_error("its target disappeared");
        return false;
    };
}

// Waits for another screen. Ends the lesson with an exception if the screen doesn't open in time.
Lesson::Command Lesson::WaitUntil(std::function<bool()> isThere) {
    return [isThere = std::move(isThere), frames = 0](double&) mutable {
        if (isThere()) return true;
        if (++frames > timeOutFrames) throw std::runtime_error("timed out waiting for another screen");
        return false;
    };
}

// A lesson can only start if the player can tap the object that it points at first. Returns whether they can. The map's buttons
// stay hidden for a moment after a popup has closed. If the object is one of them, this function shows them again immediately.
bool Lesson::EnsureReachable(const Object& object, bool isScreenOpen) const {
    if (!object || IsDisabledControl(*object)) return false;
    // While the object's screen is still opening, the screen itself can be inactive. So only ask the object.
    if (!isScreenOpen) return object->IsActiveSelf();
    if (!object->IsActive()) return false;
    if (overlay.CanTouch(*object)) return true;
    const bool areMapButtonsShownAgain = ShowMapControlsWith(*object);
    return areMapButtonsShownAgain;
}

}  // namespace Corvex
