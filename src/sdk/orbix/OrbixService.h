#pragma once

#include <string>

#include "engine/platform/Platform.h"

namespace Vantor::OrbixSdk {

// Knows the identifier by which the maker's services tell devices apart. It is still to come, and gives the platform's
// own meanwhile.
class OrbixService {
public:
    static OrbixService& GetService() {
        static OrbixService service;
        return service;
    }

    std::string GetOrbix() const { return Engine::Platform::GetDeviceId(); }
};

}  // namespace Vantor::OrbixSdk
