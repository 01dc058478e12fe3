#pragma once

#include <concepts>
#include <cstdint>
#include <memory>
#include <stdexcept>
#include <type_traits>
#include <vector>

namespace Engine {

// Base class of objects that can be destroyed while other code still refers to them. Destroying an object doesn't free
// its memory. The memory stays valid as long as there is a shared_ptr to the object, so that routines and callbacks can
// finish. They can check IsDestroyed().
class Object : public std::enable_shared_from_this<Object> {
public:
    Object();
    virtual ~Object();
    Object(const Object&) = delete;
    Object& operator=(const Object&) = delete;

    bool IsDestroyed() const { return isDestroyed; }

protected:
    void MarkDestroyed();

private:
    friend class Life;

    mutable std::uint32_t slot;   // in `Life`, which sets it when the first Handle to the object is created
    bool isDestroyed = false;
};

// Returns a pointer that keeps the object's memory valid, even if the object is destroyed. Callbacks that may run later
// should capture it: `self = Hold(this)`.
template <class T>
std::shared_ptr<T> Hold(T* object) {
    if constexpr (std::derived_from<T, Object>) {
        return std::static_pointer_cast<T>(object->shared_from_this());
    } else {
        return {dynamic_cast<Object&>(*object).shared_from_this(), object};
    }
}

class MissingReferenceError : public std::runtime_error {
public:
    using runtime_error::runtime_error;
};

// Tells whether an object was destroyed, without accessing its memory. Each object has a slot with a generation number.
// When the object is destroyed, the number changes, and another object can use the slot.
class Life {
public:
    Life() = default;
    explicit Life(const Object& object);

    bool IsOver() const { return generation == 0 || generations[slot] != generation; }
    bool operator==(const Life&) const = default;

private:
    friend class Object;

    static std::uint32_t TakeSlot();

    static std::vector<std::uint32_t> generations;
    static std::vector<std::uint32_t> freeSlots;

    std::uint32_t slot = 0;
    std::uint32_t generation = 0;   // 0 if this Life doesn't belong to an object
};

[[noreturn]] void ThrowMissingReference(const std::type_info& type);

// A weak pointer: it becomes null when the object is destroyed. T is a class derived from Object, or an interface that
// such a class implements.
template <class T>
class Handle {
public:
    Handle() = default;
    Handle(std::nullptr_t) {}
    // Creates a handle: a pointer that becomes null when its object is destroyed. `life` tells whether that has happened.
    Handle(T* target) : pointer(target) {
        if (!target) return;
        if constexpr (std::derived_from<T, Object>) {
            life = Life(*target);
        } else {   // T is an interface, so find the object that implements it
            life = Life(dynamic_cast<const Object&>(*target));
        }
    }
    Handle(T& target) : Handle(&target) {}
    template <class U>
        requires(std::convertible_to<U*, T*> && !std::same_as<U, T>)
    Handle(const Handle<U>& other) : pointer(other.pointer), life(other.life) {}

    explicit operator bool() const { return !life.IsOver(); }
    T* Get() const { return life.IsOver() ? nullptr : pointer; }
    T* operator->() const {
        if (life.IsOver()) ThrowMissingReference(typeid(T));
        return pointer;
    }
    T& operator*() const { return *operator->(); }

    // Handles to destroyed objects are equal to null.
    friend bool operator==(const Handle& a, const Handle& b) { return a.Get() == b.Get(); }
    friend bool operator==(const Handle& a, const T* b) { return a.Get() == b; }

private:
    template <class U>
    friend class Handle;

    T* pointer = nullptr;
    Life life;
};

// Base class of coroutine promises. If a coroutine is a member function of an Object, the object's memory stays valid
// as long as the coroutine exists.
class HoldsOwner {
public:
    HoldsOwner() = default;
    // A coroutine can be a member function of an object, and may continue after the object was destroyed. So it must keep the
    // object's memory valid, with the shared_ptr `held`. The compiler calls this constructor when a coroutine starts, and passes
    // all of its parameters. The first one is the object, if there is one.
    template <class First, class... Rest>
    explicit HoldsOwner(First& first, Rest&...) {
        if constexpr (std::derived_from<std::remove_cv_t<First>, Object>) {
            held = const_cast<std::remove_cv_t<First>&>(first).weak_from_this().lock();
        }
    }

private:
    std::shared_ptr<Object> held;
};

}  // namespace Engine
