#pragma once

namespace Corvex {

// The service that tells which advertisement brought the player. It is still to come.
class Adjust {
public:
    static void GdprForgetMe() {}
};

}  // namespace Corvex
