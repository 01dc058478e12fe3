#include "game/tournaments/views/TournamentStatusBox.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/content/TournamentAssets.h"
#include "game/foundation/logging/Assert.h"
#include "game/popups/framework/PopupManager.h"
#include "game/tournaments/popups/PopupLeaderboardHelp.h"

namespace Corvex::Zuzivaz {

using Assertions::Assert;
using enum LeaderboardState;

REGISTER_COMPONENT(TournamentStatusInnerBox)
REGISTER_COMPONENT(TournamentStatusBox)

// --- Rank and score

void TournamentStatusInnerBox::Describe(Engine::Fields& fields) {
    LIST_FIELDS(fields, tournamentType, rankBadge, rankText, scoreText, rankingContainerGo);
}

// Shows the player's score and rank in a tournament, while it is running or when it has just ended (`isEnd`). There is one object
// of this class for each type of tournament. The others are hidden.
void TournamentStatusInnerBox::SetRankInformation(const TournamentHandler& handler, const TournamentResult& result, bool isEnd) {
    const bool isForThisTournament = handler.GetTournamentType() == tournamentType;
    GetObject().SetActive(isForThisTournament);
    if (!isForThisTournament) return;
    // With `RunningCachedScore`, the player has a score, too, but the ranking doesn't contain it yet.
    const bool hasRunningScore = handler.GetState() == RunningCachedScore || handler.GetState() == RunningWithScore;
    const bool isVisible = (hasRunningScore || isEnd) && result.league >= 0 && result.score > 0;
    const bool hasRank = result.rank >= 1;
    const bool showsBadge = hasRank && !isEnd;   // at the end, the popup already shows the player's new league
    rankingContainerGo->SetActive(isVisible);    // contains the badge and the texts
    rankBadge->GetObject().SetActive(showsBadge);
    if (!isVisible) return;
    if (showsBadge) rankBadge->Init(tournamentType, result.league, result.rank);
    scoreText->SetText(std::to_string(result.score));
    rankText->SetText(hasRank ? fmt::format("<size=70%>#</size>{}", result.rank) : "");
}

// --- Panel

void TournamentStatusBox::Describe(Engine::Fields& fields) {
    LIST_FIELDS(fields, badges, headerText, description, helpButton, refreshButton, helpGo, refreshGo, emptyRenderers, innerBoxes,
                pictureGo);
}

void TournamentStatusBox::OnCreate() {
    helpButton->clicked.Add(this, &TournamentStatusBox::OnHelpPressed);
    refreshButton->clicked.Add(this, &TournamentStatusBox::OnRefreshPressed);
    SetDescription("");
}

void TournamentStatusBox::SetDescription(const std::string& text) {
    GetTransform().SetHeight(text.empty() ? SizeYNormal : SizeYDescriptionMode);
    description->SetEnabled(!text.empty());
    description->SetText(text);
}

void TournamentStatusBox::SetShowEmptyState(bool show) {
    for (const auto& image : emptyRenderers) image->SetEnabled(show);
}

void TournamentStatusBox::SetRefreshAction(std::function<void()> action) {
    refreshAction = std::move(action);
    refreshGo->SetActive(true);
}

// Shows the player's league, rank and score in a tournament. Several popups contain this box. `status` tells whether this popup is
// the ranking (`Page`), or announces that a tournament has started (`Start`) or ended (`End`).
void TournamentStatusBox::SetRankInformation(StatusBoxType status, TournamentHandler& tournamentHandler,
                                             const TournamentResult& result, bool showRays, int baseSortingLayer) {
    tournament = tournamentHandler;
    for (const auto& box : innerBoxes) box->SetRankInformation(tournamentHandler, result, status == StatusBoxType::End);
    const bool isAnnouncement = status != StatusBoxType::Page;
    SetShowEmptyState(isAnnouncement && result.score <= 0);   // shows small icons in the place of the score
    for (const auto& image : emptyRenderers) {
        image->SetSprite(TournamentIcons::GetIconSet(tournamentHandler.GetTournamentType()).icon);
    }
    // The upper part of the box shows the badges of all leagues. Only the ranking for first wins has a picture there instead.
    const bool isForBlueStars = tournamentHandler.GetTournamentType() == TournamentTypes::UserBlueStar;
    const bool showsLeagues = isAnnouncement || isForBlueStars;
    badges->GetObject().SetActive(showsLeagues);
    pictureGo->SetActive(!showsLeagues);
    if (showsLeagues) badges->Init(result.league, showRays, result.previousLeague, baseSortingLayer);
}

void TournamentStatusBox::OnHelpPressed() {
    Assert::IsTrue(static_cast<bool>(tournament), "tournament != null");
    if (!tournament) return;
    LeaderboardHelpPopupData data;
    data.type = tournament->GetTournamentType();
    Popup::PopupManager::GetInstance().ShowPopup<PopupLeaderboardHelp>(Popup::OpenFlags::None, data);
}

void TournamentStatusBox::OnRefreshPressed() {
    Assert::IsTrue(refreshAction != nullptr, "RefreshAction != null");
    if (refreshAction) refreshAction();
}

}  // namespace Corvex::Zuzivaz
