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
    AUTHORED(fields, tournamentType, rankBadge, rankText, scoreText, rankingContainerGo);
}

// Shows the player's score, and their rank if they have one. Both are hidden unless the tournament is running or has just ended.
void TournamentStatusInnerBox::SetRankInformation(const TournamentHandler& handler, const TournamentResult& result, bool isEnd) {
    const bool isForThisBox = handler.GetTournamentType() == tournamentType;   // there is one box for each type
    GetObject().SetActive(isForThisBox);
    if (!isForThisBox) return;
    const bool hasRunningScore = handler.GetState() == RunningCachedScore || handler.GetState() == RunningWithScore;
    const bool isShown = (hasRunningScore || isEnd) && result.league >= 0 && result.score > 0;
    const bool hasRank = result.rank >= 1;
    rankingContainerGo->SetActive(isShown);
    // When the tournament has ended, TournamentBadges shows the player's new league instead.
    const bool showsBadge = hasRank && !isEnd;
    rankBadge->GetObject().SetActive(showsBadge);   // a part of rankingContainerGo, so it is hidden together with that
    if (!isShown) return;
    if (showsBadge) rankBadge->Init(tournamentType, result.league, result.rank);
    scoreText->SetText(std::to_string(result.score));
    rankText->SetText(hasRank ? fmt::format("<size=70%>#</size>{}", result.rank) : "");
}

// --- Panel

void TournamentStatusBox::Describe(Engine::Fields& fields) {
    AUTHORED(fields, badges, headerText, description, helpButton, refreshButton, helpGo, refreshGo, emptyRenderers, innerBoxes,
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

// Shows the player's league, rank and score in a tournament. `status` tells which popup the box belongs to: the ranking, or one
// that announces the start or the end of a tournament.
void TournamentStatusBox::SetRankInformation(StatusBoxType status, TournamentHandler& tournamentHandler,
                                             const TournamentResult& result, bool showRays, int baseSortingLayer) {
    tournament = tournamentHandler;
    for (const auto& box : innerBoxes) box->SetRankInformation(tournamentHandler, result, status == StatusBoxType::End);
    const bool isAnnouncement = status != StatusBoxType::Page;
    SetShowEmptyState(isAnnouncement && result.score <= 0);   // shows the tournament's icon if the player has no score
    for (const auto& image : emptyRenderers) {
        image->SetSprite(TournamentIcons::GetIconSet(tournamentHandler.GetTournamentType()).icon);
    }
    // Announcements always show the leagues. On the page with the ranking, only the tournament for blue stars does. All others have
    // a picture there.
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
