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
    AUTHORED(fields, loadingIndicator, noItemsFoundGO, clubItemTemplate, searchButton, globalRankingScrollView, searchScrollView);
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
    if (globalRankingScrollView->GetObject().IsActive()) GetAndRebuildRanking();   // else he looks at what he has searched for
}

void TopClubsTab::ShowList(bool ofSearch) {
    searchScrollView->SetActive(ofSearch);
    globalRankingScrollView->SetActive(!ofSearch);
}

std::function<bool()> TopClubsTab::Ask() {
    return [this, self = Engine::Handle(this), question = ++asked] { return self && question == asked; };
}

void TopClubsTab::GetAndRebuildRanking() {
    const auto isAwaited = Ask();
    DataFramework::Get<AWSCognitoLambda>()->GetRankingAsync(
        RankingZones::Global, RankingTypes::Clubs,
        {.onResult =
             [this, isAwaited](const Engine::Json& result) {
                 if (isAwaited()) RebuildRankedView(Answer::Read(result), false);
             },
         .onFailure =
             [this, isAwaited](const ComposedErrorCode& failure) {
                 if (isAwaited()) {
                     loadingIndicator->SetActive(false);
                     searchButton->SetInteractable(true);   // he may search all the same
                 }
                 ClubPage::HandleClubsApiError(failure);
             }});
}

void TopClubsTab::OnSearchButtonPressed(const SearchFilter& filter) {
    loadingIndicator->SetActive(true);
    searchButton->SetInteractable(false);
    noItemsFoundGO->SetActive(false);
    ShowList(!filter.IsEmpty());
    if (filter.IsEmpty()) return GetAndRebuildRanking();

    searchScrollView->Clear();
    for (const auto& [id, item] : std::exchange(currentSearchRankedClubItems, {})) item->GetObject().Destroy();
    const auto isAwaited = Ask();
    const auto showBest = [this, isAwaited](const ComposedErrorCode& failure) {
        ClubPage::HandleClubsApiError(failure);
        if (isAwaited()) GetAndRebuildRanking();
    };
    DataFramework::Get<AWSCognitoLambda>()->SearchClubs(
        filter, {.onResult =
                     [this, isAwaited](const std::vector<BasicClubProfile>& clubs) {
                         if (isAwaited()) RebuildRankedView({.items = clubs}, true);
                     },
                 .onFailure = showBest});
}

void TopClubsTab::RebuildRankedView(Answer ranking, bool isSearchResult) {
    auto& clubs = ranking.items;
    noItemsFoundGO->SetActive(isSearchResult && clubs.empty());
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
