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

// A reference to a value, made of a getter and a setter. It lets a tween change a value without knowing the object:
//
//     Ref(bar, &Image::GetFillAmount, &Image::SetFillAmount)
//     Ref(camera, &Camera::orthographicSize)
//
// An empty reference returns zero, and ignores changes.
template <class T>
class Ref {
public:
    Ref() = default;
    Ref(Delegate<T()> getter, Delegate<void(T)> setter) : getter(std::move(getter)), setter(std::move(setter)) {
        CheckArgumentNonNull(this->getter, "getter");
        CheckArgumentNonNull(this->setter, "setter");
    }

    // These references throw MissingReferenceError if the object has been destroyed.
    template <class C, class Value, class D, class Taken>
    Ref(std::type_identity_t<Handle<C>> object, Value (C::*get)() const, void (D::*set)(Taken))
        : Ref([object, get] { return ((*object).*get)(); }, [object, set](T value) { ((*object).*set)(value); }) {}
    template <class C, class Field>
    Ref(std::type_identity_t<Handle<C>> object, Field C::*field)
        : Ref([object, field] { return (*object).*field; }, [object, field](T value) { (*object).*field = value; }) {}

    // Creates a value that only exists in this reference and its copies.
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

// A reference to one member of a value: `PartOf(position, &Vector3::x)`. Setting it doesn't change the other members.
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
