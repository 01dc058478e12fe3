#include "game/social/popups/PopupClubJoinRequest.h"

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
    AUTHORED(fields, clubInfoItem, messageField, acceptButton);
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
    if (data && data->joinProcessEnded) data->joinProcessEnded(false);
}

// Sends the player's request to join a club, with their message, after the server has checked the message. The button that has
// started this function is already locked. After a failure, it is unlocked, so that the player can try again.
Engine::Routine PopupClubJoinRequest::OnAcceptButtonPressed() {
    const auto self = Engine::Handle(this);
    const auto request = data;
    const std::string message(Engine::Trim(messageField->GetText()));
    const bool isDefaultMessage = messageField->GetText() == Translate(DefaultMessageLocTag);
    const auto decency = AskModeration(&ProfanityFilterService::CheckChatMessage, message);
    co_await Engine::Until{[decency] { return decency->has_value(); }};
    if (*decency == Decency::Indecent) ShowError(Translate("ErrorCodes/messageFoulmouthed"));
    const auto unlock = [self, request] {
        const bool showsSameClub = self && self->data == request;   // the popup may have been reused for another club
        if (showsSameClub) self->acceptButton->SetLock(false);
    };
    if (*decency != Decency::Decent) {   // if the check itself has failed, AskModeration() has told the player
        unlock();
        co_return;
    }

    const auto finish = [request, unlock](bool succeeded) {
        if (!succeeded) unlock();
        if (request->joinProcessEnded) request->joinProcessEnded(succeeded);
    };
    const auto call = DataFramework::Get<AWSCognitoLambda>()->RequestInvite(
        request->clubProfile->clubId, message, isDefaultMessage,
        {.onResult =
             [self, request, finish](const Clubs::ClubInviteRequest&) {
                 if (self && self->data == request) self->OnSent();
                 finish(/*succeeded=*/true);
             },
         .onFailure =
             [finish](const ComposedErrorCode& failure) {
                 ClubPage::HandleClubsApiError(failure);
                 finish(/*succeeded=*/false);
             }});
    co_await CloudFrountRequestExtension::Wait(call);   // the button shows a spinner until this function ends
}

// Tells the player that the request was sent. This popup closes together with the message.
void PopupClubJoinRequest::OnSent() {
    MessageData notice;
    notice.messageType = PopupMessageType::Notice;
    notice.uniqueMessage = Translate(InviteSentLocTag);
    notice.afterClose = [self = Engine::Handle(this)] {
        if (self) self->ClosePopup();
    };
    PopupManager::GetInstance().ShowPopup<PopupMessage>(Popup::OpenFlags::None, notice);
}

}  // namespace Corvex::Zuzivaz
