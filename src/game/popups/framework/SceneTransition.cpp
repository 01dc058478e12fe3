#include "game/popups/framework/SceneTransition.h"

#include "engine/graphics/Camera.h"
#include "engine/graphics/Canvas.h"
#include "engine/graphics/PreloadPictures.h"
#include "engine/graphics/Texture.h"
#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "engine/scene/RenderLayers.h"
#include "game/foundation/commands/Commands.h"
#include "game/foundation/logging/Assert.h"
#include "game/popups/framework/CloudAnimationEventListener.h"

namespace Corvex::Popup {

using Assertions::Assert;
using CommandLibrary::CommandEnumerator;
using CommandLibrary::Commands;

REGISTER_COMPONENT(SceneTransition)

namespace {

constexpr int timeoutFrames = 300;   // maximum time to wait for the animation's event
constexpr int maxLoadFrames = 30;    // maximum time to wait for the pictures of the new scene

struct ClipEvent {
    std::string_view clip, event;
};
constexpr ClipEvent clipEvents[] = {{"PlaneIn", "OnCloudsMovedIn"},
                                    {"PlaneOut", "OnCloudsMovedOut"},
                                    {"BushesIn", "OnCloudsMovedIn"},
                                    {"BushesOut", "OnCloudsMovedOut"}};

// Starts loading the pictures of the transition before they move into view. The object contains the pictures of both types.
void Preload(const Engine::SceneObject& transition, TransitionType type) {
    for (const auto& part : transition.GetChildren()) {
        const auto typeOfPart = part->GetName().starts_with("Bushes") ? TransitionType::Bushes : TransitionType::Plane;
        if (typeOfPart == type) Engine::PreloadPictures(*part);
    }
}

}  // namespace

void SceneTransition::Describe(Engine::Fields& fields) {
    LIST_FIELDS(fields, transitionAnimator, cloudEventListener);
}

// Prepares the clouds and bushes that cover the screen while the game changes to another scene, for example to a level.
void SceneTransition::OnCreate() {
    ASSERT_PRESENT(transitionAnimator, cloudEventListener);
    // The animations have to tell when they have covered the screen, and when it is free again. The scene change waits for that.
    for (const auto& [clip, event] : clipEvents) {
        Assert::IsTrue(transitionAnimator->HasEvent(clip, event), fmt::format("animation clip {} never calls {}", clip, event));
    }
    cloudEventListener->Init([this] { AfterTransitionIn(); }, [this] { AfterTransitionOut(); });

    // An error can interrupt a scene change while the screen is covered. To notice this, the code that changes the scene holds a
    // token until it has called Out(), which uncovers the screen. If the token is gone earlier, the player gets back to a map: see
    // OnUpdate().
    sceneChanges.changed = [self = Engine::Handle(this)](bool isTokenHeld) {
        if (self) self->isAbandoned = !isTokenHeld && self->isOutPending;   // isOutPending: Out() wasn't called yet
    };
    GetObject().SetActive(false);   // visible only during a scene change
}

void SceneTransition::OnUpdate() {
    if (std::exchange(isAbandoned, false)) abandoned();
}

// Covers the screen with bushes, or with clouds and an aircraft, so that the player doesn't see how scenes change. onMovedIn is
// called when the whole screen is covered.
void SceneTransition::In(TransitionType type, std::function<void()> onMovedIn) {
    isOutPending = true;   // until Out() is called, which uncovers the screen
    uncovering.Stop();     // the last transition may still be about to uncover the screen
    GetObject().SetActive(true);
    Preload(GetObject(), type);
    transitionAnimator->SetBool(type == TransitionType::Bushes ? "BushesIn" : "PlaneIn", true);
    afterTransitionInAction = std::move(onMovedIn);
    if (isCovered) AfterTransitionIn();   // the animation sends no event if the screen is already covered
}

void SceneTransition::AfterTransitionIn() {
    isCovered = true;
    if (afterTransitionInAction) afterTransitionInAction();
}

// While the game changes to another scene, for example from the map to a level, clouds or bushes cover the screen. This function
// moves them out of the screen again, and calls `onTransitionOut` when the player can see the whole scene.
void SceneTransition::Out(std::function<void()> onTransitionOut) {
    isOutPending = false;   // shows that the scene change wasn't interrupted by an error
    // AfterTransitionOut() runs this action.
    afterTransitionOutAction = [this, onTransitionOut = std::move(onTransitionOut)] {
        isInPlaneTransition = false;   // was true if the screen was covered by clouds, which come with a plane (an aircraft)
        GetObject().SetActive(false);
        if (onTransitionOut) onTransitionOut();
    };
    const bool isScreenCovered = GetObject().IsActive();
    if (!isScreenCovered) return AfterTransitionOut();
    uncovering.Stop();   // in case that an earlier call is still waiting for the pictures of the scene
    uncovering = StartRoutine(UncoverScreen());   // starts an animation, which calls AfterTransitionOut() at its end
}

// First waits until the pictures of the new scene are loaded.
Engine::Routine SceneTransition::UncoverScreen() {
    for (int i = 0; i < maxLoadFrames && Engine::Texture::IsPreloading(); ++i) co_await Engine::NextFrame{};
    isCovered = false;
    transitionAnimator->SetBool("PlaneIn", false);   // starts the animation, which calls AfterTransitionOut() at its end
    transitionAnimator->SetBool("BushesIn", false);
}

CommandEnumerator SceneTransition::WaitForIn(TransitionType type) {
    if (type == TransitionType::Plane) isInPlaneTransition = true;
    co_yield Commands::WaitForCall([this, type](Commands::Done done) { In(type, done); }, timeoutFrames);
    co_yield nullptr;   // draws one frame in which the screen is covered before the caller changes the scene
}

// Uncovers the screen, and waits until it is visible. If the animation doesn't report its end in time, ends the transition anyway.
CommandEnumerator SceneTransition::WaitForOut() {
    const auto isUncovered = std::make_shared<bool>(false);
    Out([isUncovered] { *isUncovered = true; });
    co_yield Commands::WaitWhile([isUncovered] { return !*isUncovered; }, timeoutFrames);
    if (!*isUncovered) AfterTransitionOut();
    co_yield nullptr;   // draws one frame without the transition before the caller continues
}

void SceneTransition::SetOverPopups(Engine::Handle<Engine::Camera> popupCamera) {
    GetComponent<Engine::Canvas>()->camera = popupCamera;
    GetObject().SetLayerOfTree(Engine::GetRenderLayer(popupCamera ? "Popups" : "UI"));
}

}  // namespace Corvex::Popup
