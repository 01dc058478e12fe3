#include "game/tournaments/popups/PopupEOCEnd.h"

#include <algorithm>

#include "engine/scene/Fields.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/foundation/commands/Commands.h"
#include "game/foundation/extensions/Translation.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/popups/framework/PopupManager.h"
#include "game/popups/rewards/GiftEffect.h"
#include "game/state/events/ClubSettings.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserSettings.h"
#include "game/tournaments/eoc/EOCTournament.h"
#include "game/tournaments/eoc/PopupHallOfFame.h"

namespace Corvex::Zuzivaz {

using CommandLibrary::CommandEnumerator;
using CommandLibrary::Commands;
using Popup::PopupManager;

REGISTER_COMPONENT(PopupEOCEnd)

// Lists the parts of the popup that its template sets. The popup shows the results of the Lantern Festival's tournament ("EOC").
void PopupEOCEnd::Describe(Engine::Fields& fields) {
    PopupBase::Describe(fields);
    LIST_FIELDS(fields, championScreen, resultsScreen, winnerImage, ownImage, winnerClubBadge, popupTitleText, otherText,
                winnerNameText, winnerScoreText, ownEntryRank, ownScoreText, congratulationsBanner, showResultsButton,
                claimRewardsButton);
}

void PopupEOCEnd::OnCreate() {
    PopupBase::OnCreate();
    showResultsButton->clicked.Add(*this, [this] { Commands::RunOn(ShowScreen(/*showResults=*/true, 0.5), *this); });
    claimRewardsButton->clicked.Add(this, &PopupEOCEnd::ClaimReward);
}

void PopupEOCEnd::OnEnable() {
    PopupBase::OnEnable();
    constexpr double oneFrame = 1.0 / 60;
    Commands::RunOn(ShowScreen(/*showResults=*/false, oneFrame), *this);
}

// Shows the winner of the Lantern Festival's tournament, and the player's own rank and score.
void PopupEOCEnd::UpdatePopup(const PopupData& newData) {
    data = Expect<PopupEOCEndData>(newData);
    if (!data) return;
    const bool isWinner = data->rank == 0;
    popupTitleText->SetText(Translate(isWinner ? "pu_eocEnd_champion_self" : "pu_eocEnd_champion_other"));
    otherText->SetActive(!isWinner);
    winnerImage->SetProfile(data->winner, /*club=*/nullptr, /*canShowLaurelWreath=*/true);
    winnerClubBadge->GetObject().SetActive(true);
    winnerClubBadge->SetClubProfile(data->winner.clubProfile ? &*data->winner.clubProfile : nullptr,
                                    /*canShowLaurelWreath=*/true);
    winnerNameText->SetPlainText(GetPlayer().GetSettings().GetClubSettings().GetUserName(data->winner));
    winnerScoreText->SetText(EOCTournament::DescribeScore(data->winner.score));
    ownImage->SetMyProfile();
    ownEntryRank->SetText(Translate("pu_eocEnd_rank", data->rank + 1));
    ownEntryRank->GetObject().SetActive(data->rank >= 0);
    ownScoreText->SetText(EOCTournament::DescribeScore(data->score));
    congratulationsBanner->SetActive(isWinner);
    claimRewardsButton->SetInteractable(true);
}

// Shows the results of the player if showResults is true, or else the champion. The champion fades first, and then the results.
CommandEnumerator PopupEOCEnd::ShowScreen(bool showResults, double seconds) {
    const auto setInteractable = [](Engine::CanvasGroup& screen, bool isInteractable) {
        screen.isInteractable = isInteractable;
        screen.blocksRaycasts = isInteractable;
    };
    setInteractable(*championScreen, !showResults);
    setInteractable(*resultsScreen, showResults);
    co_yield Commands::AlphaTo(championScreen, showResults ? 0.0f : 1.0f, seconds);
    co_yield Commands::AlphaTo(resultsScreen, showResults ? 1.0f : 0.0f, seconds);
}

// Opens the gift box. The player already owns its contents.
void PopupEOCEnd::ClaimReward() {
    claimRewardsButton->SetInteractable(false);
    if (!data || !data->bundle) return ClosePopup();
    GiftEffectData effect;
    effect.gift.goods = *data->bundle;
    effect.gift.giftType = GetGiftBoxType(data->rank);
    effect.onSeen = effect.onClose = [self = Engine::Handle(this)] {   // this popup disappears together with the gift
        if (self) self->Leave();
    };
    PopupManager::GetInstance().ShowPopup<GiftEffect>(Popup::OpenFlags::None, effect);
}

// Closes the popup. If the player is the winner, opens the hall of fame.
void PopupEOCEnd::Leave() {
    if (data->rank != 0) return ClosePopup();
    Close([] { PopupManager::GetInstance().ShowPopup<PopupHallOfFame>(); });
}

// Returns the box in which the player gets the reward for a rank. The configuration contains the number of a box for each range of
// ranks. If the number is missing or too high, uses the last box.
GiftType PopupEOCEnd::GetGiftBoxType(int rank) {
    const auto* tournament = GetConfiguration().GetTournament(TournamentTypes::UserEOC);
    const auto* rankRange = tournament ? tournament->leagueDefinition.GetRankData(rank) : nullptr;
    constexpr GiftType boxes[] = {GiftType::Endgame1, GiftType::Endgame2, GiftType::Endgame3, GiftType::Endgame4};
    const int last = std::ssize(boxes) - 1;
    const bool hasNumber = rankRange && rankRange->chestImageId >= 0;
    return boxes[hasNumber ? std::min(rankRange->chestImageId, last) : last];
}

}  // namespace Corvex::Zuzivaz
