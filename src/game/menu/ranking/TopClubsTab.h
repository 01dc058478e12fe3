#pragma once

#include <functional>

#include "game/backend/records/ClubRecords.h"
#include "game/menu/ranking/RankingAnswer.h"
#include "game/menu/ranking/RankingTabs.h"
#include "game/social/rows/ClubItems.h"
#include "game/widgets/scroll/ItemList.h"

namespace Corvex::Zuzivaz {

// The best clubs, or the clubs that the player has searched for.
class TopClubsTab : public RankingTab {
public:
    RankingTabType GetType() const override { return RankingTabType::TopClubs; }
    void Show() override;
    void Refresh() override;

    void OnSearchButtonPressed(const Clubs::SearchFilter& filter);

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;

private:
    using Answer = RankingAnswer<Clubs::BasicClubProfile>;

    std::function<bool()> BeginRequest();   // returns a function that is true until the next request begins
    void GetAndRebuildRanking();
    void ShowOldRanking();
    void ClearSearchResults();
    void RebuildRankedView(Answer ranking, bool isSearchResult);
    void ShowSearchOrRanking(bool isSearch);

    Engine::Handle<ClubItem> clubItemTemplate;
    Engine::Handle<Engine::Button> searchButton;
    Engine::Handle<UI::ScrollView> globalRankingScrollView, searchScrollView;

    UI::ScrollView::Rows<ClubItem> currentRankedClubItems, currentSearchRankedClubItems;
    int requestCount = 0;
};

}  // namespace Corvex::Zuzivaz
