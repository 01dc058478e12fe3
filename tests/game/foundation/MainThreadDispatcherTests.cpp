#include "game/foundation/hub/MainThreadDispatcher.h"

#include <gtest/gtest.h>

#include <thread>

#include "engine/core/Log.h"
#include "engine/scene/World.h"

namespace Corvex {
namespace {

struct Request : ICloudFrontRequest {
    int steps = 1;
    int updates = 0;
    std::function<void()> timedOut;

    bool Update() override {
        ++updates;
        if (--steps > 0) return false;
        if (timedOut) timedOut();
        return true;
    }
};

struct Ad {
    int updates = 0;
    void Update() { ++updates; }
};

class Dispatcher : public testing::Test {
protected:
    void SetUp() override { Engine::SceneObject::Create("Hub").AddComponent<MainThreadDispatcher>(); }

    std::string story;

    void Step() { Engine::World::Get().Step(0.1); }
};

}  // namespace

TEST_F(Dispatcher, ActionsOfOtherThreadsRunInTheNextFrame) {
    std::thread([&] {
        MainThreadDispatcher::Enqueue([&] {
            story += "a";
            MainThreadDispatcher::Enqueue([&] { story += "c"; });
        });
        MainThreadDispatcher::Enqueue([&] { story += "b"; });
    }).join();
    EXPECT_EQ(story, "");
    Step();
    EXPECT_EQ(story, "abc");
}

TEST_F(Dispatcher, ActionsContinueInTheNextFrameAfterAnError) {
    Engine::Log::SetPrinting(false);
    MainThreadDispatcher::Enqueue([] { throw std::runtime_error("on purpose"); });
    MainThreadDispatcher::Enqueue([&] { story += "b"; });
    Step();
    EXPECT_EQ(story, "");
    Step();
    EXPECT_EQ(story, "b");
    // This call would never return if the failed action had left the dispatcher locked.
    std::thread([&] { MainThreadDispatcher::Enqueue({}); }).join();
}

TEST_F(Dispatcher, EachUpdateHookIsCalledOnceAFrame) {
    Ad ad;
    MainThreadDispatcher::AddUpdateHook<&Ad::Update>(ad);
    MainThreadDispatcher::AddUpdateHook<&Ad::Update>(ad);
    Step();
    EXPECT_EQ(ad.updates, 1);
    MainThreadDispatcher::RemoveUpdateHook<&Ad::Update>(ad);
    MainThreadDispatcher::RemoveUpdateHook<&Ad::Update>(ad);
    Step();
    EXPECT_EQ(ad.updates, 1);
}

TEST_F(Dispatcher, FinishedRequestsAreRemoved) {
    auto next = std::make_shared<Request>(), request = std::make_shared<Request>();
    request->steps = 2;
    request->timedOut = [&, self = request.get()] {
        MainThreadDispatcher::AddCloudFrontRequest(next);
        MainThreadDispatcher::RemoveCloudFrontRequest(request);
        request.reset();
        EXPECT_EQ(self->updates, 2);   // the request must still exist
    };
    MainThreadDispatcher::AddCloudFrontRequest(request);
    for (int i = 0; i < 4; ++i) Step();
    EXPECT_EQ(next->updates, 1);
    EXPECT_EQ(next.use_count(), 1);
}

}  // namespace Corvex
