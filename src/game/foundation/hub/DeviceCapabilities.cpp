#include "game/foundation/hub/DeviceCapabilities.h"

#include "engine/core/Barrier.h"
#include "engine/platform/Platform.h"
#include "engine/scene/ComponentTypes.h"

namespace Corvex {

REGISTER_COMPONENT(DeviceCapabilities)

// Called when the game starts. Reads the phone's version of Android, on which some settings depend. Android numbers its versions by
// "API levels".
void DeviceCapabilities::OnCreate() {
    constexpr int levelOfAndroid6 = 23;
    const auto readSystem = [this] {
        const std::string system = Engine::Platform::GetSystemName();   // for example "Android OS 13 / API-33 (TQ3A.230805.001)"
        systemLevel = std::stoi(system.substr(system.find('-') + 1, 3));
        preDownloadWorlds = systemLevel >= levelOfAndroid6;   // older phones only download a city when the player needs it
    };
    Engine::Guard(readSystem, "while reading the system version");   // logs an error if the name has another form
}

}  // namespace Corvex
