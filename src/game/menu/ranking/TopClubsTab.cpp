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
    AUTHORED(fields, loadingIndicator, noItemsFoundGO, noAnswerGO, clubItemTemplate, searchButton, globalRankingScrollView,
             searchScrollView);
}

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

void TopClubsTab::Show() { GetAndRebuildRanking(); }

void TopClubsTab::Refresh() {
    // Only update the ranking. If the tab shows search results, they stay as they are.
    if (globalRankingScrollView->GetObject().IsActive()) GetAndRebuildRanking();
}

void TopClubsTab::ShowList(bool ofSearch) {
    searchScrollView->SetActive(ofSearch);
    globalRankingScrollView->SetActive(!ofSearch);
}

std::function<bool()> TopClubsTab::BeginRequest() {
    return [this, self = Engine::Handle(this), request = ++requestCount] { return self && request == requestCount; };
}

void TopClubsTab::GetAndRebuildRanking() {
    const auto isCurrent = BeginRequest();
    DataFramework::Get<AWSCognitoLambda>()->GetRankingAsync(
        RankingZones::Global, RankingTypes::Clubs,
        {.onResult =
             [this, isCurrent](const Engine::Json& result) {
                 if (isCurrent()) RebuildRankedView(Answer::Read(result), false);
             },
         .onFailure =
             [this, isCurrent](const ComposedErrorCode& failure) {
                 if (isCurrent()) {
                     loadingIndicator->SetActive(false);
                     noItemsFoundGO->SetActive(false);
                     ShowList(false);   // after a failed search, its empty list is still visible
                     noAnswerGO->SetActive(currentRankedClubItems.empty());
                     searchButton->SetInteractable(true);   // the player can try a search
                 }
                 ClubPage::HandleClubsApiError(failure);
             }});
}

void TopClubsTab::OnSearchButtonPressed(const SearchFilter& filter) {
    loadingIndicator->SetActive(true);
    searchButton->SetInteractable(false);
    noItemsFoundGO->SetActive(false);
    noAnswerGO->SetActive(false);
    ShowList(!filter.IsEmpty());
    if (filter.IsEmpty()) return GetAndRebuildRanking();

    searchScrollView->Clear();
    for (const auto& [id, item] : std::exchange(currentSearchRankedClubItems, {})) item->GetObject().Destroy();
    const auto isCurrent = BeginRequest();
    const auto showBest = [this, isCurrent](const ComposedErrorCode& failure) {
        ClubPage::HandleClubsApiError(failure);
        if (isCurrent()) GetAndRebuildRanking();
    };
    DataFramework::Get<AWSCognitoLambda>()->SearchClubs(
        filter, {.onResult =
                     [this, isCurrent](const std::vector<BasicClubProfile>& clubs) {
                         if (isCurrent()) RebuildRankedView({.items = clubs}, true);
                     },
                 .onFailure = showBest});
}

void TopClubsTab::RebuildRankedView(Answer ranking, bool isSearchResult) {
    auto& clubs = ranking.items;
    noItemsFoundGO->SetActive(isSearchResult && clubs.empty());
    noAnswerGO->SetActive(false);
    loadingIndicator->SetActive(false);
    searchButton->SetInteractable(true);
    if (clubs.empty()) return;

    ShowList(isSearchResult);
    const SharedClub own = GetPlayer().GetSettings().GetClubSettings().GetClubProfile();
    if (own && std::ranges::none_of(clubs, &BasicClubProfile::IsMine)) clubs.push_back(*own);
    std::ranges::sort(clubs, {}, [](const BasicClubProfile& each) {
        return std::tuple(-each.clubScore, each.clubData.clubName, each.clubId);
    });
    const auto show = [&](ClubItem& row, const BasicClubProfile& club, int index) {
        const int rank = ranking.GetRank(club, index);
        if (own && club.IsMine()) return row.SetClubProfile(own, rank);
        row.SetClubProfile(club, rank);
    };
    const auto& list = isSearchResult ? searchScrollView : globalRankingScrollView;
    list->GenerateItems(clubs, isSearchResult ? currentSearchRankedClubItems : currentRankedClubItems, clubItemTemplate, show,
                        true);
}

}  // namespace Corvex::Zuzivaz
