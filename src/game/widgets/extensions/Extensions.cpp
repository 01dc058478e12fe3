#include "game/widgets/extensions/Extensions.h"

#include "engine/core/Clock.h"
#include "engine/graphics/Screen.h"
#include "engine/platform/WebRequest.h"
#include "engine/scene/RenderLayers.h"
#include "game/foundation/logging/Assert.h"
#include "game/foundation/logging/Logger.h"
#include "game/widgets/layout/ResolutionHelper.h"

namespace Corvex {

using Assertions::Assert;
using Engine::Vector2;
using Engine::Vector3;
using Engine::Vector4;

void Extensions::SetLayer(SceneObject& object, const std::string& layer, bool recursive) {
    SetLayerAndReturn(object, layer, recursive);
}

Extensions::Layers Extensions::SetLayerAndReturn(SceneObject& object, const std::string& layer, bool recursive) {
    const int index = Engine::GetRenderLayer(layer);
    Layers before;
    const auto set = [&](SceneObject& each) {
        before.emplace_back(each, each.GetLayer());
        each.SetLayer(index);
    };
    if (recursive) {
        object.ForEachInTree(set);
    } else {
        set(object);
    }
    return before;
}

// Sorts the colour channels by value. Their order shows in which sixth of the colour wheel the hue is.
Vector4 Extensions::ToHSV(Engine::Color color) {
    constexpr float epsilon = std::numeric_limits<float>::min();
    const Vector4 greaterOfTwo = color.g >= color.b ? Vector4(color.g, color.b, 0, -1 / 3.0f)
                                                    : Vector4(color.b, color.g, -1, 2 / 3.0f);
    const Vector4 sorted = color.r >= greaterOfTwo.x
                               ? Vector4(color.r, greaterOfTwo.y, greaterOfTwo.z, greaterOfTwo.x)
                               : Vector4(greaterOfTwo.x, greaterOfTwo.y, greaterOfTwo.w, color.r);
    const float chroma = sorted.x - std::min(sorted.w, sorted.y);
    const float hue = std::abs(sorted.z + (sorted.w - sorted.y) / (6 * chroma + epsilon));
    return {hue, chroma / (sorted.x + epsilon), sorted.x, color.a};
}

Vector3 Extensions::RotateAroundPivot(Vector3 target, Vector3 pivot, float angle, RotationDirection direction) {
    const float degrees = direction == RotationDirection::Right ? angle : -angle;
    return pivot + Engine::FromEuler({0, 0, degrees}) * (target - pivot);
}

Vector3 Extensions::Bezier4(Vector3 start, Vector3 controlPoint1, Vector3 controlPoint2, Vector3 end, float time) {
    const Vector3 speed = 3.0f * (controlPoint1 - start);
    const Vector3 bend = 3.0f * (start - 2.0f * controlPoint1 + controlPoint2);
    const Vector3 twist = end - start + 3.0f * (controlPoint1 - controlPoint2);
    return start + time * (speed + time * (bend + time * twist));
}

Vector3 Extensions::ApplyResulutionOffset(Vector3 place, float scaleFactor) {
    const Vector2 screen = Engine::Screen::GetSize();
    const float offset = (screen.x - ResolutionHelper::base.x / ResolutionHelper::base.y * screen.y) / scaleFactor;
    return place + Vector3(place.x > 0 ? offset : -offset, 0, 0);
}

bool Extensions::IsAnimatingTo(const Engine::Animator& animator, std::string_view target, float percentToWaitFor,
                               std::string_view preAnimation) {
    if (animator.IsInTransition() || animator.GetState() == target) return false;
    return animator.GetState() != preAnimation || animator.GetNormalizedTime() < percentToWaitFor;
}

void Extensions::SetNativePivot(Engine::Image& image) {
    Assert::IsNotNull(image.GetSprite(), "Sprite of the image needs to be set to calculate the native pivot.");
    if (image.GetSprite()) image.GetTransform().SetPivot(image.GetSprite()->pivot);
}

Engine::Routine Extensions::LoadPicture(std::string url, std::function<void(Engine::SpriteRef)> action) {
    Assert::IsNotNull(action, "action");
    const auto request = Engine::WebRequest::Make("GET", url);
    const std::shared_ptr<void> release(nullptr, [request](void*) { request->Abort(); });   // aborts if this routine is stopped
    request->Send();
    co_await Engine::Until{[request] { return request->IsDone(); }};

    const bool hasAnswer = request->GetResult() == Engine::WebResult::Success;
    const auto picture = hasAnswer ? Engine::Sprite::ReadPng(request->GetResponse()) : nullptr;
    if (picture) {
        action(picture);
    } else {
        const std::string error = hasAnswer ? "the response isn't a picture" : request->GetError();
        Logger::Log(Logger::LogCode::WWWLoadSpriteError, "Error: " + error, "requested url: " + url);
    }
}

Zuzivaz::Helper::Random& Extensions::GetRandom() {
    static Zuzivaz::Helper::Random random(static_cast<int>(Engine::Clock::GetUnixMilliseconds() % 1000));
    return random;
}

}  // namespace Corvex
