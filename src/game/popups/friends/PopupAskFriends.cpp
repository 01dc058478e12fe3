#include "game/popups/friends/PopupAskFriends.h"

#include <algorithm>

#include "engine/platform/Platform.h"
#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "engine/ui/Button.h"
#include "engine/ui/Layout.h"
#include "game/analytics/hub/AnalyticsDataDispatcher.h"
#include "game/analytics/records/SocialRecords.h"
#include "game/audio/AudioController.h"
#include "game/backend/AWSCognitoLambda.h"
#include "game/backend/ComposedErrorCode.h"
#include "game/foundation/extensions/Translation.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/popups/framework/PopupManager.h"
#include "game/popups/friends/FriendsInviteSharer.h"
#include "game/popups/friends/InterfaceFBSelectionItem.h"
#include "game/popups/friends/LogInWithFacebook.h"

namespace Corvex::Zuzivaz {

using AnalyticsDataDispatching::AnalyticsDataDispatcher;
using AnalyticsDataDispatching::AnalyticsGiftingData;
using Popup::PopupManager;
using State = AskFriendsData::State;

REGISTER_COMPONENT(PopupAskFriends)

namespace {

AskFriendsData MakeData(State state, const char* headerKey, const char* messageKey) {
    AskFriendsData data;
    data.state = state;
    data.headerText = Translate(headerKey);
    data.message = Translate(messageKey);
    return data;
}

// Called when friends couldn't get the player's request or gift. The popup has closed by then, and the player may be in a level.
void ShowFailure(const ComposedErrorCode& failure) {
    PopupManager::GetInstance().ShowOutsideLevels([failure] { PopupManager::GetInstance().ShowServerUnreachable(failure); });
}

}  // namespace

AskFriendsData AskFriendsData::CreateAskForHeartsData() {
    return MakeData(State::AskForHearts, "pu_requestHearts_header", "fb_requestHeart_message");
}
AskFriendsData AskFriendsData::CreateInviteFriendsData() {
    return MakeData(State::InviteFriends, "fb_invite_header", "fb_invite_message");
}
AskFriendsData AskFriendsData::CreateGiveHeartsData() {
    return MakeData(State::GiveHearts, "pu_give_header", "pu_give_message");
}

void PopupAskFriends::OpenWithLogin(const AskFriendsData& data) {
    const auto open = [=] { PopupManager::GetInstance().ShowPopup<PopupAskFriends>(Popup::OpenFlags::None, data); };
    if (FBHandler::IsLoggedIn()) return open();
    LogInWithFacebook(open);
}

void PopupAskFriends::Describe(Engine::Fields& fields) {
    PopupBase::Describe(fields);
    LIST_FIELDS(fields, friendSelectionTemplate, scrollView, friendsArea, invitation, selectAllCheck, header, message, sendButton,
                selectAllButton);
}

void PopupAskFriends::OnCreate() {
    PopupBase::OnCreate();
    hidesPopupsBelow = true;   // moves the popups below this one off the screen
    sendButton->clicked.Add(this, &PopupAskFriends::OnSendButtonPressed);
    selectAllButton->clicked.Add(this, &PopupAskFriends::OnSelectAllToggle);
    DataFramework::Get<FBHandler>()->friendsUpdated.Add(this, &PopupAskFriends::OnFriendsChanged);
}

// Prepares the popup for one of its three purposes. If the player invites friends, a picture replaces the list, because these
// friends don't play yet.
void PopupAskFriends::UpdatePopup(const PopupData& newData) {
    data = Expect<AskFriendsData>(newData);
    if (!data) throw std::invalid_argument("PopupAskFriends was opened without AskFriendsData");
    header->SetText(data->headerText);
    message->SetText(data->message);
    const bool isInvitation = data->state == State::InviteFriends;
    friendsArea->SetActive(!isInvitation);
    invitation->SetActive(isInvitation);
    sendButton->SetInteractable(true);
    if (!isInvitation) InitFriendList();
}

// Removes the friends before the popup returns to the pool.
void PopupAskFriends::ReturnToPool() {
    for (const auto& item : itemListFriends) item->GetObject().Destroy();
    itemListFriends.clear();
    data.reset();
    PopupBase::ReturnToPool();
}

// --- Friend list

// Fills the list with the player's Facebook friends. All of them are selected at first.
void PopupAskFriends::InitFriendList() {
    // Destroy() would keep the old items until the end of the frame, and Rebuild() would leave room for them.
    for (const auto& item : itemListFriends) item->GetObject().DestroyImmediately();
    itemListFriends.clear();
    for (const FBHandler::Friend& facebookFriend : DataFramework::Get<FBHandler>()->GetFriends()) {
        InterfaceFBSelectionItem& item = Engine::SceneObject::Instantiate(friendSelectionTemplate, scrollView.Get());
        item.SetFriend(facebookFriend);
        item.SetSelected(true);
        item.selectionCallback = [this] { OnFriendSelectionChanged(); };
        itemListFriends.emplace_back(&item);
    }
    selectAllCheck->SetActive(true);
    scrollView->GetComponent<Engine::LayoutGroup>()->Rebuild();
}

// Called when the game has loaded the player's Facebook friends again, for example because they have returned from another app.
void PopupAskFriends::OnFriendsChanged(const std::vector<FBHandler::Friend>&) {
    if (data && data->state == State::AskForHearts) InitFriendList();
}

// The check mark shows whether all friends are selected. A tap selects all of them, or none.
void PopupAskFriends::OnSelectAllToggle() {
    const bool selectsAll = !selectAllCheck->IsActiveSelf();
    for (const auto& item : itemListFriends) item->SetSelected(selectsAll);
    selectAllCheck->SetActive(selectsAll);
    sendButton->SetInteractable(selectsAll);
}

void PopupAskFriends::OnFriendSelectionChanged() {
    const auto isSelected = [](const auto& item) { return item->IsSelected(); };
    selectAllCheck->SetActive(std::ranges::all_of(itemListFriends, isSelected));
    sendButton->SetInteractable(std::ranges::any_of(itemListFriends, isSelected));
}

// --- Sending

// This popup has three purposes: players can ask friends for lives, give lives to friends, or invite friends to the game. Called
// when the player taps "Send".
void PopupAskFriends::OnSendButtonPressed() {
    if (!Engine::Platform::IsNetworkReachable()) {   // the popup stays open, so that the player can try again
        PopupManager::GetInstance().ShowServerUnreachable(ErrorCodes::internetIsUnreachable);
        return;
    }
    std::vector<std::string> ids;
    for (const auto& item : itemListFriends) {
        if (item->IsSelected()) ids.push_back(item->GetFriend().facebookId);
    }
    const State state = data->state;   // ReturnToPool() resets `data`
    ClosePopup();
    if (state == State::AskForHearts) SendHeartRequests(ids);
    else if (state == State::GiveHearts) SendGifts(ids);
    else FriendsInviteSharer::ShareInvite();
}

// Asks friends for lives. The popup has closed by now, so a short message tells the player that the request was sent.
void PopupAskFriends::SendHeartRequests(const std::vector<std::string>& friendIds) {
    const bool isLoggedIn = FBHandler::IsLoggedIn();
    const std::string ownId = DataFramework::Get<FBHandler>()->GetMe().facebookId;
    if (!isLoggedIn || ownId.empty()) {
        PopupManager::GetInstance().ShowServerUnreachable(isLoggedIn ? ErrorCodes::facebookIdIsNull
                                                                     : ErrorCodes::notLoggedIntoFacebook);
        return;
    }
    // Players without friends can press "Send", too. Don't tell them that anybody was asked.
    const auto confirm = [hasAskedAnybody = !friendIds.empty()] {
        if (hasAskedAnybody) PopupManager::GetInstance().ShowToast(Translate("fb_requestHeart_sent"));
    };
    DataFramework::Get<AWSCognitoLambda>()->AskFriendsAsync(friendIds, ownId, {.onResult = confirm, .onFailure = ShowFailure});
}

// Gives a life to each of these friends. Lives are hearts on the screen, and also in the code.
void PopupAskFriends::SendGifts(const std::vector<std::string>& friendIds) {
    const auto report = [friendIds] {   // for analytics
        for (const std::string& id : friendIds) {
            DataFramework::Get<AnalyticsDataDispatcher>()->FireHeartSent(AnalyticsGiftingData().SetFriendFBId(id));
        }
    };
    AudioController::GetInstance().PlayAudio(SoundEffectType::SendHeart);
    const std::string ownId = DataFramework::Get<FBHandler>()->GetMe().facebookId;
    DataFramework::Get<AWSCognitoLambda>()->SendHeartAsync(friendIds, ownId, {.onResult = report, .onFailure = ShowFailure});
}

}  // namespace Corvex::Zuzivaz
