#pragma once

#include <string>
#include <vector>

#include "engine/text/Text.h"
#include "game/logins/FBHandler.h"
#include "game/popups/framework/PopupBase.h"

namespace Corvex::Zuzivaz {

class InterfaceFBSelectionItem;

struct AskFriendsData : PopupDataBase {
    enum class State { AskForHearts, InviteFriends, GiveHearts };

    State state = State::AskForHearts;
    std::string headerText, message;

    static AskFriendsData CreateAskForHeartsData();
    static AskFriendsData CreateInviteFriendsData();
    static AskFriendsData CreateGiveHeartsData();
};

// Lets the player ask their Facebook friends for lives, send lives to them, or invite others to the game.
class PopupAskFriends : public PopupBase {
public:
    // If the player isn't logged in to Facebook, logs them in first.
    static void OpenWithLogin(const AskFriendsData& data);

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void UpdatePopup(const PopupData& newData) override;
    void ReturnToPool() override;

private:
    void InitFriendList();
    void OnFriendsChanged(const std::vector<FBHandler::Friend>& friends);
    void OnSelectAllToggle();
    void OnFriendSelectionChanged();
    void OnSendButtonPressed();
    static void SendHeartRequests(const std::vector<std::string>& friendIds);
    static void SendGifts(const std::vector<std::string>& friendIds);

    Engine::Handle<InterfaceFBSelectionItem> friendSelectionTemplate;
    Engine::Handle<Engine::Transform> scrollView;   // parent of the list items
    Engine::Handle<Engine::SceneObject> friendsArea, invitation;
    Engine::Handle<Engine::SceneObject> selectAllCheck;
    Engine::Handle<Engine::Text> header, message;
    Engine::Handle<Engine::Button> sendButton, selectAllButton;

    std::shared_ptr<AskFriendsData> data;
    std::vector<Engine::Handle<InterfaceFBSelectionItem>> itemListFriends;
};

}  // namespace Corvex::Zuzivaz
