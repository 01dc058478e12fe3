#pragma once

#include <string>

namespace Corvex {

// Which build this is, if a build service made it and left its manifest.
class BuildInfo {
public:
    static bool HasCloudBuildInfo();
    static std::string GetCloudBuildInfo();   // the build's number and the source's revision
};

}  // namespace Corvex
