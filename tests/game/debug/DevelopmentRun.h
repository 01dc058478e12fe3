#pragma once

#include <cstdlib>

namespace Corvex {

// Turns on development mode, which adds the debug menu. List this class before the fixture's other base classes. Otherwise
// the hub is created without the menu.
struct DevelopmentRun {
    DevelopmentRun() { setenv("LANTERN_HARBOR_DEVELOPMENT", "1", true); }
    ~DevelopmentRun() { unsetenv("LANTERN_HARBOR_DEVELOPMENT"); }
};

}  // namespace Corvex
