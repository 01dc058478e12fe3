#pragma once

#include <string>

namespace Corvex {

// Which build this is, as its manifest tells: cmake/Revision.cmake writes one, and a build service its own.
class BuildInfo {
public:
    static bool HasCloudBuildInfo();
    static std::string GetCloudBuildInfo();   // the build's number and the source's revision
};

}  // namespace Corvex
