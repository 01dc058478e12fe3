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

// What scripts are written with. A script is a coroutine that shows something and waits for what the player does:
//
//     CommandEnumerator Run() override {
//         Block();
//         co_yield Present(clubsPageButton, LowerRight, {.text = Say("ftue_club_1_v2")});
//         SaveAsPlayed();
//     }
//
// It may end at each of its waits: the level is lost, a popup is closed. So what it changes outside of the overlay it holds by
// a Scope. A wait for something that has gone gives up after a moment, and the lesson ends unplayed.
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

    // The player can do nothing but what is asked of him.
    void Block() { isGameBlocked = mapScrollBlocked = true; }
    void Unblock() { isGameBlocked = mapScrollBlocked = false; }

    // The lesson counts as learned, whatever comes.
    void SaveAsPlayed() const { FTUEManager::GetInstance()->SaveAsPlayed(name + subType, true); }

    template <class... Args>
    static std::string Say(const std::string& key, const Args&... args) {
        return Extensions::AsTextWithHighlights(Translate(key, args...), "LessonHighlight");
    }

    // Somebody speaks.
    Command ShowPopupAndWaitForAnimateIn(FTUEPopupData data);
    void ShowPopup(FTUEPopupData data) { Commands::RunOnUnscaled(ShowPopupAndWaitForAnimateIn(std::move(data)), overlay); }
    CommandEnumerator ShowPopupAndWaitForAnyTouch(FTUEPopupData data, Handle<Engine::Button> offered = {});
    Command HidePopupAndWaitFor() { return overlay.GetPopup().Hide(); }
    void HidePopup() { Commands::RunOnUnscaled(overlay.GetPopup().Hide(), overlay); }

    void ShowArrow(Object target, FTUEAnchorPosition from) { overlay.GetArrow().Show(target, from); }
    void HideArrow() { overlay.GetArrow().Hide(); }

    // An arrow points at what is lifted out of the darkness, with whatever else belongs there, until the player taps it. What it
    // does then, it does by itself.
    CommandEnumerator WaitForInterceptionButton(Handle<Engine::Button> target, FTUEAnchorPosition arrowFrom,
                                                Objects highlightables = {});
    CommandEnumerator WaitForInterceptionToggle(Handle<Engine::Toggle> target, FTUEAnchorPosition arrowFrom);
    CommandEnumerator WaitForAnyTouch(Handle<Engine::Button> offered = {});   // a tap on that is also its own

    // Somebody speaks of a button meanwhile.
    CommandEnumerator Present(Handle<Engine::Button> button, FTUEAnchorPosition arrowFrom, FTUEPopupData speech,
                              Objects highlightables = {});

    // Until then what it points at is there, or was gone for no more than a moment.
    Command WaitUntil(std::function<bool()> isDone, Object target);

    // Each event is heard, also when it came before it was waited for, and only once.
    Command WaitForEvent(FTUEGameState state);
    void ForgetEvents() { events.clear(); }

    // For what another screen hands over.
    static constexpr int patience = 180;   // frames
    static Command WaitUntil(std::function<bool()> isThere);

    bool CanTouch(const Object& object, bool isScreenThere) const;
    bool CanTouch(const Handle<Engine::Component>& control, bool isScreenThere) const {
        return control && CanTouch(Object(control->GetObject()), isScreenThere);
    }

    FTUEOverlay& overlay = FTUEOverlay::GetInstance();

private:
    template <class Target, class Tap>
    CommandEnumerator WaitForTap(Handle<Target> target, Tap Target::*tapped, FTUEAnchorPosition arrowFrom, Objects highlightables);

    std::deque<FTUEGameState> events;
};

// A script and what it is handed by whoever starts it: a struct of `tutorials`.
template <class FTUE, int step, FTUEType type, class Base = Lesson>
class LessonOn : public Base, public FTUE {
public:
    int GetStep() const override { return step; }
    FTUEType GetType() const override { return type; }
    bool CanBeFollowed(bool isScreenThere) const override {
        if constexpr (requires { this->GetFirst(); }) {
            return this->CanTouch(this->GetFirst(), isScreenThere);
        } else {
            return true;
        }
    }

    using Targets = FTUE;
};

// One for each script makes it known.
template <class Script>
struct RegisteredLesson {
    RegisteredLesson() {
        FTUEManager::Register(GetFTUEName<typename Script::Targets>(),
                              []() -> std::shared_ptr<FTUEBehaviour> { return std::make_shared<Script>(); });
    }
};

}  // namespace Corvex
