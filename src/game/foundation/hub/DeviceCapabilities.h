#pragma once

#include <limits>
#include <string>

#include "engine/scene/Component.h"

namespace Corvex {

// What depends on how recent the device's system is.
class DeviceCapabilities : public Engine::Component {
public:
    int systemLevel = std::numeric_limits<int>::max();   // Android's API level; the maximum if the system doesn't name it
    bool preDownloadWorlds = false;                      // downloads cities before they are asked for

protected:
    void OnCreate() override;
};

}  // namespace Corvex
