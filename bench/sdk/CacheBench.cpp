#include <benchmark/benchmark.h>

#include <filesystem>

#include "sdk/common/executor/EngineExecutor.h"
#include "sdk/common/executor/ExecutorExtensions.h"
#include "sdk/common/http/CachedHttpService.h"

using namespace Vantor::CommonSdk;

namespace {

class OneAnswer : public IHttpService {
public:
    explicit OneAnswer(std::shared_ptr<IExecutor> executor) : executor(std::move(executor)) {}

    IFuture<HttpResponse<>> Request(const HttpRequest<>& request) override {
        HttpResponse<> response;
        response.statusCode = 200;
        response.headers = {{"Cache-Control", "max-age=3600"}, {"Content-Type", "application/json"}};
        response.rawBody = std::make_shared<const std::string>(10'000, 'a');
        response.request = std::make_shared<const HttpRequest<>>(request);
        return ExecutorExtensions::CompletedFuture(*executor, response);
    }

private:
    const std::shared_ptr<IExecutor> executor;
};

}  // namespace

// Reads an answer of 10 KB from the cache. This happens on the main thread.
static void AnswerFromTheCache(benchmark::State& state) {
    using Cache = FileSystemCache<HttpCacheEntry>;
    const auto folder = std::filesystem::temp_directory_path() / "sdk-bench";
    const auto app = std::make_shared<CommonAppBehavior>();
    const auto thread = EngineThread::Create(app);
    const std::shared_ptr<IExecutor> executor = std::make_shared<EngineExecutor>(thread);
    const auto cache = std::make_shared<Cache>(folder / "cache", std::make_shared<HttpCachePersister>(), executor,
                                               Cache::Options{.useLastAccessTime = true});
    CachedHttpService service(std::make_shared<OneAnswer>(executor), executor, cache);
    const HttpRequest<> request{.uri = "https://example.com/a"};
    service.Request(request);
    for (auto _ : state) {
        if (!IsFromCache(service.Request(request).GetValue())) state.SkipWithError("the answer didn't come from the cache");
    }
    std::filesystem::remove_all(folder);
}
BENCHMARK(AnswerFromTheCache)->Unit(benchmark::kMicrosecond);
