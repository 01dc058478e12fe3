#include "Allocations.h"
#include "sdk/common/logging/Logger.h"

using namespace Vantor::CommonSdk;

// Measures a log message that isn't written anywhere. The SDKs log each request and each access to the cache, so there are
// many such messages.
static void LogUnwrittenMessage(benchmark::State& state) {
    const Logger& log = LoggerManager::GetLogger("Vantor.CommonSdk.Http.CachedHttpService");
    LoggerManager::SetLogFilter([](LogInfo& info) {
        static const auto getContext = [] { return std::string(100, 'a'); };
        if (!info.logContext) info.logContext = getContext;
        return true;
    });
    const std::string uri = "https://example.com/a/long/address";
    const Allocations allocations(state);
    for (auto _ : state) log.Debug([&] { return "Cache miss for " + uri; });
}
BENCHMARK(LogUnwrittenMessage);
