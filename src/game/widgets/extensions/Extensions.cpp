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

// Moves an object to another render layer, and returns the previous layers, so that the caller can restore them.
Extensions::Layers Extensions::SetLayerAndReturn(SceneObject& object, const std::string& layer, bool recursive) {
    const int newLayer = Engine::GetRenderLayer(layer);
    Layers previousLayers;
    const auto changeLayer = [&](SceneObject& changed) {
        previousLayers.emplace_back(changed, changed.GetLayer());
        changed.SetLayer(newLayer);
    };
    if (recursive) {
        object.ForEachInTree(changeLayer);
    } else {
        changeLayer(object);
    }
    return previousLayers;
}

// Returns hue, saturation, value and opacity. The hue is the position on the colour wheel, from 0 to 1: red is at 0, green at
// 1/3, and blue at 2/3.
Vector4 Extensions::ToHSV(Engine::Color color) {
    const float value = std::max({color.r, color.g, color.b});
    const float difference = value - std::min({color.r, color.g, color.b});
    if (difference <= 0) return {0, 0, value, color.a};   // grey has no hue
    float sixthsOfWheel;   // the strongest channel, and then a part of the way towards the second strongest
    if (value == color.r) {
        sixthsOfWheel = (color.g - color.b) / difference;
    } else if (value == color.g) {
        sixthsOfWheel = 2 + (color.b - color.r) / difference;
    } else {
        sixthsOfWheel = 4 + (color.r - color.g) / difference;
    }
    if (sixthsOfWheel < 0) sixthsOfWheel += 6;   // between blue and red
    const float hue = sixthsOfWheel / 6, saturation = difference / value;
    return {hue, saturation, value, color.a};
}

Vector3 Extensions::RotateAroundPivot(Vector3 target, Vector3 pivot, float angle, RotationDirection direction) {
    const float degrees = direction == RotationDirection::Right ? angle : -angle;
    return pivot + Engine::FromEuler({0, 0, degrees}) * (target - pivot);
}

// Returns a point on a cubic Bézier curve. `time` is 0 at its start, and 1 at its end.
Vector3 Extensions::Bezier4(Vector3 start, Vector3 controlPoint1, Vector3 controlPoint2, Vector3 end, float time) {
    // The curve as a polynomial: start + linear * time + quadratic * time² + cubic * time³
    const Vector3 linear = 3.0f * (controlPoint1 - start);
    const Vector3 quadratic = 3.0f * (start - 2.0f * controlPoint1 + controlPoint2);
    const Vector3 cubic = end - start + 3.0f * (controlPoint1 - controlPoint2);
    return start + time * (linear + time * (quadratic + time * cubic));
}

// Positions of objects were chosen for a screen of the standard format. Corrects a position for the real screen: if this screen is
// wider, moves the position outwards by the whole difference, and if it is narrower, inwards. `place` is relative to the middle of
// the screen, and `scaleFactor` converts pixels to its units.
Vector3 Extensions::ApplyResolutionOffset(Vector3 place, float scaleFactor) {
    const Vector2 screen = Engine::Screen::GetSize();
    const float standardWidth = ResolutionHelper::base.x / ResolutionHelper::base.y * screen.y;
    const float distance = (screen.x - standardWidth) / scaleFactor;   // negative if the screen is narrower
    const bool isRightOfMiddle = place.x > 0;
    place.x += isRightOfMiddle ? distance : -distance;
    return place;
}

bool Extensions::IsStillBefore(const Engine::Animator& animator, std::string_view target, float shareToWaitFor,
                               std::string_view previousState) {
    if (animator.IsInTransition() || animator.GetState() == target) return false;
    return animator.GetState() != previousState || animator.GetNormalizedTime() < shareToWaitFor;
}

void Extensions::SetNativePivot(Engine::Image& image) {
    Assert::IsNotNull(image.GetSprite(), "Sprite of the image needs to be set to calculate the native pivot.");
    if (image.GetSprite()) image.GetTransform().SetPivot(image.GetSprite()->pivot);
}

// Downloads a picture, and passes it to `action`. If that fails, logs an error, and doesn't call `action`.
Engine::Routine Extensions::LoadPicture(std::string url, std::function<void(Engine::SpriteRef)> action) {
    Assert::IsNotNull(action, "action");
    const auto request = Engine::WebRequest::Make("GET", url);
    const std::shared_ptr<void> abortAtEnd(nullptr, [request](void*) { request->Abort(); });   // also if this routine is stopped
    request->Send();
    co_await Engine::Until{[request] { return request->IsDone(); }};

    const bool hasResponse = request->GetResult() == Engine::WebResult::Success;
    const auto picture = hasResponse ? Engine::Sprite::ReadPng(request->GetResponse()) : nullptr;
    if (picture) {
        action(picture);
    } else {
        const std::string error = hasResponse ? "the response isn't a picture" : request->GetError();
        Logger::Log(Logger::LogCode::WWWLoadSpriteError, "Error: " + error, "requested url: " + url);
    }
}

Zuzivaz::Helper::Random& Extensions::GetRandom() {
    static Zuzivaz::Helper::Random random(static_cast<int>(Engine::Clock::GetUnixMilliseconds() % 1000));
    return random;
}

}  // namespace Corvex
