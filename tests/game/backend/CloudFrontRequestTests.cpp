#include "game/backend/ClientTest.h"

namespace Corvex {

TEST_F(ClientTest, TransferThatNeverEndsTimesOut) {
    const auto request = CloudFrontRequest::Make(JsonCredentials::simulatedHost, "path", "{}", "", {}, 10);
    request->textSucceeded.Add([&](const std::string&) { heard += "text"; });
    request->failed.Add([this](const CloudFrontException& silence) { Note().onFailure(ComposedErrorCode(silence)); });
    request->Send();
    Engine::Clock::SetScale(25);   // the game's speed must not shorten the timeout
    int frames = 0;
    for (bool isOver = false; !isOver; ++frames) {
        Engine::Clock::BeginFrame(0.25);   // unlike World::Step(), this doesn't update web requests
        isOver = request->Update();
    }
    Engine::Clock::SetScale(1);
    EXPECT_EQ(frames, 4 * 20);
    EXPECT_EQ(TakeHeard(), "exception 408 , ");
    EXPECT_TRUE(request->IsCompleted());
    Step();
    EXPECT_EQ(TakeHeard(), "");
}

TEST_F(ClientTest, RequestCanOnlyBeSentOnce) {
    const auto request = CloudFrontRequest::Make(JsonCredentials::simulatedHost, "path", "{}", "", {}, 10);
    TakeLog();
    request->Send();
    request->Send();
    EXPECT_EQ(TakeLog(), "A CloudFrontRequest can only be sent once.\n");
    Step();
    EXPECT_EQ(calls.size(), 1u);
}

}  // namespace Corvex
