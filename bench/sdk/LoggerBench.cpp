#include "Allocations.h"
#include "sdk/common/logging/Logger.h"

using namespace Vantor::CommonSdk;

// The SDKs log in every request and cache access, and nearly always nobody listens. In the game a filter sees it first.
static void LogForNobody(benchmark::State& state) {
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
BENCHMARK(LogForNobody);
