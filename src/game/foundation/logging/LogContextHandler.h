#pragma once

#include <functional>
#include <optional>
#include <string>

#include "engine/core/Json.h"

namespace Corvex {

// Describes the current situation in the game, such as the level and the open popups, for the log records of the SDKs.
// The description is updated at most once per frame, and only on the main thread. Other threads get the latest description.
class LogContextHandler {
public:
    // Callbacks that get values from higher layers. These layers set the callbacks. Values without a callback are 0 or empty.
    struct Sources {
        std::function<int()> maxLevel;
        std::function<std::optional<Engine::Json>()> level;      // the level being played
        std::function<std::optional<std::string>()> page;        // the page that is open on the map
        std::function<std::string()> popupStack;
    };
    static Sources sources;

    static std::optional<std::string> GetContext();   // null until the frame after the first call
    static void SetLastBundleIdObtained(const std::string& bundleId);

private:
    static bool HasFrameChanged();
    static std::string BuildContext();
};

}  // namespace Corvex
