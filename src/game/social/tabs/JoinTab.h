#pragma once

#include <map>
#include <string>
#include <vector>

#include "game/backend/records/ClubRecords.h"
#include "game/social/rows/ClubItems.h"
#include "game/social/tabs/ClubTabs.h"
#include "game/widgets/scroll/ItemList.h"

namespace Corvex::Zuzivaz {

// Shows clubs that suit the player, or the results of a search. The suggested clubs keep their order while the player
// looks around.
class JoinTab : public ClubTab {
public:
    ClubTabType GetType() const override { return ClubTabType::Join; }
    void Show() override;
    void OnOpen() override;

    void OnSearchButtonPressed(const Clubs::SearchFilter& filter);

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;

private:
    using ClubList = std::vector<Clubs::BasicClubProfile>;

    void ShowLoading();
    void FetchSuggestions();
    void RebuildView(ClubList clubs);
    void ShowNotice(const std::string& text);   // shows a text instead of the list of clubs
    void KeepOrder(ClubList& clubs);
    void ClearItems();
    bool IsJoining() const;
    void SetCanJoin(bool canJoin);

    Engine::Handle<JoinClubItem> joinClubItemTemplate;
    Engine::Handle<Engine::Button> searchButton;
    Engine::Handle<Engine::SceneObject> noClubsFoundGO, loadingIndicator;
    Engine::Handle<UI::ScrollView> scrollView;

    UI::ScrollView::Rows<JoinClubItem> currentJoinClubItems;
    std::map<std::string, int> clubsCachedIndices;   // positions of the clubs that the player has seen
    bool isSearching = false;                         // true if the list shows search results
};

}  // namespace Corvex::Zuzivaz
