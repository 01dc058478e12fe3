#pragma once

#include <atomic>
#include <deque>
#include <functional>
#include <memory>
#include <mutex>
#include <vector>

#include "engine/scene/Component.h"

namespace Corvex {

// A backend request in flight, which counts its own time-out down.
class ICloudFrontRequest {
public:
    virtual ~ICloudFrontRequest() = default;
    virtual bool Update() = 0;   // true once it has finished
};

// Where other threads hand over what touches the game. Once a frame it runs that, then the hooks of those that want to
// be called each frame, then the time-outs of requests; an error ends this for the frame.
//
// All operations are static, for handles and the hub belong to the main thread. They share a lock that is held for the
// whole pass, so nothing that runs in it may wait for a thread that calls them.
class MainThreadDispatcher : public Engine::Component {
public:
    using Action = std::function<void()>;

    static void Enqueue(Action action);
    static bool IsPresent() { return count > 0; }   // or what is queued waits for the hub

    // AddUpdateHook<&BannerAd::Update>(*this); a second equal one changes nothing.
    template <auto method, class T>
    static void AddUpdateHook(T& owner) { Add(MakeHook<method>(owner)); }
    template <auto method, class T>
    static void RemoveUpdateHook(T& owner) { Remove(MakeHook<method>(owner)); }

    static void AddCloudFrontRequest(std::shared_ptr<ICloudFrontRequest> cfr);
    static void RemoveCloudFrontRequest(const std::shared_ptr<ICloudFrontRequest>& cfr);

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
    static std::recursive_mutex locker;   // what runs in the pass may call any of this
    static std::deque<Action> queue;
    static std::vector<Hook> updateHooks;
    static std::vector<std::shared_ptr<ICloudFrontRequest>> cfrs;
};

}  // namespace Corvex
