#pragma once

#include <filesystem>
#include <memory>
#include <string>

#include "sdk/orbix/OrbixNative.h"

namespace Vantor::OrbixSdk {

// The ORBIX is the id by which all services recognize this device. It is saved in a file. If there is no file yet, the
// id comes from the preferences of an older version, or from the native plug-in, or is newly generated.
class OrbixService {
public:
    static OrbixService& GetService();   // created on first use

    OrbixService(std::filesystem::path file, std::shared_ptr<IOrbixNative> native);

    const std::string& GetOrbix();
    const std::string& GenerateNewOrbixForTestingOnly();   // the services then see this as a new device

private:
    std::string FindLocal() const;
    void Save(const std::string& id) const;

    const std::filesystem::path file;
    const std::shared_ptr<IOrbixNative> native;
    std::string orbix;   // empty until the first GetOrbix()
};

}  // namespace Vantor::OrbixSdk
