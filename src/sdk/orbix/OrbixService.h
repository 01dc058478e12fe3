#pragma once

#include <filesystem>
#include <memory>
#include <string>

#include "sdk/orbix/OrbixNative.h"

namespace Vantor::OrbixSdk {

// Knows the one identifier by which all of the maker's services tell devices apart. It lies in a file; where there is none
// yet it comes from an older version's preferences, from the native plug-in, or is made.
class OrbixService {
public:
    static OrbixService& GetService();   // that of the current scope

    OrbixService(std::filesystem::path file, std::shared_ptr<IOrbixNative> native);

    const std::string& GetOrbix();
    const std::string& GenerateNewOrbixForTestingOnly();   // the device is a new one from here on

private:
    std::string FindLocal() const;
    void Save(const std::string& id) const;

    const std::filesystem::path file;
    const std::shared_ptr<IOrbixNative> native;
    std::string orbix;   // once it was found
};

}  // namespace Vantor::OrbixSdk
