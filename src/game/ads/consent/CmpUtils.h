#pragma once

#include <memory>
#include <vector>

#include "engine/core/Event.h"
#include "engine/scene/Component.h"
#include "game/ads/consent/IConsentPlatform.h"

namespace Corvex {

// What the player allows networks to know of him. Where the law asks for it he is asked at the start, and can change his
// mind in the settings; his answer is kept here, too, so that it holds while the platform can't be reached.
class CmpUtils : public Engine::Component {
public:
    // Each start ends with one of these two, or with the player's answer.
    Engine::Event<> onCmpInitializeFail, onCmpConsent;
    Engine::Event<> onCmpInitializeSuccess;

    void Initialize(bool showPopups);   // with popups, it asks him if he has to be asked
    void ShowFirstLayer();
    void ShowSecondLayer();
    void AcceptAll();
    void DenyAll();

    bool IsInitialized() const { return initialized; }
    bool IsCmpRegion() const { return isCmpRegion; }
    bool ShouldShowConsent() const { return shouldShowConsent; }
    static bool GetCmpConsent();            // true if he never answered
    static bool GetCmpConsentConfirmed();   // he needn't be asked again

    // Whether ads may go by what is known of him. Not those of a child.
    bool AllowsPersonalizedAds() const;

protected:
    void OnStart() override;

private:
    static constexpr double longestSilence = 10;   // seconds

    using Answered = std::shared_ptr<bool>;

    Answered ExpectAnswer();
    Engine::Routine FailIfSilent(Answered isAnswered);
    void OnInitialized(const IConsentPlatform::ReadyStatus& status);
    void AskIfNeeded();
    Engine::Routine AskOnceFree();
    void AcceptInNewSession();
    void AcceptWithoutAsking();
    void OnUserResponse(const IConsentPlatform::UserResponse& response);
    void ReportConsent();

    bool initialized = false, isCmpRegion = false, shouldShowConsent = false;
    std::vector<IConsentPlatform::ServiceConsent> consents;   // as last reported
    Engine::RunningRoutine lateQuestion;
};

}  // namespace Corvex
