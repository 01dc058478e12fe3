#pragma once

#include <string>

namespace Corvex {

// Identifies the build. The information comes from Data/build.json, which is written by cmake/Revision.cmake or by a
// build service.
class BuildInfo {
public:
    static bool HasCloudBuildInfo();
    static std::string GetCloudBuildInfo();   // the build number, followed by the commit ID
};

}  // namespace Corvex
