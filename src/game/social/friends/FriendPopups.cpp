#include "game/social/friends/FriendPopups.h"

#include "engine/platform/Platform.h"
#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/config/GameConfigurationWrapper.h"
#include "game/logins/FBHandler.h"
#include "game/popups/friends/FriendsInviteSharer.h"
#include "game/popups/friends/LogInWithFacebook.h"

namespace Corvex::Zuzivaz {

REGISTER_COMPONENT(PopupConnectNow)
REGISTER_COMPONENT(PopupFbLikeUs)
REGISTER_COMPONENT(PopupInvite)

// --- Check box

void PopupWithCheck::Describe(Engine::Fields& fields) {
    PopupBase::Describe(fields);
    AUTHORED(fields, dontShowCheck, dontNag, bgTrans);
}

void PopupWithCheck::OnCreate() {
    PopupBase::OnCreate();
    height = bgTrans->GetSize().y;
    dontNag->clicked.Add(this, &PopupWithCheck::ToggleDontNag);
}

void PopupWithCheck::UpdatePopup(const PopupData&) {
    constexpr float heightOfCheck = 74;
    dontShowCheck->SetActive(false);
    dontNag->GetObject().SetActive(GetStartedAsAutoPu());
    bgTrans->SetHeight(height + (GetStartedAsAutoPu() ? heightOfCheck : 0));
}

void PopupWithCheck::ToggleDontNag() {
    const bool wasChecked = dontShowCheck->IsActiveSelf();
    if (wasChecked) DeConfirmAutoPopup();
    else ConfirmAutoPopup();
    dontShowCheck->SetActive(!wasChecked);
}

// --- Facebook login

void PopupConnectNow::Describe(Engine::Fields& fields) {
    PopupWithCheck::Describe(fields);
    AUTHORED(fields, freeAmountGO, amountText, connectButton);
}

void PopupConnectNow::OnCreate() {
    PopupWithCheck::OnCreate();
    connectButton->clicked.Add(this, &PopupConnectNow::OnConnect);
}

void PopupConnectNow::UpdatePopup(const PopupData& data) {
    PopupWithCheck::UpdatePopup(data);
    const auto connect = data.As<PopupConnectNowData>();
    connectAction = connect ? connect->connectAction : nullptr;
    const auto gift = GetConfiguration().GetBundleById("facebookConnect-1.0.0");
    const int gold = gift ? (*gift)[GoodType::Gold] : 0;
    freeAmountGO->SetActive(gold > 0);
    amountText->SetText(std::to_string(gold));
}

void PopupConnectNow::OnConnect() {
    const auto follow = [action = connectAction] {
        if (action) action();
    };
    if (FBHandler::IsLoggedIn()) return follow();
    LogInWithFacebook([self = Engine::Handle(this), follow] {
        if (self) self->ClosePU();
        follow();
    });
}

// --- Social page

void PopupFbLikeUs::Describe(Engine::Fields& fields) {
    PopupWithCheck::Describe(fields);
    AUTHORED(fields, page, likeButton);
}

void PopupFbLikeUs::OnCreate() {
    PopupWithCheck::OnCreate();
    likeButton->clicked.Add(this, &PopupFbLikeUs::Like);
}

void PopupFbLikeUs::Like() {
    ConfirmAutoPopup();
    Engine::Platform::OpenUrl(page);
    ClosePU();
}

// --- Invitation

void PopupInvite::Describe(Engine::Fields& fields) {
    PopupWithCheck::Describe(fields);
    AUTHORED(fields, inviteButton);
}

void PopupInvite::OnCreate() {
    PopupWithCheck::OnCreate();
    inviteButton->clicked.Add(this, &PopupInvite::OnInvite);
}

void PopupInvite::OnInvite() {
    FriendsInviteSharer::ShareInvite();
    ClosePU();
}

}  // namespace Corvex::Zuzivaz
