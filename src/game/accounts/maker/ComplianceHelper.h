#pragma once

namespace Corvex {

// What the player allows the game to do with his data. Without a choice of his, nothing is shared.
class ComplianceHelper {
public:
    static void Initialize();   // after AuthHelper

    static void SetComplianceStatus(bool doNotSell);
    static void SetPrivacyPolicy();   // he has accepted it
    static bool IsDataSharingEnabled();

private:
    static bool isInitialized;
};

}  // namespace Corvex
