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

bool IsUsedUp(const Engine::SceneObject& object) {
    const auto control = object.GetComponent<Engine::Selectable>();
    return control && !(control->IsEnabled() && control->GetInteractable());
}

// After a popup, the map's controls stay away for a moment. If the object is one of them, brings them back and returns true.
bool BringBack(const Engine::SceneObject& object) {
    const auto controls = object.GetComponentInParent<Zuzivaz::InterfaceTransition>();
    const auto map = Engine::World::Get().FindComponent<LevelMapBehaviour>();
    if (!controls || !map || controls->IsManuallyTransited() || Popup::PopupManager::GetInstance().HasOpenPu()) return false;
    map->ShowUI();
    return true;
}

}  // namespace

Lesson::Command Lesson::ShowPopupAndWaitForAnimateIn(FTUEPopupData data) {
    overlay.AdoptPopup();
    return overlay.GetPopup().Show(std::move(data));
}

Lesson::CommandEnumerator Lesson::ShowPopupAndWaitForAnyTouch(FTUEPopupData data, Handle<Engine::Button> button) {
    data.showTapToContinue = !data.yellowAction;   // the yellow button replaces the text "tap to continue"
    if (data.withMask) {
        overlay.Darken(true);
        overlay.Lift(data.about);
    }
    co_yield ShowPopupAndWaitForAnimateIn(std::move(data));
    co_yield WaitForAnyTouch(button);
    co_yield HidePopupAndWaitFor();
    // If another speech bubble follows, it darkens the screen again before this frame is drawn.
    overlay.Darken(false);
}

template <class Target, class Tap>
Lesson::CommandEnumerator Lesson::WaitForTap(Handle<Target> target, Tap Target::*tapped, FTUEAnchorPosition arrowFrom,
                                             Objects highlightables) {
    const auto isTapped = std::make_shared<bool>(false);
    const auto token = ((*target).*tapped).Add([isTapped](auto...) { *isTapped = true; });
    const Scope listening([=] {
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
    overlay.ExpectPopup();
    overlay.Darken(false);
}

Lesson::CommandEnumerator Lesson::WaitForInterceptionButton(Handle<Engine::Button> target, FTUEAnchorPosition arrowFrom,
                                                            Objects highlightables) {
    return WaitForTap(target, &Engine::Button::clicked, arrowFrom, std::move(highlightables));
}

Lesson::CommandEnumerator Lesson::WaitForInterceptionToggle(Handle<Engine::Toggle> target, FTUEAnchorPosition arrowFrom) {
    return WaitForTap(target, &Engine::Toggle::changed, arrowFrom, {});
}

Lesson::CommandEnumerator Lesson::WaitForAnyTouch(Handle<Engine::Button> button) {
    const auto isTapped = std::make_shared<bool>(false), isTaken = std::make_shared<bool>(false);
    const auto anywhere = overlay.AwaitAnyTouch();
    const auto token = anywhere->clicked.Add([this, button, isTapped, isTaken] {
        *isTapped = true;
        *isTaken = button && overlay.IsTouched(button->GetObject());
    });
    const Scope listening([anywhere, token] {
        if (anywhere) anywhere->clicked.Remove(token);
    });
    co_yield Commands::WaitWhile([isTapped] { return !*isTapped; });
    HideArrow();
    overlay.StopWaiting();
    if (!*isTaken || !button) co_return;
    overlay.Darken(false);
    button->clicked();
}

Lesson::CommandEnumerator Lesson::Present(Handle<Engine::Button> button, FTUEAnchorPosition arrowFrom, FTUEPopupData speech,
                                          Objects highlightables) {
    if (!speech.text.empty()) {
        speech.about = highlightables;
        speech.about.push_back(button->GetObject());
        ShowPopup(std::move(speech));
    }
    co_yield WaitForInterceptionButton(button, arrowFrom, std::move(highlightables));
    HidePopup();
}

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

// `missing` counts the seconds in which the player can't tap the target. It is 0 while a popup is open, because the map then hides
// its controls.
Lesson::Command Lesson::WaitUntil(std::function<bool()> isDone, Object target) {
    return [this, isDone = std::move(isDone), target, missing = 0.0](double& time) mutable {
        if (isDone()) return true;
        const bool isThere = target && target->IsActive() && !IsUsedUp(*target) && overlay.CanTouch(*target);
        const bool isCovered = overlay.IsBehindPopup() || Popup::PopupManager::IsAnimating();
        missing = isThere || isCovered ? 0 : missing + std::min(time, longestFrame);
        if (!target || missing > targetTimeout) throw std::runtime_error("its target disappeared");
        return false;
    };
}

Lesson::Command Lesson::WaitUntil(std::function<bool()> isThere) {
    return [isThere = std::move(isThere), frames = 0](double&) mutable {
        if (isThere()) return true;
        if (++frames > timeOutFrames) throw std::runtime_error("timed out waiting for another screen");
        return false;
    };
}

bool Lesson::CanTouch(const Object& object, bool isScreenThere) const {
    if (!object || IsUsedUp(*object)) return false;
    if (!isScreenThere) return object->IsActiveSelf();
    return object->IsActive() && (overlay.CanTouch(*object) || BringBack(*object));
}

}  // namespace Corvex
