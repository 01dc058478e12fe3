#pragma once

#include <map>
#include <string>
#include <vector>

#include "game/backend/records/ClubRecords.h"
#include "game/social/rows/ClubItems.h"
#include "game/social/tabs/ClubTabs.h"
#include "game/widgets/scroll/ItemList.h"

namespace Corvex::Zuzivaz {

// Clubs that suit the player, in an order that stays while he looks around, or those that he searched for.
class JoinTab : public ClubTab {
public:
    ClubTabType GetType() const override { return ClubTabType::Join; }
    void Show() override;
    void OnOpen() override { clubsCachedIndices.clear(); }

    void OnSearchButtonPressed(const Clubs::SearchFilter& filter);

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;

private:
    using ClubList = std::vector<Clubs::BasicClubProfile>;

    void ShowLoading();
    void FetchSuggestions();
    void RebuildView(ClubList clubs);
    void ShowNotice(const std::string& text);   // in place of clubs
    void KeepOrder(ClubList& clubs);
    void ClearItems();
    void SetCanJoin(bool canJoin);

    Engine::Handle<JoinClubItem> joinClubItemTemplate;
    Engine::Handle<Engine::Button> searchButton;
    Engine::Handle<Engine::SceneObject> noClubsFoundGO, loadingIndicator;
    Engine::Handle<UI::ScrollView> scrollView;

    UI::ScrollView::Rows<JoinClubItem> currentJoinClubItems;
    std::map<std::string, int> clubsCachedIndices;   // the places of clubs that he has seen
    bool isSearching = false;                         // the list shows what he searched for
    int asked = 0;                                    // an answer that comes after the next question is of no use
};

}  // namespace Corvex::Zuzivaz
