#pragma once

namespace Corvex {

// Keeps the player logged in to Vantor's services with a guest account, without asking them.
class AuthHelper {
public:
    static void Initialize();
};

}  // namespace Corvex
