#include "game/menu/ranking/TopPlayersTab.h"

#include <algorithm>
#include <tuple>

#include "engine/core/Log.h"
#include "engine/scene/ComponentTypes.h"
#include "game/backend/GameConfigLoader.h"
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
    LIST_FIELDS(fields, loadingIndicator, noItemsFoundGO, noAnswerGO, rankingUserItemTemplate, toggles, localRankingText);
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
    // The configuration contains the country. Don't wait until the page opens, because players already see it while it slides in.
    DataFramework::Get<GameConfigLoader>()->getConfigurationEnded.Add(this, &TopPlayersTab::OnOpen);
}

void TopPlayersTab::OnOpen() { localRankingText->SetText(GetCountryName()); }

void TopPlayersTab::Show() {
    isShown = true;
    ChangeZone(RankingZones::Global);
}

// Called when the player leaves the tab. Already selects the worldwide ranking, with which the next visit begins.
void TopPlayersTab::Hide() {
    isShown = false;
    GetToggleOf(RankingZones::Global).toggle->SetOn(true);
}

const TopPlayersTab::RankingToggle& TopPlayersTab::GetToggleOf(RankingZones zone) const {
    const auto found = std::ranges::find(toggles, zone, &RankingToggle::zone);
    if (found == toggles.end()) throw std::out_of_range("there is no toggle for this zone");
    return *found;
}

// Shows the worldwide ranking, or the ranking of the player's country.
void TopPlayersTab::ChangeZone(RankingZones zone) {
    rankingZone = zone;
    ShowNotice(currentRankedPlayerItems[zone].empty() ? loadingIndicator : nullptr);
    if (isShown) GetAndRebuildRanking();
}

// There are two rankings: of all players, and of those in the player's country. `rankingZone` is the selected one. Requests it from
// the server, and shows it. If that fails, the list keeps the players that it had before.
void TopPlayersTab::GetAndRebuildRanking() {
    const RankingZones zone = rankingZone;
    const bool wasAlreadyRequested = awaitedZones.contains(zone);
    if (wasAlreadyRequested) return;
    awaitedZones.insert(zone);
    const auto self = Engine::Handle(this);
    const auto onResult = [this, self, zone](const Engine::Json& result) {
        if (!self) return;
        awaitedZones.erase(zone);
        if (!result.is_object()) Engine::Log::Warning("Wrong data type: {}", result.type_name());
        RebuildRankedView(result.is_object() ? Answer::Read(result) : Answer(), zone);
    };
    const auto onFailure = [this, self, zone](const ComposedErrorCode& failure) {
        if (!self) return;
        awaitedZones.erase(zone);
        if (zone == rankingZone) ShowOldRanking();
        // Tells the player the reason. If they are in a level by now, they don't need this ranking any more.
        if (IsActiveAndEnabled()) ClubPage::HandleClubsApiError(failure);
    };
    DataFramework::Get<AWSCognitoLambda>()->GetRankingAsync(zone, RankingTypes::Players,
                                                            {.onResult = onResult, .onFailure = onFailure});
}

// Called if the server hasn't sent a new ranking. The list still shows the last one. If there is none, a text says that the server
// can't be reached.
void TopPlayersTab::ShowOldRanking() { ShowNotice(currentRankedPlayerItems[rankingZone].empty() ? noAnswerGO : nullptr); }

// Shows the best players of the world, or of the player's country (`zone`). The player is always in the list, even with a low rank.
void TopPlayersTab::RebuildRankedView(Answer ranking, RankingZones zone) {
    if (zone != rankingZone) return;   // the player has selected the other ranking since it was requested
    auto& profiles = ranking.items;
    ShowNotice(profiles.empty() ? noItemsFoundGO : nullptr);
    if (profiles.empty()) return;

    const FacebookUserProfile me = GetMyFacebookUserProfile();
    const bool isPlayerMissing = std::ranges::none_of(profiles, &FacebookUserProfile::IsMine);
    if (isPlayerMissing) profiles.push_back(me);
    std::ranges::sort(profiles, {}, [](const FacebookUserProfile& each) {
        // The furthest players come first. After the last city, they go on in the levels of the Lantern Festival.
        const int festivalLevel = each.eocLevelIndex;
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
