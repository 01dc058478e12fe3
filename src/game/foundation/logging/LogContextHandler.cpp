#include "game/foundation/logging/LogContextHandler.h"

#include <mutex>

#include <fmt/format.h>
#include <nlohmann/json.hpp>

#include "engine/core/Clock.h"
#include "engine/platform/Platform.h"
#include "game/foundation/logging/Logger.h"

namespace Corvex {
namespace {

constexpr double minTimeDelta = 0.001;

std::optional<double> timestamp;
std::string lastBundleId;

std::mutex mutex;
std::optional<std::string> currentContext;

template <class T>
T Ask(const std::function<T()>& source) {
    return source ? source() : T();
}

}  // namespace

LogContextHandler::Sources LogContextHandler::sources;

std::optional<std::string> LogContextHandler::GetContext() {
    const bool isNew = Logger::IsMainThread() && IsDistinctLog();
    std::optional<std::string> context = isNew ? std::optional(BuildContext()) : std::nullopt;
    std::scoped_lock lock(mutex);
    if (isNew) currentContext = std::move(context);
    return currentContext;
}

bool LogContextHandler::IsDistinctLog() {
    const double now = Engine::Clock::GetTime();
    const bool isDistinct = timestamp && now - *timestamp > minTimeDelta;
    timestamp = now;
    return isDistinct;
}

std::string LogContextHandler::BuildContext() {
    std::string text = fmt::format("net: {}\nmaxLvl: {}\n", Engine::Platform::IsNetworkReachable() ? "True" : "False",
                                   Ask(sources.maxLevel));
    if (const auto level = Ask(sources.level)) text += "LevelInfo:" + level->dump() + '\n';
    if (const auto page = Ask(sources.page)) text += "page: " + *page + '\n';
    return text + fmt::format("popupStack: {}\nlastBundleId: {}\n", Ask(sources.popupStack), lastBundleId);
}

void LogContextHandler::SetLastBundleIdObtained(const std::string& bundleId) { lastBundleId = bundleId; }

}  // namespace Corvex
