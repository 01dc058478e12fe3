#pragma once

#include <span>
#include <vector>

#include "engine/core/Event.h"
#include "engine/graphics/Image.h"
#include "engine/ui/Button.h"
#include "game/foundation/commands/CommandQueue.h"

namespace Corvex::Zuzivaz {

// Slides parts of the interface off the screen when something else needs the space, and back later. The player can also hide the
// parts manually. Manually hidden parts may have different positions outside of the screen.
class InterfaceTransition : public Engine::Component {
    using Part = Engine::Handle<Engine::RectTransform>;

public:
    Engine::Event<bool> onTransitionChanged;   // the parameter is true if the parts slide in

    void ShowAll();
    void HideAll(bool immediately = false, bool manual = false);   // `manual`: the player has hidden the parts

    // Commands for a single part.
    CommandLibrary::CommandDelegate SlideIn(const Part& part);
    CommandLibrary::CommandDelegate SlideOut(const Part& part, bool manual = false);
    // Changes the part's position on the screen. If the part is visible, it slides there.
    void UpdateTransition(const Part& part, Engine::Vector2 newPosition);

    bool IsShown() const { return isShown; }
    void SetShown(bool isIn);
    bool IsHiddenByPlayer() const { return isHiddenByPlayer; }
    bool IsReady() const { return isReady; }   // true two frames after the start, when all positions are known
    double GetTransitionDuration() const { return duration; }

    void Describe(Engine::Fields& fields) override;

protected:
    void OnStart() override;
    void OnUpdate() override;

private:
    struct Transition {
        Part transform;
        Engine::Vector2 moveVector = {0, 0};                 // from the position outside to the position on the screen
        Engine::Vector2 manualOverrideMoveVector = {0, 0};   // replaces `moveVector` if the player has hidden the part; 0 if unused
        Engine::Vector2 insidePosition = {0, 0};             // position on the screen
        bool hasNewPosition = false;                         // whether UpdateTransition() has changed `insidePosition`

        Engine::Vector2 GetOutsidePosition(bool manual) const;
        void Describe(Engine::Fields& fields);
    };

    Engine::Routine StorePositions(bool startsInside);
    std::span<const Transition> GetReadyParts() const;   // empty until StorePositions() has ended
    const Transition* FindPositions(const Part& part) const;
    CommandLibrary::CommandDelegate Slide(const Part& part, Engine::Vector2 end, CommandLibrary::CommandEase ease);
    CommandLibrary::CommandDelegate SlideAllOutside(bool manual);
    void PutAllOutside(bool manual);
    void MoveToNormalOutside(bool immediately);

    std::vector<Transition> parts;   // called transitionsList in templates
    bool isOnlyActiveWhileShown = false;   // deactivates this object while the parts are outside; handleActivation in templates
    bool isShown = true;                   // called isTransitedIn in templates
    double duration = 0.3;

    CommandLibrary::CommandQueue transitionQueue;
    bool isHiddenByPlayer = false;   // with an InterfaceTransitionButton
    bool isReady = false;
};

// A button that lets the player hide and show the parts of an InterfaceTransition. Parts that the player has hidden come back when
// a tutorial starts or the player leaves the game.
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
