#pragma once

#include <cstdlib>

namespace Corvex {

// A base that comes before the fixture's, so that the hub is made with the menu for testers.
struct DevelopmentRun {
    DevelopmentRun() { setenv("LANTERN_HARBOR_DEVELOPMENT", "1", true); }
    ~DevelopmentRun() { unsetenv("LANTERN_HARBOR_DEVELOPMENT"); }
};

}  // namespace Corvex
