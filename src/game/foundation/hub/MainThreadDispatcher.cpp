#include "game/foundation/hub/MainThreadDispatcher.h"

#include "engine/scene/ComponentTypes.h"
#include "game/foundation/logging/Assert.h"

namespace Corvex {

REGISTER_COMPONENT(MainThreadDispatcher)

std::atomic<int> MainThreadDispatcher::count = 0;
std::recursive_mutex MainThreadDispatcher::locker;
std::deque<MainThreadDispatcher::Action> MainThreadDispatcher::queue;
std::vector<MainThreadDispatcher::Hook> MainThreadDispatcher::updateHooks;
std::vector<std::shared_ptr<ICloudFrontRequest>> MainThreadDispatcher::backendRequests;

namespace {

template <class T>
void RemoveFirst(std::vector<T>& list, const T& item) {
    const auto found = std::ranges::find(list, item);
    if (found != list.end()) list.erase(found);
}

}  // namespace

void MainThreadDispatcher::Enqueue(Action action) {
    std::scoped_lock lock(locker);
    queue.push_back(std::move(action));
}

void MainThreadDispatcher::Add(const Hook& hook) {
    std::scoped_lock lock(locker);
    if (std::ranges::find(updateHooks, hook) == updateHooks.end()) updateHooks.push_back(hook);
}

void MainThreadDispatcher::Remove(const Hook& hook) {
    std::scoped_lock lock(locker);
    RemoveFirst(updateHooks, hook);
}

// From now on, the request to the backend is updated in each frame, so that it can check its timeout.
void MainThreadDispatcher::AddCloudFrontRequest(std::shared_ptr<ICloudFrontRequest> request) {
    ASSERT_PRESENT(request);
    if (!request) return;
    std::scoped_lock lock(locker);
    backendRequests.push_back(std::move(request));
}

// Ends the updates of a request to the backend.
void MainThreadDispatcher::RemoveCloudFrontRequest(const std::shared_ptr<ICloudFrontRequest>& request) {
    ASSERT_PRESENT(request);
    std::scoped_lock lock(locker);
    RemoveFirst(backendRequests, request);
}

// Called in each frame. Calls functions that must run on the main thread: those that other threads have queued, and those that are
// called in each frame (`updateHooks`). Also lets requests to the backend check their timeouts.
void MainThreadDispatcher::OnUpdate() {
    std::scoped_lock lock(locker);   // can be locked again by the same thread, so the functions below may use this class
    while (!queue.empty()) {
        const Action action = std::move(queue.front());
        queue.pop_front();
        action();
    }
    // An index stays valid if a hook adds another one.
    for (std::size_t i = 0; i < updateHooks.size(); ++i) updateHooks[i].call(updateHooks[i].owner);

    const auto requests = backendRequests;   // a copy, because Update() may add or remove requests
    std::vector<std::shared_ptr<ICloudFrontRequest>> finishedRequests;
    for (const auto& request : requests) {
        const bool isFinished = request->Update();
        if (isFinished) finishedRequests.push_back(request);
    }
    for (const auto& request : finishedRequests) RemoveFirst(backendRequests, request);
}

}  // namespace Corvex
