#pragma once

namespace Corvex {

// Stores what the player allows the game to do with their data. Nothing is shared before they have chosen.
class ComplianceHelper {
public:
    static void Initialize();   // call this after AuthHelper::Initialize()

    static void SetComplianceStatus(bool doNotSell);
    static void SetPrivacyPolicy();   // call this when the player has accepted the policy
    static bool IsDataSharingEnabled();
    static bool HasRefusedDataSharing();   // false if the player hasn't chosen yet

private:
    static bool isInitialized;
};

}  // namespace Corvex
