#include "game/menu/ranking/TopClubsTab.h"

#include <algorithm>
#include <tuple>
#include <utility>

#include "engine/scene/ComponentTypes.h"
#include "game/backend/AWSCognitoLambda.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/social/ClubPage.h"
#include "game/social/ClubPopups.h"
#include "game/state/events/ClubSettings.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserSettings.h"

namespace Corvex::Zuzivaz {

using Clubs::BasicClubProfile;
using Clubs::SearchFilter;

REGISTER_COMPONENT(TopClubsTab)

void TopClubsTab::Describe(Engine::Fields& fields) {
    RankingTab::Describe(fields);
    LIST_FIELDS(fields, loadingIndicator, noItemsFoundGO, noAnswerGO, clubItemTemplate, searchButton, globalRankingScrollView,
                searchScrollView);
}

// The button opens a popup in which the player can search for clubs.
void TopClubsTab::OnCreate() {
    RankingTab::OnCreate();
    searchButton->clicked.Add(*this, [this] {
        ClubSearchFilterPopupData data;
        data.searchButtonClicked = [self = Engine::Handle(this)](const SearchFilter& filter) {
            if (self) self->OnSearchButtonPressed(filter);
        };
        ShowClubPopup("PopupClubSearchFilter", data);
    });
}

// Called when the player opens the tab. It may still show their last search, or that the last request has failed. The old ranking
// replaces this until the server has sent a new one. If there is none, a spinner does.
void TopClubsTab::Show() {
    ShowNotice(currentRankedClubItems.empty() ? loadingIndicator : nullptr);
    ShowSearchOrRanking(/*isSearch=*/false);
    GetAndRebuildRanking();
}

void TopClubsTab::Refresh() {
    // Only update the ranking. If the tab shows search results, they stay as they are.
    if (globalRankingScrollView->GetObject().IsActive()) GetAndRebuildRanking();
}

void TopClubsTab::ShowSearchOrRanking(bool isSearch) {
    searchScrollView->SetActive(isSearch);
    globalRankingScrollView->SetActive(!isSearch);
}

// Call this before each request. The returned function tells whether the response is still wanted. It isn't after a newer request.
std::function<bool()> TopClubsTab::BeginRequest() {
    return [this, self = Engine::Handle(this), request = ++requestCount] { return self && request == requestCount; };
}

// Requests a ranking of all clubs from the server, and shows the best ones. If that fails, the list keeps the clubs that it had
// before.
void TopClubsTab::GetAndRebuildRanking() {
    const auto isLatest = BeginRequest();   // returns false if there is a later request, or if this tab was destroyed
    const auto onResult = [this, isLatest](const Engine::Json& result) {
        if (isLatest()) RebuildRankedView(Answer::Read(result), /*isSearchResult=*/false);
    };
    const auto onFailure = [this, isLatest](const ComposedErrorCode& failure) {
        if (!isLatest()) return;
        ShowOldRanking();
        // Tells the player the reason. If they are in a level by now, they don't need this ranking any more.
        if (IsActiveAndEnabled()) ClubPage::HandleClubsApiError(failure);
    };
    DataFramework::Get<AWSCognitoLambda>()->GetRankingAsync(RankingZones::Global, RankingTypes::Clubs,
                                                            {.onResult = onResult, .onFailure = onFailure});
}

// Called if the server hasn't sent a new ranking of the clubs. Shows the last one. If there is none, a text says that the server
// can't be reached.
void TopClubsTab::ShowOldRanking() {
    ShowNotice(currentRankedClubItems.empty() ? noAnswerGO : nullptr);
    ShowSearchOrRanking(/*isSearch=*/false);   // the list for search results may be visible
    searchButton->SetInteractable(true);
}

// Called when the player has described in a popup which clubs they are looking for. Shows these clubs. With an empty description,
// or if the search fails, shows the best clubs instead.
void TopClubsTab::OnSearchButtonPressed(const SearchFilter& filter) {
    ShowNotice(loadingIndicator);
    searchButton->SetInteractable(false);   // until there is a result
    ShowSearchOrRanking(/*isSearch=*/!filter.IsEmpty());
    if (filter.IsEmpty()) return GetAndRebuildRanking();

    ClearSearchResults();
    const auto isLatest = BeginRequest();   // returns false if there is a later request, or if this tab was destroyed
    const auto onResult = [this, isLatest](const std::vector<BasicClubProfile>& clubs) {
        if (isLatest()) RebuildRankedView({.items = clubs}, /*isSearchResult=*/true);
    };
    const auto onFailure = [this, isLatest](const ComposedErrorCode& failure) {
        ClubPage::HandleClubsApiError(failure);   // tells the player the reason
        if (isLatest()) GetAndRebuildRanking();
    };
    DataFramework::Get<AWSCognitoLambda>()->SearchClubs(filter, {.onResult = onResult, .onFailure = onFailure});
}

// Removes the clubs that an earlier search has found.
void TopClubsTab::ClearSearchResults() {
    searchScrollView->RemovePinnedCopy();   // a second row of the player's own club, which stays visible while the list scrolls
    for (const auto& [id, row] : currentSearchRankedClubItems) row->GetObject().Destroy();
    currentSearchRankedClubItems.clear();
    searchScrollView->ScrollToTop();   // the player sees the next results from the first one on
}

// Shows clubs that the server has sent: the best ones, or those that match the player's search. There is a list for each of them.
// Both lists always contain the player's own club, even if the server hasn't sent it.
void TopClubsTab::RebuildRankedView(Answer ranking, bool isSearchResult) {
    auto& clubs = ranking.items;
    ShowNotice(isSearchResult && clubs.empty() ? noItemsFoundGO : nullptr);
    searchButton->SetInteractable(true);
    if (clubs.empty()) return;   // leaves the lists as they are; the one for search results is already empty

    ShowSearchOrRanking(isSearchResult);
    const SharedClub ownClub = GetPlayer().GetSettings().GetClubSettings().GetClubProfile();   // null without a club
    const bool isOwnClubMissing = ownClub && std::ranges::none_of(clubs, &BasicClubProfile::IsMine);
    if (isOwnClubMissing) clubs.push_back(*ownClub);
    std::ranges::sort(clubs, {}, [](const BasicClubProfile& each) {
        return std::tuple(-each.clubScore, each.clubData.clubName, each.clubId);   // the best clubs first
    });
    const auto fillRow = [&](ClubItem& row, const BasicClubProfile& club, int index) {
        const int rank = ranking.GetRank(club, index);
        if (ownClub && club.IsMine()) {
            row.SetClubProfile(ownClub, rank);   // may be newer than what the server has sent
        } else {
            row.SetClubProfile(club, rank);
        }
    };
    const auto& list = isSearchResult ? searchScrollView : globalRankingScrollView;
    auto& rows = isSearchResult ? currentSearchRankedClubItems : currentRankedClubItems;
    list->GenerateItems(clubs, rows, clubItemTemplate, fillRow, /*pinMyRow=*/true);
}

}  // namespace Corvex::Zuzivaz
