#include "game/social/popups/PopupClubJoinRequest.h"

#include <utility>

#include "engine/core/Strings.h"
#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/backend/AWSCognitoLambda.h"
#include "game/backend/ErrorCodes.h"
#include "game/foundation/extensions/Translation.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/popups/framework/PopupManager.h"
#include "game/popups/messages/PopupMessage.h"
#include "game/social/ClubPage.h"
#include "game/social/Moderation.h"
#include "game/social/form/FormFields.h"

namespace Corvex::Zuzivaz {

using Popup::PopupManager;
using Vantor::ProfanityFilterSdk::ProfanityFilterService;

REGISTER_COMPONENT(PopupClubJoinRequest)

void PopupClubJoinRequest::Describe(Engine::Fields& fields) {
    PopupBase::Describe(fields);
    LIST_FIELDS(fields, clubInfoItem, messageField, acceptButton);
}

void PopupClubJoinRequest::OnCreate() {
    PopupBase::OnCreate();
    KeepFreeOfEmojis(*messageField);
    acceptButton->SetYieldListener([this] { return OnAcceptButtonPressed(); }, /*unlockAfterAction=*/false);
}

void PopupClubJoinRequest::UpdatePopup(const PopupData& newData) {
    data = Expect<ClubJoinRequestPopupData>(newData);
    if (!data || !data->clubProfile) return;
    clubInfoItem->SetClubProfile(data->clubProfile);
    messageField->SetText(Translate(DefaultMessageLocTag));
    acceptButton->SetLock(false);
}

void PopupClubJoinRequest::OnLeaving() {
    PopupBase::OnLeaving();
    if (!data) return;
    // The player may close the popup while their request is being sent. Then its result isn't reported any more. Otherwise, the list
    // of clubs would lock its buttons, and wait for this popup to close.
    const auto onEnded = std::exchange(data->joinProcessEnded, nullptr);
    if (onEnded) onEnded(/*succeeded=*/false);
}

// In this popup, players write to the leaders of a closed club, and ask for admission. This is called when they send the message.
// The button locks itself then, and shows a spinner until this function ends.
Engine::Routine PopupClubJoinRequest::OnAcceptButtonPressed() {
    const auto request = data;
    const auto self = Engine::Handle(this);
    const auto letPlayerTryAgain = [self] {
        if (self) self->acceptButton->SetLock(false);
    };

    const std::string message(Engine::Trim(messageField->GetText()));
    const bool isDefaultMessage = messageField->GetText() == Translate(DefaultMessageLocTag);   // the player hasn't edited it
    const auto decency = AskModeration(&ProfanityFilterService::CheckChatMessage, message);   // may others see this text?
    co_await Engine::Until{[decency] { return decency->has_value(); }};
    if (*decency == Decency::Indecent) ShowError(Translate("ErrorCodes/messageFoulmouthed"));
    if (*decency != Decency::Decent) {   // if the check has failed, AskModeration() has already shown an error message
        letPlayerTryAgain();
        co_return;
    }

    const auto onResult = [self, request](const Clubs::ClubInviteRequest&) {
        if (self) self->OnSent();
        if (request->joinProcessEnded) request->joinProcessEnded(/*succeeded=*/true);
    };
    const auto onFailure = [letPlayerTryAgain, request](const ComposedErrorCode& failure) {
        ClubPage::HandleClubsApiError(failure);
        letPlayerTryAgain();
        if (request->joinProcessEnded) request->joinProcessEnded(/*succeeded=*/false);
    };
    const auto call = DataFramework::Get<AWSCognitoLambda>()->RequestInvite(
        request->clubProfile->clubId, message, isDefaultMessage, {.onResult = onResult, .onFailure = onFailure});
    co_await CloudFrountRequestExtension::Wait(call);
}

// Tells the player that the request was sent. This popup closes together with the message.
void PopupClubJoinRequest::OnSent() {
    MessageData notice;
    notice.messageType = PopupMessageType::Notice;
    notice.uniqueMessage = Translate(InviteSentLocTag);
    notice.onSeen = [self = Engine::Handle(this)] {
        if (self) self->ClosePopup();
    };
    PopupManager::GetInstance().ShowPopup<PopupMessage>(Popup::OpenFlags::None, notice);
}

}  // namespace Corvex::Zuzivaz
