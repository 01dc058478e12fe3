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

// Covers the screen while scenes change. Its animation tells when the screen is covered, and when it is free again. It
// opens as soon as the pictures behind it are there.
class SceneTransition : public Engine::Component {
public:
    void In(TransitionType type, std::function<void()> onMovedIn);
    void Out(std::function<void()> onTransitionOut);
    CommandLibrary::CommandEnumerator WaitForIn(TransitionType type);
    CommandLibrary::CommandEnumerator WaitForOut();

    // Who closes it keeps a token until he has opened it, or somebody else has taken over. If the last one goes before
    // that, he has failed on his way, and whoever knows where the player belongs opens it.
    [[nodiscard]] CommandLibrary::Token HoldWay() { return ways.Hold(); }
    static inline Engine::Event<> wayLost;

    bool IsCovered() const { return isCovered; }
    bool IsInPlaneTransition() const { return isInPlaneTransition; }   // one that somebody waited for

    // Lies below popups, where the main camera shows it, or above them.
    void SetOverPopups(Engine::Handle<Engine::Camera> popupCamera);

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void OnUpdate() override;

private:
    void AfterTransitionIn();
    Engine::Routine Open();
    void AfterTransitionOut() { if (afterTransitionOutAction) afterTransitionOutAction(); }

    Engine::Handle<Engine::Animator> transitionAnimator;
    Engine::Handle<CloudAnimationEventListener> cloudEventListener;
    std::function<void()> afterTransitionInAction, afterTransitionOutAction;
    Engine::RunningRoutine opening;
    CommandLibrary::Holders ways;
    bool isClosed = false, isWayLost = false;
    bool isCovered = false, isInPlaneTransition = false;
};

}  // namespace Corvex::Popup
