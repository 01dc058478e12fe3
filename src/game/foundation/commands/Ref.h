#pragma once

#include <memory>

#include "engine/core/Math.h"
#include "engine/core/Object.h"
#include "game/foundation/commands/ArgumentChecks.h"
#include "game/foundation/commands/Delegate.h"

namespace CommandLibrary {

using Engine::Color;
using Engine::Handle;
using Engine::Quaternion;
using Engine::Rect;
using Engine::Vector2;
using Engine::Vector3;
using Engine::Vector4;

// Names a value by a getter and a setter, so that a tween can change it without knowing what holds it:
//
//     Ref(bar, &Image::GetFillAmount, &Image::SetFillAmount)
//     Ref(camera, &Camera::orthographicSize)
//
// The empty reference reads as zero, and writing it does nothing.
template <class T>
class Ref {
public:
    Ref() = default;
    Ref(Delegate<T()> getter, Delegate<void(T)> setter) : getter(std::move(getter)), setter(std::move(setter)) {
        CheckArgumentNonNull(this->getter, "getter");
        CheckArgumentNonNull(this->setter, "setter");
    }

    // Using it after the object was destroyed throws MissingReferenceError.
    template <class C, class Value, class D, class Taken>
    Ref(std::type_identity_t<Handle<C>> object, Value (C::*get)() const, void (D::*set)(Taken))
        : Ref([object, get] { return ((*object).*get)(); }, [object, set](T value) { ((*object).*set)(value); }) {}
    template <class C, class Field>
    Ref(std::type_identity_t<Handle<C>> object, Field C::*field)
        : Ref([object, field] { return (*object).*field; }, [object, field](T value) { (*object).*field = value; }) {}

    // A value of its own, which all copies of the reference share.
    static Ref Create(T value) {
        const auto cell = std::make_shared<T>(value);
        return {[cell] { return *cell; }, [cell](T newValue) { *cell = newValue; }};
    }

    T GetValue() const { return getter ? getter() : GetZero(); }
    void SetValue(T value) const {
        if (setter) setter(value);
    }

private:
    static T GetZero() {
        if constexpr (std::same_as<T, Color>) return Color::Clear();
        return T();
    }

    Delegate<T()> getter;
    Delegate<void(T)> setter;
};

template <class Object, class C, class Value, class Set>
Ref(const Object&, Value (C::*)() const, Set) -> Ref<std::remove_cvref_t<Value>>;
template <class Object, class C, class Field>
Ref(const Object&, Field C::*) -> Ref<Field>;

// One member of a value: `PartOf(position, &Vector3::x)`. Writing it keeps the others as they are by then.
template <class T, class Part>
Ref<Part> PartOf(Ref<T> whole, Part T::*part) {
    return {[whole, part] { return whole.GetValue().*part; },
            [whole, part](Part value) {
                T changed = whole.GetValue();
                changed.*part = value;
                whole.SetValue(changed);
            }};
}

}  // namespace CommandLibrary
