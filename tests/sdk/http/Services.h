#pragma once

#include <deque>

#include "sdk/common/executor/ExecutorExtensions.h"
#include "sdk/common/http/IHttpService.h"
#include "sdk/executor/Frames.h"

namespace Vantor::CommonSdk {

// Holds all requests until the test answers them with Answer() or Fail(), oldest first.
class ManualHttpService : public IHttpService {
public:
    explicit ManualHttpService(std::shared_ptr<IExecutor> executor) : executor(std::move(executor)) {}

    IFuture<HttpResponse<>> Request(const HttpRequest<>& request) override {
        waiting.push_back({request, executor->CreateSettableFuture<HttpResponse<>>()});
        sent.push_back(request);
        return waiting.back().future;
    }

    void Answer(int status, const std::string& body = {}, const HttpHeaders& headers = {}) {
        const auto [request, future] = Take();
        HttpResponse<> response;
        response.statusCode = status;
        response.headers = headers;
        response.rawBody = std::make_shared<const std::string>(body);
        response.request = std::make_shared<const HttpRequest<>>(request);
        future.SetValue(response);
    }
    template <class E>
    void Fail(const E& error) {
        Take().future.SetException(std::make_exception_ptr(error));
    }

    struct Waiting {
        HttpRequest<> request;
        ISettableFuture<HttpResponse<>> future;
    };
    std::deque<Waiting> waiting;
    std::vector<HttpRequest<>> sent;

private:
    Waiting Take() {
        Waiting first = waiting.at(0);
        waiting.pop_front();
        return first;
    }

    const std::shared_ptr<IExecutor> executor;
};

// Returns the result of a request, for example "200 text", or its error. Returns "" while the request is pending.
inline std::string Describe(const IFuture<HttpResponse<>>& future) {
    if (!future.IsDone()) return "";
    if (const auto error = future.GetException()) {
        const std::string text = Engine::DescribeError(error);
        return text.substr(text.rfind("::") + 2);
    }
    return fmt::format("{} {}", future.GetValue().statusCode, future.GetValue().GetBytes());
}

}  // namespace Vantor::CommonSdk
