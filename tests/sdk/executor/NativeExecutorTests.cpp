#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "engine/core/Clock.h"
#include "engine/scene/World.h"
#include "sdk/common/executor/EngineCommonAppBehavior.h"
#include "sdk/common/executor/EngineExecutor.h"
#include "sdk/common/executor/EngineNativeExecutor.h"
#include "sdk/executor/Frames.h"

namespace Vantor::CommonSdk {
namespace {

using testing::ElementsAre;
using testing::EndsWith;

class NativeExecutorTests : public testing::Test {
protected:
    NativeExecutorTests() { Engine::Clock::Stop(); }

    IFuture<INativeExecutor::Reply> Ask() {
        return native.ExecuteAsync(1000, [this](const std::string& newKey) { key = newKey; });
    }
    void Answer(const std::string& message) { object.SendMessage("ReceiveNativeMessage", message); }

    Engine::SceneObject& object = Engine::SceneObject::Create("Vantor.CommonSdk");
    EngineCommonAppBehavior& app = object.AddComponent<EngineCommonAppBehavior>();
    std::shared_ptr<EngineThread> thread = EngineThread::Create(Engine::Hold(&app));
    std::shared_ptr<IExecutor> executor = std::make_shared<EngineExecutor>(thread);
    EngineNativeExecutor& native =
        static_cast<EngineNativeExecutor&>(object.AddComponent(std::make_shared<EngineNativeExecutor>(executor)));
    std::string key;
};

TEST_F(NativeExecutorTests, ReplyCompletesTheRequestWithTheSameKey) {
    struct Case {
        std::string before, after, payload;
    };
    for (const auto& [before, after, payload] : {Case{"", ":0:hello", "hello"},
                                                 {"", ":0:", ""},
                                                 {"noise:", ":0:a:0:b", "a:0:b"},
                                                 {"x:2:", ":0:first line\nsecond line", "first line"}}) {
        const auto reply = Ask();
        EXPECT_FALSE(reply.IsDone());
        Answer(before + key + after);
        EXPECT_EQ(reply.Get(0), payload);
    }

    const auto refused = Ask();
    Answer(key + ":1:boom");
    EXPECT_TRUE(IsError<NativeExecutorException>(refused.GetException()));
    EXPECT_EQ(GetMessage(refused.GetException()), "boom");

    const auto number = native.ExecuteAsync<int>(1000, [this](const std::string& key) { Answer(key + ":0:12"); });
    EXPECT_EQ(number.Get(0), 12);
}

TEST_F(NativeExecutorTests, InvalidMessagesAreLoggedAndIgnored) {
    LogLines logged;
    const auto reply = Ask();
    const std::vector<std::string> messages = {
        "hello", key + ":2:hello", key + ":0", ":0:hello", key + ":0:once\n" + key + ":0:twice", std::string(1 << 20, ':')};
    for (const auto& message : messages) {
        Answer(message);
        EXPECT_THAT(logged.back(), EndsWith(" Improperly formatted message from native code: " + message));
    }
    Answer("unknown:0:hello");
    EXPECT_THAT(logged.back(), EndsWith(" Native Function Key unknown does not exist!"));
    EXPECT_FALSE(reply.IsDone());
}

TEST_F(NativeExecutorTests, RequestFailsOnTimeoutAndOnExceptions) {
    LogLines logged;
    const auto late = Ask();
    const auto failed = native.ExecuteAsync(1000, [](const std::string&) { throw std::runtime_error("on purpose"); });
    EXPECT_EQ(GetMessage(failed.GetException()), "on purpose");

    Engine::World::Get().Step(0.1);
    Engine::World::Get().Step(1);
    EXPECT_EQ(GetMessage(late.GetException()), "The native request timed out!");
    Answer(key + ":0:hello");
    EXPECT_THAT(logged, ElementsAre(EndsWith(key + " does not exist!")));
}

TEST_F(NativeExecutorTests, BaseExecutorSkipsNativeCalls) {
    NativeExecutor none(executor);
    EXPECT_EQ(none.ExecuteAsync(1000, [](const std::string&) { FAIL(); }).Get(0), std::nullopt);
    EXPECT_EQ(none.Execute([] { return 1; }), 0);
    EXPECT_EQ(native.Execute([] { return 1; }), 1);
}

TEST_F(NativeExecutorTests, AppBehaviorForwardsFramesPausesAndMessages) {
    std::vector<std::string> heard;
    const auto say = [&](std::string word) { return [&heard, word] { heard.push_back(word); }; };
    app.onUpdate.Add(say("update"));
    app.onLateUpdate.Add(say("late update"));
    app.onFixedUpdate.Add(say("step"));
    app.onResume.Add(say("resume"));
    const auto first = app.onPause.Add(say("pause"));
    app.onPause.Add([] { throw std::runtime_error("on purpose"); });
    app.onPause.Add(say("not reached"));
    app.onNativeMessage.Add([&](const std::string& message) { heard.push_back(message); });
    EXPECT_FALSE(app.IsPaused());

    LogLines logged;
    auto& world = Engine::World::Get();
    world.Step(0.05);
    for (const bool isPaused : {true, true, false, false}) {
        world.SetPaused(isPaused);
        EXPECT_EQ(app.IsPaused(), isPaused);
    }
    app.onPause.Remove(first);
    world.SetPaused(true);
    Answer("a:0:b");
    EXPECT_THAT(heard, ElementsAre("step", "step", "update", "late update", "pause", "resume", "a:0:b"));
}

}  // namespace
}  // namespace Vantor::CommonSdk
