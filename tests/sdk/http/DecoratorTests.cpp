#include <gmock/gmock.h>

#include "engine/core/Clock.h"
#include "engine/platform/Files.h"
#include "sdk/Folder.h"
#include "sdk/common/http/BackOffHttpService.h"
#include "sdk/common/http/HttpFutures.h"
#include "sdk/common/http/JsonHttpService.h"
#include "sdk/common/http/PersistentHttpService.h"
#include "sdk/common/http/QueuedHttpService.h"
#include "sdk/common/http/RetryHttpService.h"
#include "sdk/http/Services.h"

using namespace std::chrono_literals;

namespace Vantor::CommonSdk {
namespace {

using testing::ElementsAre;

class DecoratorTests : public testing::Test, protected Frames {
protected:
    DecoratorTests() { Engine::Clock::Stop(); }

    void Wait(int milliseconds) {
        Engine::Clock::Advance(milliseconds * 0.001);
        Step();
    }

    const std::shared_ptr<ManualHttpService> below = std::make_shared<ManualHttpService>(executor);
    const HttpRequest<> request{.uri = "https://example.com/a"};
};

TEST_F(DecoratorTests, OnlyServerErrorsAndMissingResponsesAreRetried) {
    const auto fail = [&](auto error) { return [this, error] { below->Fail(error); }; };
    const auto answer = [&](int status) { return [this, status] { below->Answer(status, "text"); }; };
    const struct {
        std::vector<std::function<void()>> outcomes;
        bool throwsLast;
        std::string end;
    } cases[] = {
        {{answer(404)}, false, "404 text"},
        {{answer(503), answer(200)}, false, "200 text"},
        {{answer(503), answer(500)}, false, "500 text"},
        {{answer(503), fail(HttpServiceTimeoutException())}, true, "HttpServiceTimeoutException: The operation timed out"},
        {{fail(HttpServiceOfflineException()), fail(HttpServiceOfflineException())}, false,
         "HttpServiceException: Maximum number of request attempts exceeded!"},
        {{fail(std::runtime_error("broken"))}, true, "HttpServiceException: An error occured processing a request!"},
    };
    for (auto& [outcomes, throwsLast, end] : cases) {
        const auto retry = std::make_shared<RetryHttpService>(below, executor, 2, 1000ms, throwsLast);
        const auto future = retry->Request(request);
        for (auto& outcome : outcomes) {
            EXPECT_EQ(Describe(future), "") << end;
            ASSERT_EQ(below->waiting.size(), 1) << end;
            outcome();
            Wait(1001);
        }
        EXPECT_EQ(Describe(future), end);
        EXPECT_TRUE(below->waiting.empty()) << end;
    }
    EXPECT_THROW(RetryHttpService(below, executor, 0, 0ms, false), std::invalid_argument);
}

TEST_F(DecoratorTests, BackOffGrowsWithEachServerError) {
    const auto service = std::make_shared<BackOffHttpService>(below, executor,
                                                              std::make_shared<ExponentialBackOff>(1000, 5000, 0, 2));
    const auto ask = [&](int status) {
        const auto future = service->Request(request);
        if (!below->waiting.empty()) below->Answer(status);
        return Describe(future);
    };
    const std::string refused = "HttpServiceOfflineException: Offline";
    EXPECT_EQ(ask(500), "500 ");
    EXPECT_EQ(ask(503), refused);
    EXPECT_EQ(ask(200), refused);   // this request isn't even sent
    Wait(999);
    EXPECT_EQ(ask(200), refused);
    Wait(1);
    EXPECT_EQ(ask(503), refused);   // from now on, requests are blocked for 2000 ms
    Wait(1999);
    EXPECT_EQ(ask(200), refused);
    Wait(1);
    EXPECT_EQ(ask(200), "200 ");
    EXPECT_EQ(ask(503), refused);
    Wait(1000);
    EXPECT_EQ(ask(200), "200 ");
    EXPECT_EQ(below->sent.size(), 6);
}

TEST(ExponentialBackOffTests, BackOffIsDrawnFromGrowingRanges) {
    ExponentialBackOff backoff;
    const auto check = [&](int low, int high) {
        const int drawn = backoff.NextBackOff();
        EXPECT_GE(drawn, low);
        EXPECT_LT(drawn, high);
    };
    for (int low : {5000, 10000, 20000, 40000, 80000}) check(low, 3 * low);
    for (int i = 0; i < 10; ++i) check(150000, 300000);
    backoff.Reset();
    check(5000, 15000);
}

TEST_F(DecoratorTests, EachLaneSendsInOrderAndAFailureFailsItsQueue) {
    const auto queue = std::make_shared<QueuedHttpService>(below, 2);
    std::vector<IFuture<HttpResponse<>>> ends;
    const auto send = [&] { ends.push_back(queue->Request(request)); };
    for (int i = 0; i < 4; ++i) send();   // these requests go to the lanes 0, 1, 0, 1
    EXPECT_EQ(below->sent.size(), 2);
    below->Fail(HttpServiceTimeoutException());
    EXPECT_EQ(Describe(ends[0]), Describe(ends[2]));
    EXPECT_EQ(below->sent.size(), 2);
    below->Answer(200, "b");
    EXPECT_EQ(below->sent.size(), 3);
    send();
    EXPECT_EQ(below->sent.size(), 4);   // the request's lane is free again
    below->Answer(200, "d");
    below->Answer(200, "e");
    EXPECT_EQ(Describe(ends[1]) + Describe(ends[3]) + Describe(ends[4]), "200 b200 d200 e");
    EXPECT_THROW(QueuedHttpService(below, 0), std::invalid_argument);
}

TEST_F(DecoratorTests, UnfinishedRequestsAreSentAgainInOrderAfterARestart) {
    const Folder folder;
    const HttpRequest<> first{.method = HttpRequestMethod::POST, .uri = "https://example.com/1", .headers = {{"a", "b"}},
                              .body = std::string("\0\xFF", 2), .timeout = 5};
    const HttpRequest<> second{.uri = "https://example.com/2", .ignoreNetworkState = true};
    {
        PersistentHttpService service(below, folder.path);
        service.Request(first);
        service.Request(second);
        service.Request(request);
        EXPECT_EQ(folder.CountFiles(), 3);
        below->waiting.pop_front();
        below->waiting.pop_front();
        below->Answer(500);   // the request counts as delivered in spite of the error
        EXPECT_EQ(folder.CountFiles(), 2);
    }
    Engine::Files::Write(folder.path / "1", "{}");
    Engine::Files::Write(folder.path / ".draft-1-1", "{");
    below->sent.clear();
    const LogLines lines;
    const PersistentHttpService service(below, folder.path);
    EXPECT_EQ(lines.size(), 1);
    ASSERT_EQ(below->sent.size(), 2);
    EXPECT_EQ(ToStoredJson(below->sent[0]), ToStoredJson(first));
    EXPECT_EQ(ToStoredJson(below->sent[1]), ToStoredJson(second));
    below->Answer(200);
    below->Fail(HttpServiceTimeoutException());
    EXPECT_EQ(folder.CountFiles(), 1);   // only the unreadable request is left, which was set aside
}

struct Question {
    int a = 1;
};
struct Reply {
    std::string b;
};

TEST_F(DecoratorTests, BodiesAreJsonAndOnlySuccessfulResponsesAreParsed) {
    JsonHttpService json(below);
    const HttpRequest<Question> question{.method = HttpRequestMethod::POST, .uri = "https://example.com",
                                         .headers = {{"content-type", "text/json"}}, .body = Question()};
    const auto ask = [&](int status, const std::string& body) {
        const auto future = json.Request<Reply>(question);
        below->Answer(status, body);
        return future;
    };
    EXPECT_EQ(ask(200, R"({"b": "c"})").GetValue().body->b, "c");
    EXPECT_EQ(*below->sent[0].body.Get(), R"({"a":1})");
    EXPECT_THAT(below->sent[0].headers,
                ElementsAre(std::pair("Accept", "application/json"), std::pair("content-type", "text/json")));
    EXPECT_FALSE(ask(204, "").GetValue().body);
    EXPECT_FALSE(ask(404, R"({"b": "c"})").GetValue().body);
    const LogLines lines;
    EXPECT_TRUE(IsError<HttpServiceException>(ask(200, "{secret").GetException()));
    EXPECT_THAT(lines, ElementsAre(testing::HasSubstr("{secret")));

    HttpRequest<> secret = request;
    secret.isLoggingDisabled = true;
    const auto future = json.Request<Reply>(secret);
    below->Answer(200, "{secret");
    EXPECT_THAT(GetMessage(future.GetException()), testing::Not(testing::HasSubstr("secret")));
    EXPECT_EQ(lines.size(), 1);
}

TEST_F(DecoratorTests, StatusHandlersOnlyRunForTheirStatusCodes) {
    const auto handle = [&](int status) {
        std::string handled;
        const auto note = [&](char name) { return [&handled, name](const HttpResponse<>&) { handled += name; }; };
        auto future = below->Request(request);
        future = OnStatus(future, 200, 300, note('a'));
        future = OnStatus(future, std::set{204, 404}, note('b'));
        future = OnUnhandledStatus(future, note('c'));
        if (status == 0) {
            below->Fail(HttpServiceTimeoutException());
        } else {
            below->Answer(status);
        }
        return handled;
    };
    EXPECT_EQ(handle(200) + handle(204) + handle(404) + handle(302) + handle(0), "aabbc");
}

}  // namespace
}  // namespace Vantor::CommonSdk
