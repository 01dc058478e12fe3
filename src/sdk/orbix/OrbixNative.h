#pragma once

#include <string>

namespace Vantor::OrbixSdk {

// The plug-in that knows the device's id beyond this program, and keeps it when that is installed anew.
class IOrbixNative {
public:
    virtual ~IOrbixNative() = default;

    virtual std::string GetOrbix() = 0;   // empty if it has none
    virtual void PutOrbix(const std::string& orbix) = 0;
};

// Stands in for it: the platform's own id, until it is given another.
class PlatformOrbixNative : public IOrbixNative {
public:
    std::string GetOrbix() override;
    void PutOrbix(const std::string& orbix) override;
};

}  // namespace Vantor::OrbixSdk
