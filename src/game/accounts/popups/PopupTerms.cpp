#include "game/accounts/popups/PopupTerms.h"

#include "engine/platform/Platform.h"
#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "engine/ui/Button.h"
#include "game/accounts/maker/ComplianceHelper.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserSettings.h"

namespace Corvex::Zuzivaz {

REGISTER_COMPONENT(PopupTerms)

void PopupTerms::Describe(Engine::Fields& fields) {
    PopupBase::Describe(fields);
    LIST_FIELDS(fields, tosButton, privacyButton, summaryButton, acceptButton);
}

void PopupTerms::OnCreate() {
    PopupBase::OnCreate();
    tosButton->clicked.Add(*this, [this] { Engine::Platform::OpenUrl(policies.tos.url); });   // terms of service
    privacyButton->clicked.Add(*this, [this] { Engine::Platform::OpenUrl(policies.privacy.url); });
    summaryButton->clicked.Add(*this, [this] { Engine::Platform::OpenUrl(policies.summary.url); });
    acceptButton->clicked.Add(this, &PopupTerms::OnAccept);
}

void PopupTerms::UpdatePopup(const PopupData& newData) {
    const auto data = Expect<TermsPopupData>(newData);
    if (!data) return;
    policies = data->policyConfig;
}

// Stores which versions of the terms the player has accepted. They are asked again when there is a newer one.
void PopupTerms::OnAccept() {
    UserSettings& settings = GetPlayer().GetSettings();
    settings.SetLastAcknowledgedToS(policies.tos.versionId);
    settings.SetLastAcknowledgedPrivacy(policies.privacy.versionId);
    settings.SetLastAcknowledgedSummary(policies.summary.versionId);
    settings.SetShowPersonalizedAds(true);   // in some regions, personalized ads also need the player's consent, see CmpUtils
    settings.SetTrackPersonalData(true);
    ComplianceHelper::SetPrivacyPolicy();    // tells the publisher's server that the player has accepted the privacy policy
    ClosePopup();
}

}  // namespace Corvex::Zuzivaz
