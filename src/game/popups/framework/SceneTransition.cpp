#include "game/popups/framework/SceneTransition.h"

#include "engine/graphics/Camera.h"
#include "engine/graphics/Canvas.h"
#include "engine/graphics/PicturesAhead.h"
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

constexpr int longestWait = 300;   // frames, for an animation that doesn't tell
constexpr int longestLoad = 30;    // frames, until the pictures behind it are there

struct Moment {
    std::string_view clip, event;
};
constexpr Moment moments[] = {{"PlaneIn", "OnCloudsMovedIn"},
                              {"PlaneOut", "OnCloudsMovedOut"},
                              {"BushesIn", "OnCloudsMovedIn"},
                              {"BushesOut", "OnCloudsMovedOut"}};

void LoadAhead(const Engine::SceneObject& curtain, TransitionType type) {   // while its parts are still beside the screen
    for (const auto& part : curtain.GetChildren()) {
        const bool isOfBushes = part->GetName().starts_with("Bushes");
        if (isOfBushes == (type == TransitionType::Bushes)) Engine::LoadPicturesAhead(*part);
    }
}

}  // namespace

void SceneTransition::Describe(Engine::Fields& fields) {
    AUTHORED(fields, transitionAnimator, cloudEventListener);
}

void SceneTransition::OnCreate() {
    ASSERT_PRESENT(transitionAnimator, cloudEventListener);
    for (const auto& [clip, event] : moments) {
        Assert::IsTrue(transitionAnimator->HasEvent(clip, event), fmt::format("{} never calls {}", clip, event));
    }
    cloudEventListener->Init([this] { AfterTransitionIn(); }, [this] { AfterTransitionOut(); });
    ways.changed = [self = Engine::Handle(this)](bool isHeld) {
        if (self) self->isWayLost = !isHeld && self->isClosed;
    };
    GetObject().SetActive(false);
}

void SceneTransition::OnUpdate() {
    if (std::exchange(isWayLost, false)) wayLost();
}

void SceneTransition::In(TransitionType type, std::function<void()> onMovedIn) {
    isClosed = true;
    opening.Stop();
    GetObject().SetActive(true);
    LoadAhead(GetObject(), type);
    transitionAnimator->SetBool(type == TransitionType::Bushes ? "BushesIn" : "PlaneIn", true);
    afterTransitionInAction = std::move(onMovedIn);
    if (isCovered) AfterTransitionIn();   // since before, and so its animation won't tell
}

void SceneTransition::AfterTransitionIn() {
    isCovered = true;
    if (afterTransitionInAction) afterTransitionInAction();
}

void SceneTransition::Out(std::function<void()> onTransitionOut) {
    isClosed = false;
    afterTransitionOutAction = [this, onTransitionOut = std::move(onTransitionOut)] {
        isInPlaneTransition = false;
        GetObject().SetActive(false);
        if (onTransitionOut) onTransitionOut();
    };
    if (!GetObject().IsActive()) return AfterTransitionOut();   // nothing covers the screen
    opening.Stop();
    opening = StartRoutine(Open());
}

Engine::Routine SceneTransition::Open() {
    for (int i = 0; i < longestLoad && Engine::Texture::IsLoadingAhead(); ++i) co_await Engine::NextFrame{};
    isCovered = false;
    transitionAnimator->SetBool("PlaneIn", false);
    transitionAnimator->SetBool("BushesIn", false);
}

CommandEnumerator SceneTransition::WaitForIn(TransitionType type) {
    if (type == TransitionType::Plane) isInPlaneTransition = true;
    co_yield Commands::WaitForCall([this, type](Commands::Done done) { In(type, done); }, longestWait);
    co_yield nullptr;
}

CommandEnumerator SceneTransition::WaitForOut() {
    const auto isFree = std::make_shared<bool>(false);
    Out([isFree] { *isFree = true; });
    co_yield Commands::WaitWhile([isFree] { return !*isFree; }, longestWait);
    if (!*isFree) AfterTransitionOut();
    co_yield nullptr;
}

void SceneTransition::SetOverPopups(Engine::Handle<Engine::Camera> popupCamera) {
    GetComponent<Engine::Canvas>()->camera = popupCamera;
    GetObject().SetLayerOfTree(Engine::GetRenderLayer(popupCamera ? "Popups" : "UI"));
}

}  // namespace Corvex::Popup
