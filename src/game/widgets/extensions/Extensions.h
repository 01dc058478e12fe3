#pragma once

#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "engine/animation/Animator.h"
#include "engine/core/Math.h"
#include "engine/graphics/Image.h"
#include "engine/graphics/SpriteRenderer.h"
#include "engine/scene/Routine.h"
#include "game/foundation/extensions/Random.h"

namespace Corvex {

enum class RotationDirection { Left, Right };

// Helper functions for many screens.
class Extensions {
    using Vector2 = Engine::Vector2;
    using Vector3 = Engine::Vector3;
    using Vector4 = Engine::Vector4;
    using SceneObject = Engine::SceneObject;

public:
    // Formats the text between <h> and </h> in bold and with `highlightMaterial`. If the tags don't match, removes all of them.
    static std::string AsTextWithHighlights(const std::string& formattedMessage, const std::string& highlightMaterial);
    static Vector3 Bezier4(Vector3 start, Vector3 controlPoint1, Vector3 controlPoint2, Vector3 end, float time);
    // Moves `place` outwards on wide screens, and inwards on narrow screens.
    static Vector3 ApplyResolutionOffset(Vector3 place, float scaleFactor);

    // --- Unused

    static std::string WithSize(const std::string& text, int percentageValue);

    // Rounds up to a rounder number. For example, 20,001 becomes 25,000.
    static int RoundToFinalAmount(int gold, std::optional<int> customStep = {});

    // These functions change an object's render layer. SetLayerAndReturn() returns the previous
    // layers, so that the caller can restore them.
    using Layers = std::vector<std::pair<Engine::Handle<SceneObject>, int>>;
    static void SetLayer(SceneObject& object, const std::string& layer, bool recursive);
    static Layers SetLayerAndReturn(SceneObject& object, const std::string& layer, bool recursive);

    // ToHSV() returns hue, saturation, value and opacity, each from 0 to 1. ToSimpleHSV() only returns the hue.
    static Vector4 ToHSV(Engine::Color color);
    static Vector4 ToSimpleHSV(Engine::Color color) { return {ToHSV(color).x, 0, 0, 0}; }

    static Vector3 RotateAroundPivot(Vector3 target, Vector3 pivot, float angle, RotationDirection direction);

    static Vector2 GetWorldSize(const Engine::Sprite& sprite) { return sprite.size / Engine::Sprite::pixelsPerUnit; }
    static void SetNativePivot(Engine::Image& image);   // sets the image's pivot to that of its sprite

    // Returns false if the animator is in a transition, or has reached the state `target`. Also returns false if the
    // animator has played at least the share `shareToWaitFor`, from 0 to 1, of the state `previousState`.
    static bool IsStillBefore(const Engine::Animator& animator, std::string_view target, float shareToWaitFor,
                              std::string_view previousState);

    static Engine::Routine LoadPicture(std::string url, std::function<void(Engine::SpriteRef)> action);

    // Appends entries, and then removes the oldest ones until at most `sizeLimit` are left.
    template <class T>
    static void LimitedFifoPush(std::vector<T>& list, int sizeLimit, std::vector<T> range) {
        list.insert(list.end(), std::make_move_iterator(range.begin()), std::make_move_iterator(range.end()));
        const int surplus = static_cast<int>(list.size()) - sizeLimit;
        if (surplus > 0) list.erase(list.begin(), list.begin() + surplus);
    }
    template <class T>
    static void LimitedFifoPush(std::vector<T>& list, int sizeLimit, T item) {
        LimitedFifoPush(list, sizeLimit, std::vector<T>{std::move(item)});
    }
    template <class T>
    static T TakeAndRemove(std::vector<T>& list, int index) {
        T removed = std::move(list.at(index));
        list.erase(list.begin() + index);
        return removed;
    }

    static Zuzivaz::Helper::Random& GetRandom();   // shared by all callers, and seeded by the clock
};

}  // namespace Corvex
