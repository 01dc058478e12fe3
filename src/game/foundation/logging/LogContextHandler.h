#pragma once

#include <functional>
#include <optional>
#include <string>

#include "engine/core/Json.h"

namespace Corvex {

// What goes with each log record of the SDK: where in the game it was written. It is built at most once a frame, on the
// main thread; other threads get what was built last.
class LogContextHandler {
public:
    // The parts of the game that know it tell; before that, they are idle.
    struct Sources {
        std::function<int()> maxLevel;
        std::function<std::optional<Engine::Json>()> level;      // the one being played
        std::function<std::optional<std::string>()> page;        // open on the map
        std::function<std::string()> popupStack;
    };
    static Sources sources;

    static std::optional<std::string> GetContext();   // none before the second frame that asks
    static void SetLastBundleIdObtained(const std::string& bundleId);

private:
    static bool IsDistinctLog();
    static std::string BuildContext();
};

}  // namespace Corvex
