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

// The player chooses among his friends at Facebook whom he asks for lives, or gives some; or invites others to play.
class PopupAskFriends : public PopupBase {
public:
    // Who isn't logged in is asked to do that first.
    static void OpenWithLogin(const AskFriendsData& data);

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void UpdatePopup(const PopupData& newData) override;
    void Hide() override;

private:
    void InitFriendList();
    void OnFriendsChanged(const std::vector<FBHandler::Friend>& friends);
    void OnSelectAllToggle();
    void OnFriendSelectionChanged();
    void OnSendButtonPressed();
    static void SendHeartRequests(const std::vector<std::string>& ids);
    static void SendGifts(const std::vector<std::string>& ids);

    Engine::Handle<InterfaceFBSelectionItem> friendSelectionTemplate;
    Engine::Handle<Engine::Transform> scrollView;   // holds the friends
    Engine::Handle<Engine::SceneObject> friendsArea, invitation;
    Engine::Handle<Engine::SceneObject> selectAllCheck;
    Engine::Handle<Engine::Text> header, message;
    Engine::Handle<Engine::Button> sendButton, selectAllButton;

    std::shared_ptr<AskFriendsData> data;
    std::vector<Engine::Handle<InterfaceFBSelectionItem>> itemListFriends;
};

}  // namespace Corvex::Zuzivaz
