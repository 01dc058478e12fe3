#include "game/social/tabs/JoinTab.h"

#include <algorithm>

#include "engine/scene/ComponentTypes.h"
#include "game/backend/AWSCognitoLambda.h"
#include "game/backend/ComposedErrorCode.h"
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
    LIST_FIELDS(fields, joinClubItemTemplate, searchButton, noClubsFoundGO, loadingIndicator, scrollView);
}

// The button opens a popup in which the player can search for clubs.
void JoinTab::OnCreate() {
    ClubTab::OnCreate();
    searchButton->clicked.Add(*this, [this] {
        ClubSearchFilterPopupData data;
        data.searchButtonClicked = [self = Engine::Handle(this)](const SearchFilter& filter) {
            if (self) self->OnSearchButtonPressed(filter);
        };
        ShowClubPopup("PopupClubSearchFilter", data);
    });
}

// Called when the player opens the page. The suggested clubs get a new order each time. If the tab still shows those of the last
// visit, they get it now, and not only when the server has sent new suggestions. Otherwise, they would change places while the
// player is already choosing one.
void JoinTab::OnOpen() {
    clubsCachedIndices.clear();
    ClubList shownClubs;
    for (const auto& [id, item] : currentJoinClubItems) shownClubs.push_back(item->GetClubProfile());
    if (!shownClubs.empty() && !isSearching) RebuildView(std::move(shownClubs));
}

// Called when a player without a club looks at this tab. Suggests clubs that they can join. If the tab still shows earlier
// suggestions, they stay visible until the server has sent new ones.
void JoinTab::Show() {
    if (isSearching) ClearItems();   // the tab still shows the results of the player's last search, which aren't suggestions
    isSearching = false;
    if (!IsJoining()) SetCanJoin(true);   // the buttons are still locked if the player has been in a club since the last time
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
    const auto self = Engine::Handle(this);   // null if the player has started a level when the server answers
    const auto onResult = [self](const ClubList& clubs) {
        if (self) self->RebuildView(clubs);
    };
    const auto onFailure = [this, self](const ComposedErrorCode& failure) {
        if (!self) return;
        loadingIndicator->SetActive(false);
        searchButton->SetInteractable(true);
        // If there are earlier suggestions, they are still visible.
        if (currentJoinClubItems.empty()) ShowNotice(failure.Localize(/*useLongDescription=*/true));
    };
    DataFramework::Get<AWSCognitoLambda>()->FetchSuitableClubs({.onResult = onResult, .onFailure = onFailure});
}

// Searches for clubs. Without any criteria, or if the search fails, the tab suggests clubs instead.
void JoinTab::OnSearchButtonPressed(const SearchFilter& filter) {
    const bool wasSearching = isSearching;
    isSearching = !filter.IsEmpty();
    if (isSearching || wasSearching) ClearItems();
    ShowLoading();
    if (!isSearching) return FetchSuggestions();

    const auto self = Engine::Handle(this);   // null if the player has started a level when the server answers
    const auto onResult = [self](const ClubList& clubs) {
        if (self) self->RebuildView(clubs);
    };
    const auto onFailure = [self](const ComposedErrorCode& failure) {
        ClubPage::HandleClubsApiError(failure);
        if (!self) return;
        self->isSearching = false;
        self->FetchSuggestions();
    };
    DataFramework::Get<AWSCognitoLambda>()->SearchClubs(filter, {.onResult = onResult, .onFailure = onFailure});
}

// Shows the clubs that the server has sent. Suggested clubs are in random order, except those that the player has already seen.
// While the player joins one of the clubs, they can't join another.
void JoinTab::RebuildView(ClubList clubs) {
    loadingIndicator->SetActive(false);
    searchButton->SetInteractable(true);
    // The player may be joining a club from the previous list. Then keep that list, because its other buttons are locked.
    if (IsJoining()) return;

    noClubsFoundGO->SetActive(false);   // it may still say that the server can't be reached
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
    scrollView->GenerateItems(clubs, currentJoinClubItems, joinClubItemTemplate, show, /*lockMyItem=*/false);
}

// Sorts the suggested clubs. Those that the player has already seen keep their positions. New clubs follow, and full clubs come
// last.
void JoinTab::KeepOrder(ClubList& clubs) {
    // Forget the positions of clubs that aren't suggested any more.
    std::erase_if(clubsCachedIndices, [&](const auto& place) {
        return std::ranges::find(clubs, place.first, &BasicClubProfile::clubId) == clubs.end();
    });
    int nextPosition = 0;
    for (const auto& [id, position] : clubsCachedIndices) nextPosition = std::max(nextPosition, position + 1);
    for (const BasicClubProfile& club : clubs) {
        const bool isNew = clubsCachedIndices.emplace(club.clubId, nextPosition).second;
        if (isNew) ++nextPosition;
    }
    std::ranges::stable_sort(clubs, {}, [this](const BasicClubProfile& club) {
        const bool isFull = club.clubMembersCount >= club.clubMaxMembers;
        return std::pair(isFull, clubsCachedIndices[club.clubId]);
    });
}

void JoinTab::ShowNotice(const std::string& text) {
    noClubsFoundGO->GetComponent<Engine::Text>()->SetText(text);
    noClubsFoundGO->SetActive(true);
}

void JoinTab::ClearItems() {
    for (const auto& [id, item] : std::exchange(currentJoinClubItems, {})) item->GetObject().Destroy();
    scrollView->ScrollToTop();   // the player sees the next clubs from the first one on
}

bool JoinTab::IsJoining() const {
    return std::ranges::any_of(currentJoinClubItems, [](const auto& row) { return row.second->IsJoining(); });
}

void JoinTab::SetCanJoin(bool canJoin) {
    for (const auto& [id, item] : currentJoinClubItems) item->SetCanJoinClub(canJoin);
}

}  // namespace Corvex::Zuzivaz
