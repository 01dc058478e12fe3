#pragma once

#include <memory>

#include "game/foundation/commands/Ref.h"

namespace CommandLibrary {

// What can put itself into any state between two values, and tells the value of that state.
template <class T>
class IInterpolatable {
public:
    virtual ~IInterpolatable() = default;
    virtual T GetValue() const = 0;
    virtual T Interpolate(T startValue, T endValue, double t) = 0;
};

// Knows what lies between two values of a kind that has no arithmetic of its own.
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

// The change of a tween between a given value and the one that is there when it starts.
template <class T>
class Interpolation {
public:
    Interpolation(std::shared_ptr<IInterpolatable<T>> interpolatable, T given, bool isToGiven)
        : interpolatable((CheckArgumentNonNull(interpolatable, "interpolatable"), std::move(interpolatable))),
          given(std::move(given)), present(this->interpolatable->GetValue()), isToGiven(isToGiven) {}

    void Begin() { present = interpolatable->GetValue(); }
    void Step(double t) { interpolatable->Interpolate(isToGiven ? present : given, isToGiven ? given : present, t); }

private:
    std::shared_ptr<IInterpolatable<T>> interpolatable;
    T given, present;
    bool isToGiven;
};

}  // namespace CommandLibrary
