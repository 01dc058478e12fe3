#include "game/social/tabs/HeartRequestButton.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/analytics/hub/AnalyticsDataDispatcher.h"
#include "game/analytics/records/SocialRecords.h"
#include "game/audio/AudioController.h"
#include "game/backend/AWSCognitoLambda.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/foundation/extensions/Translation.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/popups/framework/PopupManager.h"
#include "game/social/ClubPage.h"
#include "game/social/IHeartRequests.h"
#include "game/state/events/ClubSettings.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserSettings.h"

namespace Corvex::Zuzivaz {

using namespace AnalyticsDataDispatching;

REGISTER_COMPONENT(HeartRequestButton)

namespace {

ClubSettings& GetClubs() { return GetPlayer().GetSettings().GetClubSettings(); }

std::string GetTimeLeft(std::int64_t seconds) {
    const std::int64_t minutes = seconds / 60, hours = minutes / 60;
    return hours >= 1 ? Translate("timeLeft_h_m", hours, minutes % 60) : Translate("timeLeft_m_s", minutes, seconds % 60);
}

}  // namespace

void HeartRequestButton::Describe(Engine::Fields& fields) {
    AUTHORED(fields, requestFreePlayButton, requestFreePlayButtonImage, requestFreePlayHeartImage, requestFreePlayButtonTextField,
             requestFreePlayButtonActiveSprite, requestFreePlayButtonInActiveSprite, heartSprite, blackHeartSprite);
}

void HeartRequestButton::OnCreate() {
    requestFreePlayButton->SetYieldListener([this] { return OnRequestFreePlayButtonPressed(); }, /*unlockAfterAction=*/true);
}

// Unlocks the button if the player can ask for lives. Otherwise, the button shows the time until then.
void HeartRequestButton::Refresh() {
    if (requestFreePlayButton->IsYielding()) return;   // it is sending the player's request
    const auto secondsLeft = static_cast<std::int64_t>(std::ceil(GetClubs().GetHelpRequestSecondsLeft()));
    const bool isReady = secondsLeft <= 0;
    requestFreePlayButton->SetLock(!isReady);
    requestFreePlayButtonImage->SetSprite(isReady ? requestFreePlayButtonActiveSprite : requestFreePlayButtonInActiveSprite);
    requestFreePlayHeartImage->SetSprite(isReady ? heartSprite : blackHeartSprite);
    requestFreePlayButtonTextField->SetText(isReady ? Translate("chat_freeplay_request") : GetTimeLeft(secondsLeft));
}

// Asks the player's club for lives. Players who have too many lives in their inbox have to use them first. The button that has
// started this function is locked and shows a spinner until the function ends.
Engine::Routine HeartRequestButton::OnRequestFreePlayButtonPressed() {
    const auto inbox = DataFramework::Find<IHeartRequests>();
    if (inbox && !inbox->CanMakeHeartDonationRequests()) {
        Popup::PopupManager::GetInstance().ShowToast(
            Translate("chat_freeplay_limit_message", GetConfiguration().ui.club.requestHeartMaximum));
        co_return;
    }
    requestFreePlayButtonTextField->SetText(Translate("chat_freeplay_update"));   // until Refresh() replaces it after the request
    const auto self = Engine::Handle(this);
    const auto call = DataFramework::Get<AWSCognitoLambda>()->RequestDonation(
        {.onResult =
             [self, clubId = GetClubs().GetClubId()](const Clubs::ClubDonationRequestResponse& response) {
                 if (self) self->OnAnswer(response, clubId);
             },
         .onFailure = ClubPage::HandleClubsApiError});
    co_await CloudFrountRequestExtension::Wait(call);
}

// Called when the server has answered the player's request for lives. The time until the player can send another request applies to
// all clubs. The request itself is only shown if the player is still in the club to which it was sent.
void HeartRequestButton::OnAnswer(const Clubs::ClubDonationRequestResponse& response, const std::string& clubId) {
    GetClubs().SetHelpRequestSecondsLeft(response.timeUntilRequestAvailable / 1000.0);
    if (!response.error.is_null()) return ClubPage::HandleClubsApiError(ComposedErrorCode(response.error));
    if (!response.donationRequest || GetClubs().GetClubId() != clubId) return;
    requested(*response.donationRequest);
    AudioController::GetInstance().PlayAudio(SoundEffectType::ClubsChatMessageSend);
    DataFramework::Get<AnalyticsDataDispatcher>()->FireDonationRequested(AnalyticsClubData().SetClubId(GetClubs().GetClubId()));
}

}  // namespace Corvex::Zuzivaz
