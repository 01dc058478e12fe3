#include "game/lessons/Lesson.h"

#include "engine/core/Clock.h"
#include "engine/input/Input.h"
#include "engine/scene/World.h"
#include "game/maps/LevelMapBehaviour.h"
#include "game/popups/framework/PopupManager.h"
#include "game/widgets/motion/InterfaceTransition.h"

namespace Corvex {

namespace {

constexpr double targetTimeout = 1;   // in seconds

bool IsDisabledControl(const Engine::SceneObject& object) {
    const auto control = object.GetComponent<Engine::Selectable>();
    return control && !(control->IsEnabled() && control->GetInteractable());
}

// The map hides its buttons while a popup is open, and for a moment after that. If `object` is one of these buttons, shows all of
// them again at once, and returns true.
bool ShowMapButtonsAgain(const Engine::SceneObject& object) {
    const auto mapButtons = object.GetComponentInParent<Zuzivaz::InterfaceTransition>();   // null for all other objects
    const auto map = Engine::World::Get().FindComponent<LevelMapBehaviour>();
    if (!mapButtons || !map) return false;
    if (mapButtons->IsHiddenByPlayer()) return false;   // the player has hidden them on purpose
    if (Popup::PopupManager::GetInstance().HasOpenPopup()) return false;
    map->ShowUI();
    return true;
}

}  // namespace

Lesson::Command Lesson::ShowBubbleAndWait(FTUEPopupData data) {
    overlay.StayInFrontOfExplainedPopup();
    return overlay.GetPopup().Show(std::move(data));
}

// A part of tutorials. Explains something in a speech bubble, until the player taps anywhere on the screen. If the tap hits
// `usableButton`, which can be null, this button also does its normal work.
Lesson::CommandEnumerator Lesson::ShowBubbleUntilTap(FTUEPopupData data, Handle<Engine::Button> usableButton) {
    data.showTapToContinue = !data.yellowAction;   // the bubble has room for this text or a yellow button
    if (data.withMask) {
        overlay.Darken(true);
        overlay.Lift(data.about);   // the objects that the text is about stay bright
    }
    co_yield ShowBubbleAndWait(std::move(data));
    co_yield WaitForAnyTouch(usableButton);
    co_yield HideBubbleAndWait();
    Engine::Input::CoverScreen();   // the player may still be tapping to hurry the lesson, at a place with a price
    overlay.Darken(false);   // if another bubble follows, it darkens the screen again before this becomes visible
}

// A part of tutorials. Shows the player what they have to tap (`target`, a button or a switch), and waits until they do it.
// Meanwhile, they can't tap anything else. An arrow points at the target from the side `arrowFrom`. The rest of the screen is dark,
// except the objects in `highlightables`. `tapped` is the event with which the target reports the tap.
template <class Target, class Tap>
Lesson::CommandEnumerator Lesson::WaitForTap(Handle<Target> target, Tap Target::*tapped, FTUEAnchorPosition arrowFrom,
                                             Objects highlightables) {
    const auto isTapped = std::make_shared<bool>(false);
    const auto token = ((*target).*tapped).Add([isTapped](auto...) { *isTapped = true; });
    const Scope listener([=] {   // calls this at the end of the function, or when the player interrupts the tutorial
        if (target) ((*target).*tapped).Remove(token);
    });
    const Object object = target->GetObject();
    highlightables.push_back(object);
    overlay.Darken(true);
    overlay.Lift(highlightables);   // keeps them bright
    overlay.SetTarget(object);      // blocks all other touches
    ShowArrow(object, arrowFrom);
    co_yield WaitUntil([isTapped] { return *isTapped; }, object);
    HideArrow();
    overlay.StopWaiting();
    // Popups usually cover the tutorial. But if the tap opens one, the tutorial explains it, and has to stay in front of it.
    overlay.ExpectExplainedPopup();
    overlay.Darken(false);
}

Lesson::CommandEnumerator Lesson::WaitForButtonTap(Handle<Engine::Button> target, FTUEAnchorPosition arrowFrom,
                                                   Objects highlightables) {
    return WaitForTap(target, &Engine::Button::clicked, arrowFrom, std::move(highlightables));
}

Lesson::CommandEnumerator Lesson::WaitForToggleTap(Handle<Engine::Toggle> target, FTUEAnchorPosition arrowFrom) {
    return WaitForTap(target, &Engine::Toggle::changed, arrowFrom, {});
}

// A part of tutorials. Waits until the player taps anywhere on the screen. If the tap hits `usableButton`, which can be null, this
// button also does its normal work.
Lesson::CommandEnumerator Lesson::WaitForAnyTouch(Handle<Engine::Button> usableButton) {
    const auto isTapped = std::make_shared<bool>(false), isButtonHit = std::make_shared<bool>(false);
    const auto invisibleButton = overlay.AwaitAnyTouch();   // covers the whole screen, so it receives the tap
    const auto token = invisibleButton->clicked.Add([this, usableButton, isTapped, isButtonHit] {
        *isTapped = true;
        *isButtonHit = usableButton && overlay.IsTouched(usableButton->GetObject());
    });
    const Scope listener([invisibleButton, token] {   // called at the end, or when the player interrupts the tutorial
        if (invisibleButton) invisibleButton->clicked.Remove(token);
    });
    co_yield Commands::WaitWhile([isTapped] { return !*isTapped; });
    HideArrow();
    overlay.StopWaiting();   // removes the invisible button
    const bool mustClickButton = *isButtonHit && usableButton;
    if (!mustClickButton) co_return;
    overlay.Darken(false);     // must happen before the button opens something else
    usableButton->clicked();   // the button hasn't noticed the tap, because the invisible one covered it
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

// A part of tutorials. Returns a command that is called in each frame until the player has done what the tutorial asks for, usually
// a tap on `target`. If the player can't tap `target` for more than a second, the command throws an exception, which ends the
// tutorial. Without this, the player would be stuck, because the tutorial blocks all other touches.
Lesson::Command Lesson::WaitUntil(std::function<bool()> isDone, Object target) {
    return [this, isDone = std::move(isDone), target, lastInReach = Engine::Clock::GetWatchedTime()](double&) mutable {
        if (isDone()) return true;
        const bool canTapTarget = target && target->IsActive() && !IsDisabledControl(*target) && overlay.CanTouch(*target);
        // While a popup covers the tutorial, the target is only hidden for a while.
        const bool isCovered = overlay.IsBehindPopup() || Popup::PopupManager::IsAnimating();
        const double now = Engine::Clock::GetWatchedTime();
        if (canTapTarget || isCovered) lastInReach = now;
        if (!target || now - lastInReach > targetTimeout) throw std::runtime_error("its target disappeared");
        return false;
    };
}

// A part of tutorials. Returns a command that is called in each frame until isThere() returns true, usually because another screen
// has opened. If this takes too long, the command throws an exception, which ends the tutorial.
Lesson::Command Lesson::WaitUntil(std::function<bool()> isThere) {
    return [isThere = std::move(isThere), frames = 0](double& /*frameTime*/) mutable {
        if (isThere()) return true;   // ends the command
        ++frames;
        if (frames > timeOutFrames) throw std::runtime_error("timed out waiting for another screen");
        return false;
    };
}

// Called before a tutorial starts. Returns true if the player can tap the object at which the tutorial will point first. If the
// object is one of the map's buttons, and these are hidden for a moment after a popup, shows them again at once.
bool Lesson::EnsureReachable(const Object& object, bool isScreenOpen) const {
    if (!object || IsDisabledControl(*object)) return false;
    // While the object's screen is still opening, the player can't tap anything there. It's enough that the object isn't hidden.
    if (!isScreenOpen) return object->IsActiveSelf();
    if (!object->IsActive()) return false;
    return overlay.CanTouch(*object) || ShowMapButtonsAgain(*object);
}

}  // namespace Corvex
