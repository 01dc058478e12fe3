#pragma once

#include <memory>
#include <vector>

#include "engine/core/Event.h"
#include "engine/scene/Component.h"
#include "game/ads/consent/IConsentPlatform.h"

namespace Corvex {

// Manages what ad networks may know about the player, with the help of a consent management platform (CMP). Where the law
// requires it, the game asks for consent at the start. The player can change their answer in the settings. The answer is also
// saved on the device, in case the consent platform can't be reached.
class CmpUtils : public Engine::Component {
public:
    // Initialize() always leads to one of these two events. If the player is asked for
    // consent, onCmpConsent is fired after their answer.
    Engine::Event<> onCmpInitializeFail, onCmpConsent;
    Engine::Event<> onCmpInitializeSuccess;

    void Initialize(bool showPopups);   // if `showPopups` is true, also asks the player for consent if necessary
    void ShowFirstLayer();    // asks the player to accept or refuse everything
    void ShowSecondLayer();   // asks the player about each service
    void AcceptAll();
    void DenyAll();

    bool IsInitialized() const { return initialized; }
    bool IsCmpRegion() const { return isCmpRegion; }
    bool ShouldShowConsent() const { return shouldShowConsent; }
    static bool GetCmpConsent();            // false only if the player has refused
    static bool GetCmpConsentConfirmed();   // whether the player has answered

    // Whether ads may be personalized. Always false for children.
    bool AllowsPersonalizedAds() const;

protected:
    void OnStart() override;

private:
    static constexpr double answerTimeout = 10;   // in seconds

    // True after the consent platform has answered, or after the timeout. Whichever comes first changes the flag. The other one
    // then knows that it is too late.
    using Settled = std::shared_ptr<bool>;

    Engine::Routine FailAfterTimeout(Settled isSettled);
    void OnInitialized(const IConsentPlatform::ReadyStatus& status);
    void AskIfNeeded();
    void ForgetAnswersAndAccept();
    void AcceptWithoutAsking();
    void OnUserResponse(const IConsentPlatform::UserResponse& response);
    void ReportConsent();

    bool initialized = false, isCmpRegion = false, shouldShowConsent = false;
    std::vector<IConsentPlatform::ServiceConsent> consents;   // the last known consent for each service
};

}  // namespace Corvex
