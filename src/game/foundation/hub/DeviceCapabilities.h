#pragma once

#include <string>

#include "engine/scene/Component.h"

namespace Corvex {

// Whether the device is recent enough to download cities before they are asked for.
class DeviceCapabilities : public Engine::Component {
public:
    bool preDownloadWorlds = false;

protected:
    void OnCreate() override;
};

}  // namespace Corvex
