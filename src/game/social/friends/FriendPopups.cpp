#include "game/social/friends/FriendPopups.h"

#include "engine/platform/Platform.h"
#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/config/GameConfigurationWrapper.h"
#include "game/logins/FBHandler.h"
#include "game/popups/friends/FriendsInviteSharer.h"
#include "game/popups/friends/LogInWithFacebook.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserSettings.h"

namespace Corvex::Zuzivaz {

REGISTER_COMPONENT(PopupConnectNow)
REGISTER_COMPONENT(PopupFbLikeUs)
REGISTER_COMPONENT(PopupInvite)

// --- Check box

void PopupWithCheck::Describe(Engine::Fields& fields) {
    PopupBase::Describe(fields);
    LIST_FIELDS(fields, bgTrans);
    fields("dontNag", checkBox);   // the templates use other names for these two fields
    fields("dontShowCheck", checkMark);
}

void PopupWithCheck::OnCreate() {
    PopupBase::OnCreate();
    height = bgTrans->GetSize().y;
    checkBox->clicked.Add(this, &PopupWithCheck::OnCheckBoxTapped);
}

// If the popup has opened by itself, makes room for the check box "Don't show again".
void PopupWithCheck::UpdatePopup(const PopupData&) {
    constexpr float heightOfCheck = 74;
    checkMark->SetActive(false);
    checkBox->GetObject().SetActive(HasOpenedByItself());
    bgTrans->SetHeight(height + (HasOpenedByItself() ? heightOfCheck : 0));
}

// Called when the player taps "Don't show again". A "confirmed" popup needn't open by itself any more.
void PopupWithCheck::OnCheckBoxTapped() {
    const bool wasChecked = checkMark->IsActiveSelf();
    if (wasChecked) DeConfirmAutoPopup();
    else ConfirmAutoPopup();
    checkMark->SetActive(!wasChecked);
}

// --- Facebook login

void PopupConnectNow::Describe(Engine::Fields& fields) {
    PopupWithCheck::Describe(fields);
    LIST_FIELDS(fields, freeAmountGO, amountText, connectButton);
}

void PopupConnectNow::OnCreate() {
    PopupWithCheck::OnCreate();
    connectButton->clicked.Add(this, &PopupConnectNow::OnConnect);
}

// Shows how much gold the player gets for connecting the game with Facebook. They only get it the first time.
void PopupConnectNow::UpdatePopup(const PopupData& data) {
    PopupWithCheck::UpdatePopup(data);
    const auto connect = data.As<PopupConnectNowData>();
    connectAction = connect ? connect->connectAction : nullptr;
    const auto gift = GetConfiguration().GetBundleById("facebookConnect-1.0.0");
    const bool isFirstTime = !GetPlayer().GetSettings().GetProfile().GetWasConnectedToFacebook();
    const int gold = gift && isFirstTime ? (*gift)[GoodType::Gold] : 0;
    freeAmountGO->SetActive(gold > 0);
    amountText->SetText(std::to_string(gold));
}

// Called when the player taps the button that connects the game with Facebook. After the login, the popup closes, and the game goes
// on with `connectAction`: for example, it leaves the title screen.
void PopupConnectNow::OnConnect() {
    const auto continueGame = [action = connectAction] {
        if (action) action();
    };
    if (FBHandler::IsLoggedIn()) {
        continueGame();   // Facebook's library has started late, and has restored an earlier login; the popup stays open
    } else {
        LogInWithFacebook([self = Engine::Handle(this), continueGame] {
            if (self) self->ClosePopup();
            continueGame();
        });
    }
}

// --- Social page

void PopupFbLikeUs::Describe(Engine::Fields& fields) {
    PopupWithCheck::Describe(fields);
    LIST_FIELDS(fields, page, likeButton);
}

void PopupFbLikeUs::OnCreate() {
    PopupWithCheck::OnCreate();
    likeButton->clicked.Add(this, &PopupFbLikeUs::Like);
}

void PopupFbLikeUs::Like() {
    ConfirmAutoPopup();
    Engine::Platform::OpenUrl(page);
    ClosePopup();
}

// --- Invitation

void PopupInvite::Describe(Engine::Fields& fields) {
    PopupWithCheck::Describe(fields);
    LIST_FIELDS(fields, inviteButton);
}

void PopupInvite::OnCreate() {
    PopupWithCheck::OnCreate();
    inviteButton->clicked.Add(this, &PopupInvite::OnInvite);
}

void PopupInvite::OnInvite() {
    FriendsInviteSharer::ShareInvite();
    ClosePopup();
}

}  // namespace Corvex::Zuzivaz
