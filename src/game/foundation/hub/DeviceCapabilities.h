#pragma once

#include <limits>
#include <string>

#include "engine/scene/Component.h"

namespace Corvex {

// Settings that depend on the version of the operating system.
class DeviceCapabilities : public Engine::Component {
public:
    int systemLevel = std::numeric_limits<int>::max();   // Android's API level, or INT_MAX if it is unknown
    bool preDownloadWorlds = false;                      // whether cities are downloaded before the player needs them

protected:
    void OnCreate() override;
};

}  // namespace Corvex
