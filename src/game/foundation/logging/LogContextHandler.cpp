#include "game/foundation/logging/LogContextHandler.h"

#include <mutex>

#include <fmt/format.h>
#include <nlohmann/json.hpp>

#include "engine/core/Clock.h"
#include "engine/platform/Platform.h"
#include "game/foundation/logging/Logger.h"

namespace Corvex {
namespace {

constexpr double shortestFrame = 0.001;   // seconds

std::optional<double> lastLogTime;
std::string lastBundleId;

std::mutex mutex;
std::optional<std::string> currentContext;

template <class T>
T CallIfSet(const std::function<T()>& source) {
    return source ? source() : T();
}

}  // namespace

LogContextHandler::Sources LogContextHandler::sources;

// Returns a description of the current situation, which is added to each log entry. It is only updated on the main thread, and once
// in each frame. Other threads get the latest description.
std::optional<std::string> LogContextHandler::GetContext() {
    const bool mustUpdate = Logger::IsMainThread() && HasFrameChanged();
    std::optional<std::string> context = mustUpdate ? std::optional(BuildContext()) : std::nullopt;
    std::scoped_lock lock(mutex);
    if (mustUpdate) currentContext = std::move(context);
    return currentContext;
}

// Returns true if a new frame has begun since the last call. The first call has nothing to compare with, and returns false.
bool LogContextHandler::HasFrameChanged() {
    const double now = Engine::Clock::GetTime();   // stays the same during a frame
    const bool hasChanged = lastLogTime && now - *lastLogTime > shortestFrame;
    lastLogTime = now;
    return hasChanged;
}

// Describes what the player is doing: their progress, the level, the open page, the popups, and the last bundle that they got.
std::string LogContextHandler::BuildContext() {
    std::string text = fmt::format("net: {}\nmaxLvl: {}\n", Engine::Platform::IsNetworkReachable() ? "True" : "False",
                                   CallIfSet(sources.maxLevel));
    if (const auto level = CallIfSet(sources.level)) text += "LevelInfo:" + level->dump() + '\n';
    if (const auto page = CallIfSet(sources.page)) text += "page: " + *page + '\n';
    return text + fmt::format("popupStack: {}\nlastBundleId: {}\n", CallIfSet(sources.popupStack), lastBundleId);
}

void LogContextHandler::SetLastBundleIdObtained(const std::string& bundleId) { lastBundleId = bundleId; }

}  // namespace Corvex
