#pragma once

#include "game/menu/ranking/RankingTabs.h"
#include "game/menu/ranking/RankingUserItem.h"
#include "game/widgets/buttons/YieldButton.h"
#include "game/widgets/scroll/ItemList.h"

namespace Corvex::Zuzivaz {

// Ranks the player and their Facebook friends. Players who aren't logged in to Facebook are invited to log in.
class FriendsTab : public RankingTab {
public:
    RankingTabType GetType() const override { return RankingTabType::Friends; }
    void Show() override;

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;

private:
    void RebuildView();
    void OnNameChanged(const std::string&);
    Engine::Routine OnConnectButtonTriggered();

    Engine::Handle<Engine::SceneObject> invitation;   // contains `connectButton`
    Engine::Handle<UI::YieldButton> connectButton;
    Engine::Handle<Engine::Text> connectButtonText;
    Engine::Handle<UI::ScrollView> friendsScrollView;
    Engine::Handle<FacebookFriendItem> friendItemTemplate;

    UI::ScrollView::Rows<FacebookFriendItem> currentFriendItems;
};

}  // namespace Corvex::Zuzivaz
