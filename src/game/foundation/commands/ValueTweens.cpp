#include <cmath>
#include <limits>

#include "game/foundation/commands/Commands.h"

namespace CommandLibrary {
namespace {

// The type that a T can be multiplied with: double for a double, and float for everything else, such as vectors.
template <class T>
using Factor = std::conditional_t<std::same_as<T, double>, double, float>;

template <class T>
T Mix(T start, T end, double t) {
    return start + (end - start) * static_cast<Factor<T>>(t);
}

// Changes a value from `start` to `end`. `readAtStart` points to one of these two fields. When the tween starts, that field is set
// to the current value.
template <class T>
struct Change {
    Ref<T> reference;
    T start, end;
    T Change::*readAtStart;

    void Begin() { this->*readAtStart = reference.GetValue(); }
    void Step(double t) { reference.SetValue(Mix(start, end, t)); }
};

// Moves a position to another one that may move, too.
struct Pursuit {
    Ref<Vector3> reference, end;
    Vector3 start = {0, 0, 0};

    void Begin() { start = reference.GetValue(); }
    void Step(double t) { reference.SetValue(Mix(start, end.GetValue(), t)); }
};

// Adds `offset` little by little. Other tweens can change the same value meanwhile, because each step only adds its own part.
template <class T>
struct Addition {
    Ref<T> reference;
    T offset;
    double lastT = 0;

    void Begin() { lastT = 0; }
    void Step(double t) {
        const double addedT = t - lastT;
        lastT = t;
        reference.SetValue(reference.GetValue() + offset * static_cast<Factor<T>>(addedT));
    }
};

// Scales a value little by little. Each step replaces the factor of the previous one. Other tweens can change the value, too.
template <class T>
struct Multiplication {
    Ref<T> reference;
    T scaleFactor;
    T lastFactor = T(1);
    T valueBeforeZero = T(0);   // the unscaled value; saved before scaling by 0, because a division can't restore it

    void Begin() { lastFactor = T(1); }

    // Called in each frame, with the progress `t` from 0 to 1. Meanwhile, the factor goes from 1 to `scaleFactor`. Other animations
    // can change the value, too. To keep their changes, divides the value by the factor of the last frame, and multiplies it by the
    // new one.
    void Step(double t) {
        T value = reference.GetValue();
        const auto progress = static_cast<Factor<T>>(t);   // a type that a T can be multiplied with
        const T factor = (scaleFactor - T(1)) * progress + T(1);
        if constexpr (std::floating_point<T>) {
            ReplaceFactor(value, factor, lastFactor, valueBeforeZero);
        } else {
            for (int i = 0; i < T::length(); ++i) ReplaceFactor(value[i], factor[i], lastFactor[i], valueBeforeZero[i]);
        }
        reference.SetValue(value);
    }

    // Replaces `lastFactor`, by which the value is already scaled, with `factor`. A value that was scaled by 0 can't be divided by
    // `lastFactor`, so `valueBeforeZero` is used instead.
    template <class Number>
    static void ReplaceFactor(Number& value, Number factor, Number& lastFactor, Number& valueBeforeZero) {
        if (factor == 0 && lastFactor != 0) valueBeforeZero = value / lastFactor;
        value = lastFactor == 0 ? valueBeforeZero * factor : value * factor / lastFactor;
        lastFactor = factor;
    }
};

// Rounds a number to an integer. Throws if it is too large for this type of integer.
template <std::signed_integral Integer>
Integer RoundTo(double value) {
    constexpr double lowest = static_cast<double>(std::numeric_limits<Integer>::min());
    constexpr double highestPlusOne = -lowest;   // a double can represent this exactly, but not always the highest integer
    const double rounded = std::round(value);
    const bool fits = rounded >= lowest && rounded < highestPlusOne;   // false for NaN, too
    if (!fits) throw std::overflow_error("a tween exceeds its integer type");
    return static_cast<Integer>(rounded);
}

// Lets an animation change an integer, such as a counter, in small steps. The returned reference remembers the exact number, and
// sets the integer to the rounded one. Without this, steps of less than a half would get lost.
template <std::signed_integral Integer>
Ref<double> MakeDoubleRef(const Ref<Integer>& reference) {
    const Ref<double> exact = Ref<double>::Create(reference.GetValue());
    return {[exact] { return exact.GetValue(); },
            [exact, reference](double value) {
                exact.SetValue(value);
                reference.SetValue(RoundTo<Integer>(value));
            }};
}

// Runs the tween on a double, which starts at the integer's value. The integer is set to the rounded result.
template <class Integer, class MakeTween>
CommandDelegate TweenInteger(const Ref<Integer>& reference, const MakeTween& makeTween) {
    const Ref<double> exact = MakeDoubleRef(reference);
    return Commands::Sequence(Commands::Do([=] { exact.SetValue(reference.GetValue()); }), makeTween(exact));
}

// Changes a rectangle. `anchorPoint` is a point in it, such as {0.5, 0.5} for the center, which moves in a straight line. If the
// ease overshoots, only the size does. `readAtStart` is the field that is set to the current rectangle when the tween starts.
struct RectChange {
    Ref<Rect> reference;
    Rect start, end;
    Vector2 anchorPoint;
    Rect RectChange::*readAtStart;

    void Begin() { this->*readAtStart = reference.GetValue(); }
    void Step(double t) {   // `t` exceeds 1 if the ease overshoots
        const Vector2 size = Mix(start.size, end.size, t);
        const Vector2 anchor = Mix(GetAnchor(start), GetAnchor(end), std::clamp(t, 0.0, 1.0));
        reference.SetValue({anchor - size * anchorPoint, size});
    }
    Vector2 GetAnchor(const Rect& rect) const { return rect.min + rect.size * anchorPoint; }
};

// Interpolates along the shorter way. `t` isn't clamped, so rotations can overshoot.
Quaternion MixRotations(Quaternion start, Quaternion end, double t) {
    if (glm::dot(start, end) < 0) end = -end;
    return glm::normalize(start + (end - start) * static_cast<float>(t));
}

// Rotates from `start` to `end`. `readAtStart` is the field that is set to the current rotation when the tween starts.
struct Turn {
    Ref<Quaternion> rotation;
    Quaternion start, end;
    Quaternion Turn::*readAtStart;

    void Begin() { this->*readAtStart = rotation.GetValue(); }
    void Step(double t) { rotation.SetValue(MixRotations(start, end, t)); }
};

// Adds a rotation little by little, so that other tweens can rotate the same object.
struct AddedTurn {
    Ref<Quaternion> rotation;
    Quaternion offset;
    double lastT = 0;

    void Begin() { lastT = 0; }
    // Only adds the difference to the last step, because other animations may turn the same object at the same time.
    void Step(double t) {
        const Quaternion none(1, 0, 0, 0);
        const Quaternion alreadyAdded = MixRotations(none, offset, lastT);
        lastT = t;
        rotation.SetValue(rotation.GetValue() * (MixRotations(none, offset, t) * glm::inverse(alreadyAdded)));
    }
};

// Changes an angle, in degrees.
struct AngleChange {
    Ref<float> rotation;
    float end;
    RotationType type;
    float start = 0;

    void Begin() { start = rotation.GetValue(); }
    void Step(double t) {
        if (type == RotationType::Right) throw std::logic_error("RotationType.Right not implemented yet!");
        rotation.SetValue(start + GetDegreesToTurn() * static_cast<float>(std::clamp(t, 0.0, 1.0)));
    }
    // Returns how far to turn from the angle `start` to the angle `end`. Positive degrees turn to the left, and negative ones to
    // the right.
    float GetDegreesToTurn() const {
        const float difference = end - start;
        if (type == RotationType::Left) return difference;   // from 0 to 720, this makes two full turns
        // RotationType::Shortest makes no full turns, and takes the shorter way.
        const float withoutFullTurns = difference - std::floor(difference / 360) * 360;
        const float degreesToLeft = std::clamp(withoutFullTurns, 0.0f, 360.0f);   // rounding errors can exceed these limits
        return degreesToLeft > 180 ? degreesToLeft - 360 : degreesToLeft;
    }
};

}  // namespace

// Calls `command` in each frame for `duration` seconds, with the progress from 0 to 1.
CommandDelegate Commands::Duration(CommandDuration command, double duration, CommandEase ease) {
    CheckArgumentNonNull(command, "command");
    struct Steps {
        CommandDuration command;

        void Begin() {}
        void Step(double t) { command(t); }
    };
    return Tween(Steps{std::move(command)}, duration, std::move(ease));
}

// Changes a value from its present one to `end`. Integers are changed through a number with a fraction, which is rounded.
template <class T>
CommandDelegate Commands::ChangeTo(Ref<T> reference, Value<T> end, double duration, CommandEase ease) {
    if constexpr (std::integral<T>) {
        return TweenInteger(reference, [=](Ref<double> exact) { return ChangeTo(exact, end, duration, ease); });
    } else {
        // `readAtStart` tells the tween to set `start` to the present value when it begins.
        return Tween(Change<T>{.reference = reference, .start = {}, .end = end, .readAtStart = &Change<T>::start}, duration,
                     std::move(ease));
    }
}

// Adds `offset` to a value little by little. Integers are changed through a number with a fraction, which is rounded.
template <class T>
CommandDelegate Commands::ChangeBy(Ref<T> reference, Value<T> offset, double duration, CommandEase ease) {
    if constexpr (std::integral<T>) {
        return TweenInteger(reference, [=](Ref<double> exact) { return ChangeBy(exact, offset, duration, ease); });
    } else {
        return Tween(Addition<T>{reference, offset}, duration, std::move(ease));
    }
}

// Sets a value to `start`, and then brings it back to its present one. Integers are changed through a number with a fraction, which
// is rounded.
template <class T>
CommandDelegate Commands::ChangeFrom(Ref<T> reference, Value<T> start, double duration, CommandEase ease) {
    if constexpr (std::integral<T>) {
        return TweenInteger(reference, [=](Ref<double> exact) { return ChangeFrom(exact, start, duration, ease); });
    } else {
        // `readAtStart` tells the tween to set `end` to the present value when it begins.
        return Tween(Change<T>{.reference = reference, .start = start, .end = {}, .readAtStart = &Change<T>::end}, duration,
                     std::move(ease));
    }
}

template <class T>
CommandDelegate Commands::ScaleBy(Ref<T> reference, Value<T> scaleFactor, double duration, CommandEase ease) {
    return Tween(Multiplication<T>{reference, scaleFactor}, duration, std::move(ease));
}

#define INSTANTIATE_CHANGES(T)                                                         \
    template CommandDelegate Commands::ChangeTo<T>(Ref<T>, T, double, CommandEase);    \
    template CommandDelegate Commands::ChangeBy<T>(Ref<T>, T, double, CommandEase);    \
    template CommandDelegate Commands::ChangeFrom<T>(Ref<T>, T, double, CommandEase);
#define INSTANTIATE_ALL(T) \
    INSTANTIATE_CHANGES(T) \
    template CommandDelegate Commands::ScaleBy<T>(Ref<T>, T, double, CommandEase);

INSTANTIATE_CHANGES(short)
INSTANTIATE_CHANGES(int)
INSTANTIATE_CHANGES(long)
INSTANTIATE_ALL(float)
INSTANTIATE_ALL(double)
INSTANTIATE_ALL(Vector2)
INSTANTIATE_ALL(Vector3)
INSTANTIATE_ALL(Vector4)

Ref<double> Commands::ToDoubleRef(Ref<short> reference) { return MakeDoubleRef(reference); }
Ref<double> Commands::ToDoubleRef(Ref<int> reference) { return MakeDoubleRef(reference); }
Ref<double> Commands::ToDoubleRef(Ref<long> reference) { return MakeDoubleRef(reference); }

CommandDelegate Commands::ChangeTo(Ref<Vector3> vector, Ref<Vector3> endVector, double duration, CommandEase ease) {
    return Tween(Pursuit{vector, endVector}, duration, std::move(ease));
}

CommandDelegate Commands::ChangeTo(Ref<Rect> reference, Rect endRect, double duration, CommandEase ease) {
    return ChangeTo(reference, endRect, duration, {0.5f, 0.5f}, std::move(ease));
}
CommandDelegate Commands::ChangeTo(Ref<Rect> reference, Rect endRect, double duration, Vector2 anchorPoint,
                                   CommandEase ease) {
    return Tween(RectChange{reference, {}, endRect, anchorPoint, &RectChange::start}, duration, std::move(ease));
}
CommandDelegate Commands::ChangeFrom(Ref<Rect> reference, Rect startRect, double duration, CommandEase ease) {
    return ChangeFrom(reference, startRect, duration, {0.5f, 0.5f}, std::move(ease));
}
CommandDelegate Commands::ChangeFrom(Ref<Rect> reference, Rect startRect, double duration, Vector2 anchorPoint,
                                     CommandEase ease) {
    return Tween(RectChange{reference, startRect, {}, anchorPoint, &RectChange::end}, duration, std::move(ease));
}

CommandDelegate Commands::RotateTo(Ref<Quaternion> rotation, Quaternion end, double duration, CommandEase ease) {
    return Tween(Turn{rotation, end, end, &Turn::start}, duration, std::move(ease));
}
CommandDelegate Commands::RotateBy(Ref<Quaternion> rotation, Quaternion offset, double duration, CommandEase ease) {
    return Tween(AddedTurn{rotation, offset}, duration, std::move(ease));
}
CommandDelegate Commands::RotateFrom(Ref<Quaternion> rotation, Quaternion start, double duration, CommandEase ease) {
    return Tween(Turn{rotation, start, start, &Turn::end}, duration, std::move(ease));
}
CommandDelegate Commands::RotateTo(Ref<float> degrees, float end, double duration, CommandEase ease,
                                   RotationType type) {
    return Tween(AngleChange{degrees, end, type}, duration, std::move(ease));
}

}  // namespace CommandLibrary
