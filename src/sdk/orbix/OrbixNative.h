#pragma once

#include <string>

namespace Vantor::OrbixSdk {

// Stores the device's id outside of the app, so that the id stays the same if the app is installed again.
class IOrbixNative {
public:
    virtual ~IOrbixNative() = default;

    virtual std::string GetOrbix() = 0;   // empty if no id was stored
    virtual void PutOrbix(const std::string& orbix) = 0;
};

// A replacement for the native plug-in. Returns the platform's device id, until another id is stored.
class PlatformOrbixNative : public IOrbixNative {
public:
    std::string GetOrbix() override;
    void PutOrbix(const std::string& orbix) override;
};

}  // namespace Vantor::OrbixSdk
