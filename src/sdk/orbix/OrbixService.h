#pragma once

#include <string>

namespace Vantor::OrbixSdk {

// Knows the identifier by which the maker's services tell devices apart. It is still to come, and gives the platform's
// own meanwhile, until somebody wants a new one.
class OrbixService {
public:
    static OrbixService& GetService();

    std::string GetOrbix() const;
    std::string GenerateNewOrbixForTestingOnly();   // the device is a new one from here on
};

}  // namespace Vantor::OrbixSdk
