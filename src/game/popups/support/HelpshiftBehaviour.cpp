#include "game/popups/support/HelpshiftBehaviour.h"

#include <nlohmann/json.hpp>

#include "engine/core/Strings.h"
#include "engine/platform/Resources.h"
#include "engine/scene/ComponentTypes.h"
#include "engine/ui/Button.h"
#include "game/backend/PlayerIdHelper.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/device/LocalizationInitializer.h"
#include "game/foundation/extensions/Translation.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/foundation/logging/TimeLogger.h"
#include "game/logins/FBHandler.h"
#include "game/popups/support/ISupportDesk.h"
#include "game/state/events/ClubSettings.h"
#include "game/state/liveops/SegmentationSetting.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserProgress.h"
#include "game/state/trees/UserSettings.h"
#include "sdk/orbix/OrbixService.h"

namespace Corvex {

using Engine::Json;

REGISTER_COMPONENT(HelpshiftBehaviour)
REGISTER_COMPONENT(HelpshiftButton)

namespace {

constexpr const char* DeleteAccountPrefilledMessageLocTag = "delete_account_helpshift_message";

std::string GetDeviceId() { return Vantor::OrbixSdk::OrbixService::GetService().GetOrbix(); }

// The support service's names for the types of fields.
constexpr const char* lineOfText = "sl";
constexpr const char* numberOrData = "n";
constexpr const char* boolean = "b";

Json Field(const char* type, const std::string& value) { return Json::array({type, value}); }

}  // namespace

// Runs while the game is loading. Connects it with the support service, where players can read help pages and write to the support
// team.
Engine::Routine HelpshiftBehaviour::Start() {
    TimeLogger::Log("HelpshiftBehaviour.Load Start");
    if (const auto desk = ISupportDesk::instance) {
        const std::string text = Engine::Resources::ReadText("settings/support.json").value_or("{}");
        const Json settings = Json::parse(text, /*cb=*/nullptr, /*allow_exceptions=*/true, /*ignore_comments=*/true);
        desk->Install(settings.value("apiKey", ""), settings.value("domain", ""), settings.value("appId", ""));
        desk->SetLanguage(DataFramework::Get<LocalizationInitializer>()->GetCurrentLanguageCode());
        // The game only reads the conversation if the player wants to delete their account, and has to confirm that with a message.
        const Engine::Handle self = this;
        desk->newConversationStarted = [self](const std::string&) {
            if (self) self->OnNewConversationStarted();
        };
        desk->userRepliedToConversation = [self](const std::string& message) {
            if (self) self->OnUserRepliedToConversation(message);
        };
        desk->conversationEnded = [self] {
            if (self) self->OnConversationEnded();
        };
        isAvailable = true;
    }
    co_await Engine::NextFrame{};   // draws a frame of the loading screen before the next service starts
    TimeLogger::Log("HelpshiftBehaviour.Load End");
}

Engine::Routine HelpshiftBehaviour::LateStart() { co_await Engine::NextFrame{}; }

// --- Opening the support desk

// Opens the help pages, from which the player can also write to the support team. Returns false if the support service isn't
// available.
bool HelpshiftBehaviour::ShowSupport() {
    if (!isAvailable) return false;
    // If the player has asked the support team to delete their account, they have to confirm that with a message. Now they want
    // something else, so their next message must not count as this confirmation.
    CancelDeletionRequest();
    ISupportDesk::instance->ShowFaqs(GetSupportOptions());
    return true;
}

// Opens a conversation with the support team. Returns false if the support service isn't available.
bool HelpshiftBehaviour::ShowChat() {
    if (!isAvailable) return false;
    CancelDeletionRequest();   // otherwise, the player's next message could confirm that their account is deleted
    ISupportDesk::instance->ShowConversation(GetSupportOptions());
    return true;
}

// Opens a conversation in which the player asks the support team to delete their account. The message is already written, so they
// only have to send it. The support team then asks them to confirm it with a second message: see OnUserRepliedToConversation().
void HelpshiftBehaviour::ShowDeleteAccountConversation(std::function<void()> successCallback,
                                                       std::function<void()> failCallback) {
    CancelDeletionRequest();   // an earlier request may still be open
    if (!isAvailable) {
        if (failCallback) failCallback();
        return;
    }
    deleteAccountSuccessCallback = std::move(successCallback);
    deleteAccountFailCallback = std::move(failCallback);
    isWaitingForDeletionRequest = true;   // until the player sends the first message
    ISupportDesk::instance->ShowConversation(GetDeletionOptions());
}

// Describes the player to the support team.
Json HelpshiftBehaviour::GetSupportOptions() {
    const auto player = DataFramework::Get<UserDataBehaviour>();
    const auto facebook = DataFramework::Get<FBHandler>();
    const auto* configuration = DataFramework::Get<GameConfigBehaviour>()->GetGameConfiguration();
    const std::string& accountId = configuration->myLinkedCognitoId;   // identifies the player in the game's backend
    const Json extraData = {{"clubId", player->GetSettings().GetClubSettings().GetClubId()},
                            {"totalPaymentTier", std::to_string(player->GetSettings().GetSegmentation().GetTotalTier())},
                            {"linkedCognitoId", accountId.empty() ? Json() : Json(accountId)}};
    return {{"hs-custom-issue-field",
             {{"game", Field(lineOfText, "Lantern Harbor Tours")},
              {"client_id", Field(numberOrData, DataFramework::Get<PlayerIdHelper>()->GetPlayerId())},
              {"extra_data", Field(numberOrData, extraData.dump())},
              {"device_id", Field(numberOrData, GetDeviceId())},
              {"facebook_id", Field(numberOrData, facebook->GetUserId())},
              {"facebook_connected", Field(boolean, facebook->IsSignedIn() ? "true" : "false")}}}};
}

// Describes a player who wants to delete their account. For this, the support team finds players by the ID of their device.
Json HelpshiftBehaviour::GetDeletionOptions() {
    const std::string deviceId = GetDeviceId();
    Json fields = {{"category", Field(lineOfText, "Account Deletion Request")},
                   {"client_id", Field(lineOfText, deviceId)},
                   {"device_id", Field(lineOfText, deviceId)},
                   {"vnid", Field(lineOfText, deviceId)}};
    const auto facebook = DataFramework::Get<FBHandler>();
    if (facebook->IsSignedIn()) fields["facebook_id"] = Field(lineOfText, facebook->GetUserId());
    return {{"conversationPrefillText", Translate(DeleteAccountPrefilledMessageLocTag)},
            {"hs-custom-metadata", {{"hs-tags", Json::array({"android_account_deletion_request"})}}},
            {"hs-custom-issue-field", fields}};
}

// --- Events from the support desk

void HelpshiftBehaviour::OnNewConversationStarted() {
    if (!isWaitingForDeletionRequest) return;
    isWaitingForDeletionRequest = false;
    SetAwaitingForDeletionConfirmation(true);
}

// The player confirms the deletion of their account by replying "1". Any other reply cancels it.
void HelpshiftBehaviour::OnUserRepliedToConversation(const std::string& message) {
    if (GetAwaitingForDeletionConfirmation()) EndDeletionRequest(/*isConfirmed=*/Engine::Trim(message) == "1");
}

void HelpshiftBehaviour::OnConversationEnded() { CancelDeletionRequest(); }

// Tells the screen that started the request whether the account may be deleted. Does nothing if there is no request.
void HelpshiftBehaviour::EndDeletionRequest(bool isConfirmed) {
    isWaitingForDeletionRequest = false;
    SetAwaitingForDeletionConfirmation(false);
    const auto onConfirmed = std::exchange(deleteAccountSuccessCallback, {});
    const auto onCancelled = std::exchange(deleteAccountFailCallback, {});
    if (const auto& callback = isConfirmed ? onConfirmed : onCancelled) callback();
}

void HelpshiftBehaviour::SetAwaitingForDeletionConfirmation(bool isAwaiting) {
    GetPlayer().GetProgress().SetAwaitingAccountDeletionConfirmation(isAwaiting);
}

bool HelpshiftBehaviour::GetAwaitingForDeletionConfirmation() {
    return GetPlayer().GetProgress().GetAwaitingAccountDeletionConfirmation();
}

void HelpshiftButton::OnCreate() { GetComponent<Engine::Button>()->clicked.Add(this, &HelpshiftButton::OpenHelpshift); }

void HelpshiftButton::OpenHelpshift() {
    if (DataFramework::IsNotNull()) DataFramework::Get<HelpshiftBehaviour>()->ShowSupport();
}

}  // namespace Corvex
