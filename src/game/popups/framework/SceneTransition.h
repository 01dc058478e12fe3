#pragma once

#include <functional>

#include "engine/animation/Animator.h"
#include "engine/core/Event.h"
#include "game/foundation/commands/CommandDelegate.h"
#include "game/foundation/commands/Holders.h"

namespace Engine {
class Camera;
class Canvas;
}

namespace Corvex {
class CloudAnimationEventListener;
}

namespace Corvex::Popup {

enum class TransitionType { Plane, Bushes };

// Covers the screen while scenes change. Out() waits up to 30 frames until the pictures of the new scene are loaded.
class SceneTransition : public Engine::Component {
public:
    void In(TransitionType type, std::function<void()> onMovedIn);
    void Out(std::function<void()> onTransitionOut);
    CommandLibrary::CommandEnumerator WaitForIn(TransitionType type);
    CommandLibrary::CommandEnumerator WaitForOut();

    // Hold a token from the moment when you cover the screen until you have called Out(). If no token is held while the
    // screen is still covered, an error has interrupted the scene change. Then `abandoned` is called, and WorldMapMenu
    // brings the player back to a map.
    [[nodiscard]] CommandLibrary::Token BeginSceneChange() { return sceneChanges.Hold(); }
    static inline Engine::Event<> abandoned;

    bool IsCovered() const { return isCovered; }
    // True during a transition of type Plane. Start these transitions with WaitForIn(), because In() doesn't set this.
    bool IsInPlaneTransition() const { return isInPlaneTransition; }

    // Shows the transition above popups, or below them if popupCamera is null.
    void SetOverPopups(Engine::Handle<Engine::Camera> popupCamera);

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void OnUpdate() override;

private:
    void AfterTransitionIn();
    Engine::Routine UncoverScreen();
    void AfterTransitionOut() { if (afterTransitionOutAction) afterTransitionOutAction(); }

    Engine::Handle<Engine::Animator> transitionAnimator;
    Engine::Handle<CloudAnimationEventListener> cloudEventListener;
    std::function<void()> afterTransitionInAction, afterTransitionOutAction;
    Engine::RunningRoutine uncovering;
    CommandLibrary::Holders sceneChanges;   // the tokens from BeginSceneChange()
    bool isOutPending = false;              // In() was called, but Out() wasn't yet
    bool isAbandoned = false;               // OnUpdate() will call `abandoned`
    bool isCovered = false, isInPlaneTransition = false;
};

}  // namespace Corvex::Popup
