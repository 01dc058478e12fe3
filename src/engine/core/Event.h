#pragma once

#include <algorithm>
#include <array>
#include <cstring>
#include <functional>
#include <memory>
#include <vector>

#include "engine/core/Barrier.h"
#include "engine/core/Object.h"

namespace Engine {

// A list of callbacks. Calling the event calls all listeners in the order in which they were added. If listeners are
// added or removed during a call, this has no effect until the next call. If a listener throws, the exception is logged
// and the next listener is called.
//
// A listener with an owner is skipped once its owner is destroyed. This only works if the owner is an Object. Other
// owners must remove their listeners in time.
template <class... Args>
class Event {
public:
    using Token = std::uint64_t;

    // Adds a method of `owner` as a listener. If the owner is an Object, the listener is skipped once the owner is destroyed.
    template <class T, class U, class... Taken>
        requires std::derived_from<T, U>
    void Add(T* owner, void (U::*method)(Taken...)) {
        Listener listener{.key = MakeKey(static_cast<U*>(owner), method)};
        if constexpr (std::derived_from<T, Object>) listener.SetOwner(*owner);
        listener.call = [owner, method](Args... args) { (owner->*method)(args...); };
        Append(std::move(listener));
    }

    // Removes the latest listener with this owner and method, if there is one.
    template <class T, class U, class... Taken>
        requires std::derived_from<T, U>
    void Remove(T* owner, void (U::*method)(Taken...)) {
        const Key key = MakeKey(static_cast<U*>(owner), method);
        RemoveLast([&](const Listener& listener) { return listener.key == key; });
    }

    Token Add(std::function<void(Args...)> call) {
        Append({.token = ++lastToken, .call = std::move(call)});
        return lastToken;
    }
    // The listener is skipped once its owner is destroyed.
    Token Add(const Object& owner, std::function<void(Args...)> call) {
        Listener listener{.token = ++lastToken, .call = std::move(call)};
        listener.SetOwner(owner);
        Append(std::move(listener));
        return lastToken;
    }
    void Remove(Token token) {
        RemoveLast([&](const Listener& listener) { return listener.token == token && token != 0; });
    }

    void Clear() { listeners.reset(); }
    bool IsEmpty() const { return !listeners || listeners->empty(); }

    // Used when an object is copied. Replaces all listeners with the listeners of `other` whose owner passes the test
    // `isWanted`.
    template <class Test>
    void CopyFrom(const Event& other, const Test& isWanted) {
        listeners.reset();
        if (!other.listeners) return;
        for (const Listener& listener : *other.listeners) {
            if (listener.owner && !listener.life.IsOver() && isWanted(*listener.owner)) Append(listener);
        }
        // Each listener can be removed with its token, a number. The copies keep their tokens, so new listeners need other ones.
        lastToken = other.lastToken;
    }

    void operator()(Args... args) const {
        if (!listeners) return;
        const auto present = listeners;   // if a listener changes the list, Change() makes a copy, and this loop is not affected
        for (const Listener& listener : *present) {
            if (listener.IsSilent()) continue;
            Guard([&] { listener.call(args...); }, "in an event's listener");
        }
    }

private:
    using Key = std::array<std::byte, 3 * sizeof(void*)>;

    struct Listener {
        Key key = {};
        Token token = 0;
        const Object* owner = nullptr;
        Life life;
        std::function<void(Args...)> call;

        void SetOwner(const Object& object) {
            owner = &object;
            life = Life(object);
        }
        bool IsSilent() const { return owner && life.IsOver(); }
    };

    // Remove() finds a listener by its key, which consists of the bytes of both pointers. The pointers themselves can't be stored,
    // because each class has its own type for pointers to its methods.
    template <class U, class Method>
    static Key MakeKey(U* owner, Method method) {
        static_assert(sizeof(owner) + sizeof(method) <= sizeof(Key));
        Key key = {};
        std::memcpy(key.data(), &owner, sizeof(owner));
        std::memcpy(key.data() + sizeof(owner), &method, sizeof(method));
        return key;
    }

    // Returns the list for a change. If the event is being called, this is a copy, so that the call isn't affected.
    std::vector<Listener>& Change() {
        if (!listeners) {
            listeners = std::make_shared<std::vector<Listener>>();
        } else if (listeners.use_count() > 1) {
            listeners = std::make_shared<std::vector<Listener>>(*listeners);
        }
        return *listeners;
    }

    void Append(Listener listener) {
        auto& list = Change();
        std::erase_if(list, [](const Listener& old) { return old.IsSilent(); });
        list.push_back(std::move(listener));
    }

    template <class Test>
    void RemoveLast(Test test) {
        if (!listeners) return;
        const auto found = std::find_if(listeners->rbegin(), listeners->rend(), test);
        if (found == listeners->rend()) return;
        const auto index = std::distance(found, listeners->rend()) - 1;
        auto& list = Change();   // may be a copy, in which only the index is still valid
        list.erase(list.begin() + index);
    }

    std::shared_ptr<std::vector<Listener>> listeners;
    Token lastToken = 0;
};

}  // namespace Engine
