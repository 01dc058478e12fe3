#pragma once

#include <functional>

#include "game/backend/records/ClubRecords.h"
#include "game/menu/ranking/RankingAnswer.h"
#include "game/menu/ranking/RankingTabs.h"
#include "game/social/rows/ClubItems.h"
#include "game/widgets/scroll/ItemList.h"

namespace Corvex::Zuzivaz {

// The best clubs, or those that the player searched for.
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

    std::function<bool()> Ask();   // tells later whether that is still what he waits for
    void GetAndRebuildRanking();
    void RebuildRankedView(Answer ranking, bool isSearchResult);
    void ShowList(bool ofSearch);

    Engine::Handle<Engine::SceneObject> loadingIndicator, noItemsFoundGO;
    Engine::Handle<ClubItem> clubItemTemplate;
    Engine::Handle<Engine::Button> searchButton;
    Engine::Handle<UI::ScrollView> globalRankingScrollView, searchScrollView;

    UI::ScrollView::Rows<ClubItem> currentRankedClubItems, currentSearchRankedClubItems;
    int asked = 0;   // counts the questions
};

}  // namespace Corvex::Zuzivaz
