#pragma once

#include <deque>
#include <memory>
#include <string>
#include <vector>

#include "engine/ui/Button.h"
#include "game/foundation/commands/Commands.h"
#include "game/foundation/extensions/Translation.h"
#include "game/lessons/Scope.h"
#include "game/lessons/overlay/FTUEOverlay.h"
#include "game/tutorials/FTUEManager.h"
#include "game/widgets/extensions/Extensions.h"

namespace Corvex {

// Base class of all lessons. Run() is a coroutine that shows something and waits for what the player does:
//
//     CommandEnumerator Run() override {
//         BlockOtherInput();
//         co_yield ExplainUntilPressed(button, LowerRight, {.text = Say("ftue_club_1_v2")});
//         SaveAsPlayed();
//     }
//
// A lesson can be interrupted at any co_yield, for example because the player leaves the level. The speech bubble, the arrow and
// the mask then disappear by themselves. Anything else that the lesson has changed needs a Scope to undo it. For example, a
// lesson that stops time holds a Scope that lets time run again.
//
// If the control that a lesson points at disappears, the lesson ends without being saved as played.
class Lesson : public FTUEBehaviour {
protected:
    using Command = CommandLibrary::CommandDelegate;
    using CommandEnumerator = CommandLibrary::CommandEnumerator;
    using Commands = CommandLibrary::Commands;
    using Object = Engine::Handle<Engine::SceneObject>;
    using Objects = std::vector<Object>;
    template <class T> using Handle = Engine::Handle<T>;
    using IconType = FTUEPopupData::IconType;
    using enum FTUEAnchorPosition;

public:
    ~Lesson() override { overlay.End(*this); }

    void StepFTUE(FTUEGameState state, Handle<Engine::Transform>) override { events.push_back(state); }
    bool IsBackButtonBlocked() const override { return isGameBlocked && !overlay.IsBehindPopup(); }

protected:
    Lesson() { overlay.Begin(*this); }

    // Blocks the back button, and all touches except those that the lesson asks for.
    void BlockOtherInput() { isGameBlocked = mapScrollBlocked = true; }
    void UnblockInput() { isGameBlocked = mapScrollBlocked = false; }

    // The lesson counts as played from now on, even if it is interrupted later.
    void SaveAsPlayed() const { FTUEManager::GetInstance()->SaveAsPlayed(name + subType, true); }

    template <class... Args>
    static std::string Say(const std::string& key, const Args&... args) {
        return Extensions::AsTextWithHighlights(Translate(key, args...), "LessonHighlight");
    }

    // Show or hide the speech bubble.
    Command ShowBubbleAndWait(FTUEPopupData data);
    void ShowBubble(FTUEPopupData data) { Commands::RunOnUnscaled(ShowBubbleAndWait(std::move(data)), overlay); }
    CommandEnumerator ShowBubbleUntilTap(FTUEPopupData data, Handle<Engine::Button> usableButton = {});
    Command HideBubbleAndWait() { return overlay.GetPopup().Hide(); }
    void HideBubble() { Commands::RunOnUnscaled(overlay.GetPopup().Hide(), overlay); }

    void ShowArrow(Object target, FTUEAnchorPosition from) { overlay.GetArrow().Show(target, from); }
    void HideArrow() { overlay.GetArrow().Hide(); }

    // Waits until the player taps `target`. Meanwhile an arrow points at `target`, and everything except `target` and
    // `highlightables` is dark. The tap also triggers the normal action of `target`.
    CommandEnumerator WaitForButtonTap(Handle<Engine::Button> target, FTUEAnchorPosition arrowFrom, Objects highlightables = {});
    CommandEnumerator WaitForToggleTap(Handle<Engine::Toggle> target, FTUEAnchorPosition arrowFrom);
    CommandEnumerator WaitForAnyTouch(Handle<Engine::Button> usableButton = {});   // a tap on `usableButton` also clicks it

    // Like WaitForButtonTap(), but with a speech bubble that disappears after the tap.
    CommandEnumerator ExplainUntilPressed(Handle<Engine::Button> button, FTUEAnchorPosition arrowFrom, FTUEPopupData speech,
                                          Objects highlightables = {});

    // Waits until isDone() returns true. Throws if `target` is destroyed, or if the player can't tap it for more than a second.
    Command WaitUntil(std::function<bool()> isDone, Object target);

    // Waits until the game reports the event `state`. Events are queued, so `state` may already have been reported before this
    // call. Removes `state` and all earlier events from the queue.
    Command WaitForEvent(FTUEGameState state);
    void ForgetEvents() { events.clear(); }

    // Waits until isThere() returns true, usually because another screen has opened. Throws after `timeOutFrames`.
    static constexpr int timeOutFrames = 180;
    static Command WaitUntil(std::function<bool()> isThere);

    // Returns whether the player can tap the object. If it is one of the map's controls, and these haven't returned yet after a
    // popup, brings them back first.
    bool EnsureReachable(const Object& object, bool isScreenOpen) const;
    bool EnsureReachable(const Handle<Engine::Component>& control, bool isScreenOpen) const {
        return control && EnsureReachable(Object(control->GetObject()), isScreenOpen);
    }

    FTUEOverlay& overlay = FTUEOverlay::GetInstance();

private:
    template <class Target, class Tap>
    CommandEnumerator WaitForTap(Handle<Target> target, Tap Target::*tapped, FTUEAnchorPosition arrowFrom, Objects highlightables);

    std::deque<FTUEGameState> events;
};

// Base class of each lesson's script. `FTUE` is a struct from src/game/tutorials with the lesson's parameters, which are set by the
// code that starts the lesson. `step` and `type` are only reported to analytics.
template <class FTUE, int step, FTUEType type, class Base = Lesson>
class LessonOn : public Base, public FTUE {
public:
    int GetStep() const override { return step; }
    FTUEType GetType() const override { return type; }
    // Returns true if the tutorial can start now. Most tutorials first point at a button, which GetFirst() returns. They can only
    // start if the player can tap this button. `isScreenOpen` is false if the screen with the button is still opening.
    bool EnsureTargetReachable(bool isScreenOpen) const override {
        if constexpr (requires { this->GetFirst(); }) {
            return this->EnsureReachable(this->GetFirst(), isScreenOpen);   // also shows the button again if the map has hidden it
        } else {
            return true;   // this tutorial doesn't begin with a button
        }
    }

    using Parameters = FTUE;
};

// Registers a script with FTUEManager. Define one static RegisteredLesson for each script.
template <class Script>
struct RegisteredLesson {
    RegisteredLesson() {
        FTUEManager::Register(GetFTUEName<typename Script::Parameters>(),
                              []() -> std::shared_ptr<FTUEBehaviour> { return std::make_shared<Script>(); });
    }
};

}  // namespace Corvex
