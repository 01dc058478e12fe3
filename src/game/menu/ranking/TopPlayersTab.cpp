#include "game/menu/ranking/TopPlayersTab.h"

#include <algorithm>
#include <tuple>

#include "engine/core/Log.h"
#include "engine/scene/ComponentTypes.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/foundation/extensions/Translation.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/social/ClubPage.h"
#include "game/state/ports/ITournaments.h"

namespace Corvex::Zuzivaz {

REGISTER_COMPONENT(TopPlayersTab)

namespace {

FacebookUserProfile GetMyFacebookUserProfile() { return DataFramework::Get<ITournaments>()->GetMyRankingEntry(); }

// Returns the name of the player's country, or a text such as "local" if there is no translation of it.
std::string GetCountryName() {
    const std::string key = "Countries/" + GetConfiguration().country;
    const std::string name = Translate(key);
    const bool isTranslated = name != key;   // Translate() returns the key if there is no text
    const bool isBlank = name.find_first_not_of(' ') == name.npos;
    return isTranslated && !isBlank ? name : Translate("ranking_local");
}

}  // namespace

void TopPlayersTab::Describe(Engine::Fields& fields) {
    RankingTab::Describe(fields);
    AUTHORED(fields, loadingIndicator, noItemsFoundGO, noAnswerGO, rankingUserItemTemplate, toggles, localRankingText);
}

// There is a toggle for the worldwide ranking, and one for the player's country. Each of them has its own list.
void TopPlayersTab::OnCreate() {
    RankingTab::OnCreate();
    for (const RankingToggle& each : toggles) {
        each.toggle->changed.Add(*this, [this, each](bool isOn) {
            each.scrollView->SetActive(isOn);
            if (isOn) ChangeZone(each.zone);
        });
    }
}

void TopPlayersTab::OnOpen() { localRankingText->SetText(GetCountryName()); }

void TopPlayersTab::Show() {
    GetToggleOf(RankingZones::Global).toggle->SetOn(true);
    ChangeZone(RankingZones::Global);
}

const TopPlayersTab::RankingToggle& TopPlayersTab::GetToggleOf(RankingZones zone) const {
    const auto found = std::ranges::find(toggles, zone, &RankingToggle::zone);
    if (found == toggles.end()) throw std::out_of_range("there is no toggle for this zone");
    return *found;
}

// Shows the worldwide ranking, or the ranking of the player's country.
void TopPlayersTab::ChangeZone(RankingZones zone) {
    rankingZone = zone;
    noItemsFoundGO->SetActive(false);
    noAnswerGO->SetActive(false);
    loadingIndicator->SetActive(currentRankedPlayerItems[zone].empty());
    GetAndRebuildRanking();
}

// Requests the ranking of the selected zone and shows it, unless the player has selected the other zone meanwhile. After an error,
// the list keeps the players that it had before.
void TopPlayersTab::GetAndRebuildRanking() {
    const RankingZones zone = rankingZone;
    if (awaitedZones.contains(zone)) return;
    awaitedZones.insert(zone);
    const auto self = Engine::Handle(this);
    const auto onResult = [this, self, zone](const Engine::Json& result) {
        if (!self) return;
        awaitedZones.erase(zone);
        if (!result.is_object()) Engine::Log::Warning("Wrong data type: {}", result.type_name());
        RebuildRankedView(result.is_object() ? Answer::Read(result) : Answer(), zone);
    };
    const auto onFailure = [this, self, zone](const ComposedErrorCode& failure) {
        if (self) {
            awaitedZones.erase(zone);
            if (zone == rankingZone) {
                loadingIndicator->SetActive(false);
                noItemsFoundGO->SetActive(false);
                noAnswerGO->SetActive(currentRankedPlayerItems[zone].empty());
            }
        }
        ClubPage::HandleClubsApiError(failure);
    };
    DataFramework::Get<AWSCognitoLambda>()->GetRankingAsync(zone, RankingTypes::Players,
                                                            {.onResult = onResult, .onFailure = onFailure});
}

// Shows the best players of a zone. The player is always in the list, even with a low rank.
void TopPlayersTab::RebuildRankedView(Answer ranking, RankingZones zone) {
    if (zone != rankingZone) return;   // the player has selected the other zone
    auto& profiles = ranking.items;
    noItemsFoundGO->SetActive(profiles.empty());
    noAnswerGO->SetActive(false);
    loadingIndicator->SetActive(false);
    if (profiles.empty()) return;

    const FacebookUserProfile me = GetMyFacebookUserProfile();
    if (std::ranges::none_of(profiles, &FacebookUserProfile::IsMine)) profiles.push_back(me);
    std::ranges::sort(profiles, {}, [](const FacebookUserProfile& each) {
        const int festivalLevel = each.eocLevelIndex;   // at the Lantern Festival, where players go on after the last city
        return std::tuple(-each.maxEngagedLevel, -festivalLevel, each.GetProfileNameOrDefault(), each.userId);
    });
    const auto fillRow = [&](RankingUserItem& row, const FacebookUserProfile& profile, int index) {
        // The player's own row shows their latest name and picture, but keeps the rank that the server has calculated.
        row.SetFacebookUserProfile(profile.IsMine() ? me : profile, ranking.GetRank(profile, index));
    };
    GetToggleOf(zone).scrollView->GenerateItems(profiles, currentRankedPlayerItems[zone], rankingUserItemTemplate, fillRow,
                                                /*pinMyRow=*/true);
}

}  // namespace Corvex::Zuzivaz
