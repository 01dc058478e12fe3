#pragma once

#include <memory>

#include "game/foundation/commands/Ref.h"

namespace CommandLibrary {

// An object that can be set to any value between two others. Interpolate() sets this value and returns it.
template <class T>
class IInterpolatable {
public:
    virtual ~IInterpolatable() = default;
    virtual T GetValue() const = 0;
    virtual T Interpolate(T startValue, T endValue, double t) = 0;
};

// Calculates values between two others, for types that have no arithmetic.
template <class T>
class IInterpolator {
public:
    virtual ~IInterpolator() = default;
    virtual T Interpolate(T startValue, T endValue, double t) const = 0;
};

template <class T>
class InterpolatedRef : public IInterpolatable<T> {
public:
    InterpolatedRef(Ref<T> val, std::shared_ptr<IInterpolator<T>> interpolator)
        : val(std::move(val)), interpolator(std::move(interpolator)) {
        CheckArgumentNonNull(this->interpolator, "interpolator");
    }

    T GetValue() const override { return val.GetValue(); }
    T Interpolate(T startValue, T endValue, double t) override {
        const T value = interpolator->Interpolate(startValue, endValue, t);
        val.SetValue(value);
        return value;
    }

private:
    Ref<T> val;
    std::shared_ptr<IInterpolator<T>> interpolator;
};

// Tweens from `present` to `given`, or the other way round if `endsAtGiven` is false. `present` is the value when the tween starts.
template <class T>
class Interpolation {
public:
    Interpolation(std::shared_ptr<IInterpolatable<T>> interpolatable, T given, bool endsAtGiven)
        : interpolatable((CheckArgumentNonNull(interpolatable, "interpolatable"), std::move(interpolatable))),
          given(std::move(given)), present(this->interpolatable->GetValue()), endsAtGiven(endsAtGiven) {}

    void Begin() { present = interpolatable->GetValue(); }
    void Step(double t) { interpolatable->Interpolate(endsAtGiven ? present : given, endsAtGiven ? given : present, t); }

private:
    std::shared_ptr<IInterpolatable<T>> interpolatable;
    T given, present;
    bool endsAtGiven;
};

}  // namespace CommandLibrary
