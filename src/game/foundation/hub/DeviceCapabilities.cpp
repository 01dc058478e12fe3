#include "game/foundation/hub/DeviceCapabilities.h"

#include "engine/core/Barrier.h"
#include "engine/platform/Platform.h"
#include "engine/scene/ComponentTypes.h"

namespace Corvex {

REGISTER_COMPONENT(DeviceCapabilities)

// Reads the version of Android, on which some settings depend.
void DeviceCapabilities::OnCreate() {
    constexpr int firstRecentLevel = 23;   // Android 6
    Engine::Guard([this] {
        const std::string system = Engine::Platform::GetSystemName();   // for example "Android OS 13 / API-33 (TQ3A.230805.001)"
        systemLevel = std::stoi(system.substr(system.find('-') + 1, 3));
        preDownloadWorlds = systemLevel >= firstRecentLevel;   // older phones only download a city when the player needs it
    }, "while reading the system version");
}

}  // namespace Corvex
