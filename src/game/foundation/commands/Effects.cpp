#include <cmath>
#include <numbers>

#include "engine/core/Random.h"
#include "game/foundation/commands/Commands.h"
#include "game/foundation/commands/references/CameraExtensions.h"
#include "game/foundation/commands/references/TransformExtensions.h"

namespace CommandLibrary {
namespace {

constexpr float pi = std::numbers::pi_v<float>;

constexpr struct { float factor, frames; } swings[] = {   // for ShakeBy(); `frames` is in 1/60 seconds
    {0.75f, 1}, {1.25f, 2}, {0.78f, 2}, {1.09f, 2}, {0.92f, 2}, {1.04f, 3},
    {0.975f, 3}, {1.01f, 3}, {0.99f, 3}, {1.005f, 3}, {1.0f, 3},
};

// Returns a random point whose distance from the center is at most 1. Points near the center are a bit more likely, which is good
// enough for shaking.
template <class V>
V PickPointInUnitBall() {
    V point;
    for (int i = 0; i < V::length(); ++i) point[i] = Engine::Random::Range(-1.0f, 1.0f);
    const float length = glm::length(point);
    if (length <= 1) return point;
    const V direction = point / length;
    return direction * Engine::Random::Range(0.0f, 1.0f);
}

// Returns a random rotation of at most `maxDegrees`. Rotations around three axes can add up to more than that. Then only a part of
// the rotation is used.
Quaternion PickRotation(float maxDegrees) {
    Vector3 angles;
    for (int i = 0; i < 3; ++i) angles[i] = Engine::Random::Range(-maxDegrees, maxDegrees);
    const Quaternion rotation = Engine::FromEuler(angles);
    const float angle = glm::degrees(2 * std::acos(std::min(std::abs(rotation.w), 1.0f)));
    if (angle <= maxDegrees) return rotation;
    return glm::slerp(Quaternion(1, 0, 0, 0), rotation, Engine::Random::Range(0.0f, maxDegrees / angle));
}

// Moves a value to random places, and then back. `pick` returns the next place. `move` creates a tween to that place.
template <class T, class Pick, class Move>
CommandDelegate Jitter(Ref<T> reference, int numBounces, double duration, Pick pick, Move move) {
    if (numBounces < 1) ThrowArgumentOutOfRange("numBounces", numBounces, "Must be larger than 0.");
    const double durationOfMove = duration / (numBounces + 1);
    return Commands::Defer([=] {
        const T base = reference.GetValue();
        CommandList moves;
        for (int i = 0; i < numBounces; ++i) moves.push_back(move(reference, pick(base), durationOfMove));
        moves.push_back(move(reference, base, durationOfMove));
        return Commands::Sequence(std::move(moves));
    });
}

// Swings a value once around its present one.
struct Oscillation {
    Ref<float> single;
    float amount;
    float base = 0;

    void Begin() { base = single.GetValue(); }
    void Step(double t) { single.SetValue(base + std::sin(static_cast<float>(t) * 2 * pi) * amount); }
};

// Three oscillations that fade out. They always end with an amplitude of 0.01, whatever `amount` is.
float GetWobble(float amount, double t) {
    if (amount <= 0 || t >= 1) return 0;
    const auto share = static_cast<float>(t);
    return amount * std::sin(3 * share * 2 * pi) / std::exp(std::log(100 * amount) * share);
}

// Swings a value around its present one, until the swings have faded out.
struct Wobbling {
    Ref<float> single;
    float amount;
    float base = 0;

    void Begin() { base = single.GetValue(); }
    void Step(double t) { single.SetValue(base + GetWobble(amount, t)); }
};

// Makes an object alternately wide and flat, or narrow and high. Its area stays the same.
struct Squashing {
    Ref<Vector2> scale;
    float amplitude;
    Vector2 start = {0, 0};

    void Begin() { start = scale.GetValue(); }
    void Step(double t) {
        if (t >= 1) return scale.SetValue(start);
        const float x = start.x + GetWobble(amplitude, t);
        scale.SetValue({x, x == 0 ? scale.GetValue().y : start.x * start.y / x});
    }
};

Vector3 Normalize(Vector3 axis, const char* name) {
    const float length = glm::length(axis);
    if (length == 0) throw std::logic_error(fmt::format("{} must have non-zero magnitude.", name));
    return axis / length;
}

// Refers to the components of `vector` along the axes x and y, which must be perpendicular and have the length 1. The component
// along the third axis doesn't change.
Ref<Vector2> ToPlaneRef(Ref<Vector3> vector, Vector3 x, Vector3 y) {
    const Vector3 z = glm::cross(y, x);   // the opposite direction would give the same result
    return {[=] { return Vector2(glm::dot(vector.GetValue(), x), glm::dot(vector.GetValue(), y)); },
            [=](Vector2 value) {
                vector.SetValue(x * value.x + y * value.y + z * glm::dot(vector.GetValue(), z));
            }};
}

}  // namespace

// Makes the size of something swing around `baseSize`, less and less each time. With `limitMin`, it never gets smaller than
// `baseSize`. `scaleShake` makes the swings larger or smaller.
CommandDelegate Commands::ShakeBy(Ref<float> reference, float baseSize, bool limitMin, float scaleShake) {
    // `swings` is a table. Each swing has a factor for the size, and a duration in frames.
    return ForEachSequence(swings, [=](const auto& swing) {
        // For 1, the formula would only add rounding errors.
        const float factor = scaleShake == 1 ? swing.factor : (swing.factor - 1) * scaleShake + 1;
        const float minFactor = limitMin ? 1 : 0;
        const float size = baseSize * std::max(factor, minFactor);
        constexpr float framesPerSecond = 60;
        return ChangeTo(reference, size, swing.frames / framesPerSecond, Ease::InOutSin());
    });
}

CommandDelegate Commands::ShakeCam(Handle<Engine::Camera> cam, float scaleShake) {
    const Ref<float> size = CameraExtensions::ToOrthographicSize(cam);
    return ShakeBy(size, size.GetValue(), /*limitMin=*/false, scaleShake);
}

CommandDelegate Commands::ShakeTransform(TransformTarget target, bool limitMin) {
    const Ref<Vector3> scale = TransformExtensions::ToScaleRef(target.transform);
    const Ref<float> uniform([=] { return scale.GetValue().x; }, [=](float size) { scale.SetValue(Vector3(size)); });
    return ShakeBy(uniform, uniform.GetValue(), limitMin);
}

int Commands::CountShakes(double duration) { return static_cast<int>(std::ceil(static_cast<float>(duration) * 12)); }

template <class V>
CommandDelegate Commands::Shake(Ref<V> vector, Value<V> amount, int numBounces, double duration) {
    return Jitter(vector, numBounces, duration, [=](V base) { return base + PickPointInUnitBall<V>() * amount; },
                  [](Ref<V> moved, V end, double time) { return ChangeTo(moved, end, time); });
}
template CommandDelegate Commands::Shake<Vector2>(Ref<Vector2>, Vector2, int, double);
template CommandDelegate Commands::Shake<Vector3>(Ref<Vector3>, Vector3, int, double);

CommandDelegate Commands::Shake(Ref<Quaternion> rotation, float degrees, int numBounces, double duration) {
    if (degrees <= 0 || degrees > 180) ThrowArgumentOutOfRange("amount", degrees, "Must be larger than 0.");
    return Jitter(rotation, numBounces, duration, [=](Quaternion base) { return base * PickRotation(degrees); },
                  [](Ref<Quaternion> turned, Quaternion end, double time) { return RotateTo(turned, end, time); });
}

// Makes an object larger, and then as large as before. Defer() reads its present size when the command starts.
CommandDelegate Commands::PulsateScale(Ref<Vector3> scale, float amount, double duration) {
    CheckDurationGreaterThanOrEqualToZero(duration);
    return Defer([=] {
        return Sequence(ScaleBy(scale, Vector3(1 + amount), duration * 0.5, Ease::Smooth()),
                        ChangeTo(scale, scale.GetValue(), duration * 0.5, Ease::Smooth()));
    });
}
// Increases a value, and then brings it back. Defer() reads the present value when the command starts.
CommandDelegate Commands::PulsateScale(Ref<float> scale, float amount, double duration) {
    CheckDurationGreaterThanOrEqualToZero(duration);
    return Defer([=] {
        return Sequence(ChangeBy(scale, amount, duration * 0.5, Ease::Smooth()),
                        ChangeTo(scale, scale.GetValue(), duration * 0.5, Ease::Smooth()));
    });
}

CommandDelegate Commands::Oscillate(Ref<float> single, float amount, double duration, CommandEase ease) {
    return Tween(Oscillation{single, amount}, duration, std::move(ease));
}

// Turns an object back and forth once around its present rotation.
CommandDelegate Commands::Wiggle(Ref<Quaternion> rotation, float degrees, double duration, Vector3 axis) {
    CheckDurationGreaterThanOrEqualToZero(duration);
    axis = Normalize(axis, "Axis");
    return Defer([=] {
        const Quaternion start = rotation.GetValue();
        const auto getStartAngle = [] { return 0.0f; };   // Oscillate() only asks for it at the start
        const Ref<float> angle(getStartAngle, [=](float degreesNow) {
            rotation.SetValue(start * glm::angleAxis(glm::radians(degreesNow), axis));
        });
        return Oscillate(angle, degrees, duration, Ease::Smooth());
    });
}

CommandDelegate Commands::Wobble(Ref<float> single, float amount, double duration) {
    return Tween(Wobbling{single, amount}, duration, {});
}

CommandDelegate Commands::SquashAndStretch(Ref<Vector2> scale, float amplitude, double duration) {
    return Tween(Squashing{scale, amplitude}, duration, {});
}

// Makes an object wobble like jelly. It gets short in the direction `normal` and long in the direction `tangent`, and then the
// other way round.
CommandDelegate Commands::SquashAndStretch(Ref<Vector3> scale, float amplitude, double duration, Vector3 normal,
                                           Vector3 tangent) {
    normal = Normalize(normal, "Normal");
    tangent = Normalize(tangent, "Tangent");
    // Reads and writes the scale in these two directions: x is the scale along `tangent`, and y the scale along `normal`.
    const Ref<Vector2> scaleInPlane = ToPlaneRef(scale, tangent, normal);
    return SquashAndStretch(scaleInPlane, amplitude, duration);
}

// Lets an object grow or shrink to `endScale` while it wobbles like jelly: it gets flat in the direction `normal` and long in the
// direction `tangent`, and then the other way round. The object reaches its new size after a quarter of the time, and only wobbles
// after that.
CommandDelegate Commands::ScaleSquashAndStretchTo(Ref<Vector3> scale, Vector3 endScale, float amplitude,
                                                  double duration, Vector3 normal, Vector3 tangent) {
    // Both effects change the same scale. So each of them gets a value of its own, and the object gets the product.
    const auto wobbleFactor = Ref<Vector3>::Create(Vector3(1));
    const auto scaleWithoutWobble = Ref<Vector3>::Create(Vector3(0));   // is set when the animation starts
    const auto readStartScale = [=] { scaleWithoutWobble.SetValue(scale.GetValue()); };
    const auto applyBoth = [=](double) { scale.SetValue(wobbleFactor.GetValue() * scaleWithoutWobble.GetValue()); };
    return Sequence(Do(readStartScale),
                    Parallel(SquashAndStretch(wobbleFactor, amplitude, duration, normal, tangent),
                             ChangeTo(scaleWithoutWobble, endScale, duration / 4, Ease::Smooth()),
                             Duration(applyBoth, duration)));   // calls applyBoth() in each frame
}

// Like ScaleSquashAndStretchTo(), but starts at `startScale` and ends at the present scale.
CommandDelegate Commands::ScaleSquashAndStretchFrom(Ref<Vector3> scale, Vector3 startScale, float amplitude,
                                                    double duration, Vector3 normal, Vector3 tangent) {
    return Defer([=] {
        const Vector3 end = scale.GetValue();
        scale.SetValue(startScale);
        return ScaleSquashAndStretchTo(scale, end, amplitude, duration, normal, tangent);
    });
}

// Activates an object, and lets it grow from nothing to `scale`, which is usually its normal size.
CommandDelegate Commands::Appear(Handle<Engine::SceneObject> object, float seconds, float scale, CommandEase ease) {
    if (!ease) ease = Ease::OutBounce();
    const auto activate = [object] {
        object->SetActive(true);
        object->GetTransform().SetLocalScale(Vector3(0));
    };
    return Sequence(Do(activate), ScaleTo(object, scale, seconds, std::move(ease)));
}

// Lets an object shrink from `scale`, which is usually its normal size, to nothing. Doesn't deactivate it afterwards.
CommandDelegate Commands::Vanish(Handle<Engine::SceneObject> object, float seconds, float scale, CommandEase ease) {
    if (!ease) ease = Ease::OutSin();
    const auto activate = [object, scale] {
        object->SetActive(true);
        object->GetTransform().SetLocalScale(Vector3(scale));
    };
    return Sequence(Do(activate), ScaleTo(object, 0, seconds, std::move(ease)));
}

CommandEnumerator Commands::PlayScaleHighlight(TransformTarget target, float time, float scale) {
    static constexpr float factors[] = {1.1f, 0.95f, 1};
    for (float factor : factors) co_yield ScaleTo(target, scale * factor, time / 3, Ease::InOutSin());
}

// Moves an object along a cubic Bezier curve from its present position to `end`.
CommandEnumerator Commands::MoveAlongBezier(TransformTarget target, Vector3 controlPoint1, Vector3 controlPoint2,
                                            Vector3 end, float duration, CommandEase ease) {
    const Vector3 start = target.transform->GetPosition();
    // The curve is the polynomial start + linear * t + quadratic * t² + cubic * t³.
    const Vector3 linear = 3.0f * (controlPoint1 - start);
    const Vector3 quadratic = 3.0f * (start + controlPoint2) - 6.0f * controlPoint1;
    const Vector3 cubic = end + 3.0f * (controlPoint1 - controlPoint2) - start;
    co_yield Duration(
        [=](double progress) {   // from 0 to 1
            const auto t = static_cast<float>(progress);
            target.transform->SetPosition(start + t * (linear + t * (quadratic + t * cubic)));
        },
        duration, std::move(ease));
}

// Turns an object to the left and to the right several times, and then back to its first rotation.
CommandEnumerator Commands::RotationWobble(TransformTarget target, float zDegrees, int wobbleCount, double duration,
                                           CommandEase ease) {
    const Quaternion start = target.transform->GetRotation();
    const double durationOfTurn = duration / (std::max(wobbleCount, 0) + 1);
    for (int i = 0; i < wobbleCount; ++i) co_yield RotateToZ(target, i % 2 == 0 ? zDegrees : -zDegrees, durationOfTurn, ease);
    co_yield RotateTo(target, start, durationOfTurn, ease);
}

// Lets a reward fly along an arc, for example to the counter where it belongs. The path is bent because the horizontal movement
// starts more slowly than the vertical one. Both also follow `ease`. The z of `offset` is ignored.
//
// `mirrorsEaseOfY` reverses `ease` for the vertical movement. If `ease` starts slowly, this movement starts fast instead, and the
// path is bent even more.
CommandDelegate Commands::MoveByRewardArc(TransformTarget target, Vector3 offset, double duration, CommandEase ease,
                                          bool isLocalSpace, bool mirrorsEaseOfY) {
    if (!ease) ease = Ease::Linear();
    const CommandEase easeX = Ease::ChainComposite({Ease::InCubic(), ease});   // InCubic() is the slow start
    const CommandEase easeY = mirrorsEaseOfY ? Ease::OutEase(ease) : ease;
    return Parallel(MoveBy(target, {offset.x, 0, 0}, duration, easeX, isLocalSpace),
                    MoveBy(target, {0, offset.y, 0}, duration, easeY, isLocalSpace));
}

}  // namespace CommandLibrary
