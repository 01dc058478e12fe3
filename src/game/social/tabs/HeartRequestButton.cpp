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
#include "game/state/events/ClubSettings.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserSettings.h"
#include "game/store/lives/IUnclaimedLives.h"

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
    LIST_FIELDS(fields, requestFreePlayButton, requestFreePlayButtonImage, requestFreePlayHeartImage,
                requestFreePlayButtonTextField, requestFreePlayButtonActiveSprite, requestFreePlayButtonInActiveSprite, heartSprite,
                blackHeartSprite);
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

// Called when the player asks the other members of their club for lives. The button is locked and shows a spinner until this
// function ends.
Engine::Routine HeartRequestButton::OnRequestFreePlayButtonPressed() {
    // Lives from other members are in the player's inbox until they use them. If there are too many, the player can't ask for more.
    const auto inbox = DataFramework::Find<IUnclaimedLives>();
    const bool hasTooManyLives = inbox && !inbox->CanMakeHeartDonationRequests();
    if (hasTooManyLives) {
        Popup::PopupManager::GetInstance().ShowToast(
            Translate("chat_freeplay_limit_message", GetConfiguration().ui.club.requestHeartMaximum));
        co_return;
    }
    requestFreePlayButtonTextField->SetText(Translate("chat_freeplay_update"));   // until Refresh() replaces it
    const auto onResult = [button = Engine::Handle(this)](const Clubs::ClubDonationRequestResponse& response) {
        OnAnswer(button, response);
    };
    const auto call = DataFramework::Get<AWSCognitoLambda>()->RequestDonation(
        {.onResult = onResult, .onFailure = ClubPage::HandleClubsApiError});
    co_await CloudFrountRequestExtension::Wait(call);
}

// Called when the player has asked their club for lives, and the server has responded. It has either added their request to the
// club's chat, or refused it. `button` is null if the player has started a level since, which destroys the chat.
void HeartRequestButton::OnAnswer(Engine::Handle<HeartRequestButton> button,
                                  const Clubs::ClubDonationRequestResponse& response) {
    // Players have to wait until they can send the next request. This also applies if the server has refused this one.
    GetClubs().SetHelpRequestSecondsLeft(response.timeUntilRequestAvailable / 1000.0);
    const bool wasRefused = !response.error.is_null();
    if (wasRefused) return ClubPage::HandleClubsApiError(ComposedErrorCode(response.error));   // tells the player why
    if (!response.donationRequest) return;
    DataFramework::Get<AnalyticsDataDispatcher>()->FireDonationRequested(AnalyticsClubData().SetClubId(GetClubs().GetClubId()));
    if (!button) return;
    button->requested(*response.donationRequest);   // an event: the chat shows the request
    AudioController::GetInstance().PlayAudio(SoundEffectType::ClubsChatMessageSend);
}

}  // namespace Corvex::Zuzivaz
