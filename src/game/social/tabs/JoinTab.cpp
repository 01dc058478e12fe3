#include "game/social/tabs/JoinTab.h"

#include <algorithm>

#include "engine/scene/ComponentTypes.h"
#include "game/backend/AWSCognitoLambda.h"
#include "game/backend/ComposedErrorCode.h"
#include "game/device/NetworkReachabilityChecker.h"
#include "game/foundation/extensions/GenericEnumerableExtensions.h"
#include "game/foundation/extensions/Translation.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/social/ClubPage.h"
#include "game/social/ClubPopups.h"
#include "game/state/events/ClubSettings.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserSettings.h"

namespace Corvex::Zuzivaz {

using Clubs::BasicClubProfile;
using Clubs::SearchFilter;

REGISTER_COMPONENT(JoinTab)

void JoinTab::Describe(Engine::Fields& fields) {
    ClubTab::Describe(fields);
    AUTHORED(fields, joinClubItemTemplate, searchButton, noClubsFoundGO, loadingIndicator, scrollView);
}

void JoinTab::OnCreate() {
    ClubTab::OnCreate();
    searchButton->clicked.Add(*this, [this] {
        ClubSearchFilterPopupData data;
        data.searchButtonClicked = [self = Engine::Handle(this)](const SearchFilter& filter) {
            if (self) self->OnSearchButtonPressed(filter);
        };
        ShowClubPopup("PopupClubSearchFilter", data);
    });
    DataFramework::Get<NetworkReachabilityChecker>()->networkReachabilityChanged.Add(*this, [this](const auto&) {
        if (GetObject().IsActive() && currentJoinClubItems.empty() && !isSearching) Show();
    });
}

void JoinTab::Show() {
    if (isSearching) ClearItems();
    isSearching = false;
    ShowLoading();
    FetchSuggestions();
}

void JoinTab::ShowLoading() {
    loadingIndicator->SetActive(currentJoinClubItems.empty());
    noClubsFoundGO->SetActive(false);
    searchButton->SetInteractable(false);
}

// Requests clubs that suit the player. If the request fails, the player can still search for clubs.
void JoinTab::FetchSuggestions() {
    const auto giveUp = [this, self = Engine::Handle(this), request = ++requestCount](const ComposedErrorCode& why) {
        if (!self || request != requestCount) return;
        loadingIndicator->SetActive(false);
        searchButton->SetInteractable(true);
        if (currentJoinClubItems.empty()) ShowNotice(why.Localize(true));
    };
    DataFramework::Get<AWSCognitoLambda>()->FetchSuitableClubs(
        {.onResult =
             [this, self = Engine::Handle(this), request = requestCount](const ClubList& clubs) {
                 if (self && request == requestCount) RebuildView(clubs);
             },
         .onFailure = giveUp});
}

void JoinTab::OnSearchButtonPressed(const SearchFilter& filter) {
    const bool wasSearching = std::exchange(isSearching, !filter.IsEmpty());
    if (isSearching || wasSearching) ClearItems();
    ShowLoading();
    if (!isSearching) return FetchSuggestions();

    const auto self = Engine::Handle(this);
    const auto suggest = [this, self, request = ++requestCount](const ComposedErrorCode& failure) {
        ClubPage::HandleClubsApiError(failure);
        if (self && request == requestCount) FetchSuggestions();
    };
    DataFramework::Get<AWSCognitoLambda>()->SearchClubs(
        filter, {.onResult =
                     [this, self, request = requestCount](const ClubList& clubs) {
                         if (self && request == requestCount) RebuildView(clubs);
                     },
                 .onFailure = suggest});
}

void JoinTab::RebuildView(ClubList clubs) {
    if (clubs.empty()) ShowNotice(Translate("club_search_none"));
    if (!isSearching) {
        Extension::GenericEnumerableExtensions::Shuffle(clubs);
        KeepOrder(clubs);
    }
    const bool canJoin = !GetPlayer().GetSettings().GetClubSettings().IsInClub();
    const auto show = [this, canJoin](JoinClubItem& item, const BasicClubProfile& club, int) {
        item.joinPressed.Clear();
        item.joinPressed.Add(*this, [this] { SetCanJoin(false); });
        item.joinProcessEnded.Clear();
        item.joinProcessEnded.Add(*this, [this](bool succeeded) { SetCanJoin(!succeeded); });
        item.SetCanJoinClub(canJoin);
        item.SetClubProfile(club);
    };
    scrollView->GenerateItems(clubs, currentJoinClubItems, joinClubItemTemplate, show, false);
    loadingIndicator->SetActive(false);
    searchButton->SetInteractable(true);
}

// Clubs that the player has already seen keep their positions. New clubs follow, and full clubs come last.
void JoinTab::KeepOrder(ClubList& clubs) {
    std::erase_if(clubsCachedIndices, [&](const auto& place) {
        return std::ranges::find(clubs, place.first, &BasicClubProfile::clubId) == clubs.end();
    });
    int next = 0;
    for (const auto& [id, place] : clubsCachedIndices) next = std::max(next, place + 1);
    for (const BasicClubProfile& club : clubs) {
        if (clubsCachedIndices.emplace(club.clubId, next).second) ++next;
    }
    std::ranges::stable_sort(clubs, {}, [this](const BasicClubProfile& club) {
        return std::pair(club.clubMembersCount >= club.clubMaxMembers, clubsCachedIndices[club.clubId]);
    });
}

void JoinTab::ShowNotice(const std::string& text) {
    noClubsFoundGO->GetComponent<Engine::Text>()->SetText(text);
    noClubsFoundGO->SetActive(true);
}

void JoinTab::ClearItems() {
    for (const auto& [id, item] : std::exchange(currentJoinClubItems, {})) item->GetObject().Destroy();
}

void JoinTab::SetCanJoin(bool canJoin) {
    for (const auto& [id, item] : currentJoinClubItems) item->SetCanJoinClub(canJoin);
}

}  // namespace Corvex::Zuzivaz
