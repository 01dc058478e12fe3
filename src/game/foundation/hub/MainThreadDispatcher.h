#pragma once

#include <atomic>
#include <deque>
#include <functional>
#include <memory>
#include <mutex>
#include <vector>

#include "engine/scene/Component.h"

namespace Corvex {

// A running request to the backend. Update() is called in each frame, so that the request can check its timeout.
class ICloudFrontRequest {
public:
    virtual ~ICloudFrontRequest() = default;
    virtual bool Update() = 0;   // true if the request has finished
};

// Lets other threads run code on the main thread. Each frame runs all queued actions, then the update hooks, and then
// Update() of all running requests. If one of them throws, the rest is skipped until the next frame.
//
// All functions are thread-safe. They are static because other threads must not use handles or the hub. They share a
// lock that is held during the whole update, so an action must never wait for a thread that calls these functions.
class MainThreadDispatcher : public Engine::Component {
public:
    using Action = std::function<void()>;

    static void Enqueue(Action action);
    static bool IsPresent() { return count > 0; }   // if false, queued actions wait until the hub exists

    // Calls a member function in each frame: AddUpdateHook<&BannerAd::Update>(*this). Adding the same hook again has no effect.
    template <auto method, class T>
    static void AddUpdateHook(T& owner) { Add(MakeHook<method>(owner)); }
    template <auto method, class T>
    static void RemoveUpdateHook(T& owner) { Remove(MakeHook<method>(owner)); }

    static void AddCloudFrontRequest(std::shared_ptr<ICloudFrontRequest> request);
    static void RemoveCloudFrontRequest(const std::shared_ptr<ICloudFrontRequest>& request);

protected:
    void OnCreate() override { ++count; }
    void OnUpdate() override;
    void OnDestroy() override { --count; }

private:
    struct Hook {
        void* owner;
        void (*call)(void* owner);
        bool operator==(const Hook&) const = default;
    };

    template <auto method, class T>
    static Hook MakeHook(T& owner) {
        return {&owner, [](void* of) { (static_cast<T*>(of)->*method)(); }};
    }
    static void Add(const Hook& hook);
    static void Remove(const Hook& hook);

    static std::atomic<int> count;
    static std::recursive_mutex locker;   // recursive, because actions may call these functions
    static std::deque<Action> queue;
    static std::vector<Hook> updateHooks;
    static std::vector<std::shared_ptr<ICloudFrontRequest>> backendRequests;
};

}  // namespace Corvex
