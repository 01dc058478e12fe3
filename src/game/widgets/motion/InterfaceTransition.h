#pragma once

#include <span>
#include <vector>

#include "engine/core/Event.h"
#include "engine/graphics/Image.h"
#include "engine/ui/Button.h"
#include "game/foundation/commands/CommandQueue.h"

namespace Corvex::Zuzivaz {

// Slides a group of interface parts off the screen when something else needs the room, and back. The player may also do so
// by hand, and the parts can stop elsewhere then.
class InterfaceTransition : public Engine::Component {
    using Part = Engine::Handle<Engine::RectTransform>;

public:
    Engine::Event<bool> onTransitionChanged;   // it is in

    void TransitionAllIn();
    void TransitionAllOut(bool immediately = false, bool manual = false);

    // Commands for one part alone.
    CommandLibrary::CommandDelegate TransiteIn(const Part& part);
    CommandLibrary::CommandDelegate TransiteOut(const Part& part, bool manual = false);
    void UpdateTransition(const Part& part, Engine::Vector2 endPos);   // a new place, where it goes at once if it is in

    bool IsTransitedIn() const { return isTransitedIn; }
    void SetTransitedIn(bool isIn);
    bool IsManuallyTransited() const { return isManuallyTransited; }
    bool IsInited() const { return isInited; }   // it knows its places, two frames after the start
    double GetTransitionDuration() const { return duration; }

    void Describe(Engine::Fields& fields) override;

protected:
    void OnStart() override;
    void OnUpdate() override;

private:
    struct Transition {
        Part transform;
        Engine::Vector2 moveVector = {0, 0};                 // from its place outside to the one inside
        Engine::Vector2 manualOverrideMoveVector = {0, 0};   // by hand, if it isn't 0
        Engine::Vector2 startVector = {0, 0};                // its place inside
        bool isMoved = false;                                // from the authored one, even before that was known

        Engine::Vector2 GetEnd(bool manual) const;
        void Describe(Engine::Fields& fields);
    };

    Engine::Routine Register(bool startsIn);
    std::span<const Transition> GetRegistered() const;   // none before that
    const Transition* Find(const Part& part) const;
    CommandLibrary::CommandDelegate Slide(const Part& part, Engine::Vector2 end, CommandLibrary::CommandEase ease);
    CommandLibrary::CommandDelegate SlideAllOut(bool manual);
    void PutAllOut(bool manual);
    void MoveOnOut(bool immediately);

    std::vector<Transition> transitionsList;
    bool handleActivation = false;   // its object is inactive while it is out
    bool isTransitedIn = true;
    double duration = 0.3;

    CommandLibrary::CommandQueue transitionQueue;
    bool isManuallyTransited = false;
    bool isInited = false;
};

// Lets the player hide and show a group. What is hidden by hand comes back when a tutorial starts or the game is left.
class InterfaceTransitionButton : public Engine::Component {
public:
    void ToggleTransition();

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void OnStart() override { ShowIcon(); }
    void OnFocus(bool) override { EndManualTransition(); }

private:
    void ShowIcon();
    void EndManualTransition();

    Engine::Handle<Engine::Button> button;
    Engine::Handle<InterfaceTransition> transitionController;
    Engine::Handle<Engine::Image> iconImage;
    Engine::SpriteRef showIcon, hideIcon;
};

}  // namespace Corvex::Zuzivaz
