#include "game/tournaments/mini/views/MiniTournamentLeaderboard.h"

#include <algorithm>
#include <ranges>

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/backend/records/Profiles.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/config/GameConfigurationWrapper.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserSettings.h"
#include "game/tournaments/mini/MiniTournamentManager.h"

namespace Corvex {

REGISTER_COMPONENT(MiniTournamentLeaderboard)

namespace {

MiniTournamentSetting& GetRace() { return MiniTournamentManager::GetSetting(); }
std::vector<Bot> GetBots() { return DataFramework::Get<MiniTournamentManager>()->GetCurrentStageBots(); }

}  // namespace

void MiniTournamentLeaderboard::Describe(Engine::Fields& fields) {
    AUTHORED(fields, stageIndex, cpuPlayers, player, animator, chestLane, grandRewardLane, grandRewardContainer, grandRewardButton);
}

void MiniTournamentLeaderboard::OnCreate() {
    grandRewardButton->clicked.Add(this, &MiniTournamentLeaderboard::OnGrandPrizeRewardClicked);
    const auto animateWin = [this](bool isPlayer) { AnimateWinStage(isPlayer); };
    player->onWin = animateWin;   // called when the boat has won the race
    for (const auto& racer : cpuPlayers) racer->onWin = animateWin;
}

// Shows the race as the player has last seen it. After that, OnUpdate() moves the boats to their present positions.
void MiniTournamentLeaderboard::OnEnable() {
    const MiniTournament* event = GetRace().GetCurrentConfig();
    if (!event || stageIndex >= std::ssize(event->stageConfigs)) return;
    chestLane->Show(event->stageConfigs[stageIndex].rewardBundles);
    grandRewardLane->Show(event->stageConfigs.back().rewardBundles);
    NameRacers();
    SetRaceLength(event->stageConfigs[stageIndex].numberOfWins);
    PlaceRacersAsLastSeen();
    UpdatePlayers();   // stores the present number of wins, but doesn't move the boats yet
}

void MiniTournamentLeaderboard::SetRaceLength(int winsToFinish) {
    player->maxWins = winsToFinish;
    for (const auto& boat : cpuPlayers) boat->maxWins = winsToFinish;
}

// Shows the names and pictures of the boats' owners. One boat belongs to the player, and the computer controls the others ("bots").
void MiniTournamentLeaderboard::NameRacers() {
    ProfileSettings& profile = GetPlayer().GetSettings().GetProfile();
    player->ShowOwner(BaseProfile::ParseProfileName(profile.GetUserName()), profile.GetPictureSpriteId());
    const auto bots = GetBots();
    for (std::size_t i = 0; i < cpuPlayers.size(); ++i) {
        const bool isInRace = i < bots.size();   // some stages have fewer boats
        cpuPlayers[i]->GetObject().SetActive(isInRace);
        if (isInRace) cpuPlayers[i]->ShowOwner(bots[i].profileName, /*pictureId=*/bots[i].profileId);
    }
}

// Places all boats where the player has last seen them, without an animation.
void MiniTournamentLeaderboard::PlaceRacersAsLastSeen() {
    player->ResetPosition(GetRace().GetPlayerLastSeenPosition());
    for (int i = 0; i < std::ssize(cpuPlayers); ++i) {
        cpuPlayers[i]->ResetPosition(GetRace().GetBotLastSeenPositions()[i].GetValue());
    }
}

// Updates how many levels the owner of each boat has won, and which boat has won the race.
void MiniTournamentLeaderboard::UpdatePlayers() {
    const MiniTournament* event = GetRace().GetCurrentConfig();   // may have changed since the popup was opened
    if (!event || stageIndex >= std::ssize(event->stageConfigs)) return;
    SetRaceLength(event->stageConfigs[stageIndex].numberOfWins);
    player->wins = GetRace().GetPlayerCurrentStreak();
    player->wonRace = hasPlayerJustWon;

    const auto bots = GetBots();
    const auto botCount = std::min(bots.size(), cpuPlayers.size());
    for (std::size_t i = 0; i < botCount; ++i) cpuPlayers[i]->wins = bots[i].GetCurrentBotWinStreak();
    const auto hasWon = [](const auto& boat) { return boat->wonRace; };
    if (player->wonRace || std::ranges::any_of(cpuPlayers, hasWon)) return;   // boats that arrive later can't win any more
    const auto racing = cpuPlayers | std::views::take(botCount);
    const auto winner = std::ranges::find_if(racing, [](const auto& boat) { return boat->wins >= boat->maxWins; });
    if (winner != racing.end()) (*winner)->wonRace = true;
}

void MiniTournamentLeaderboard::OnUpdate() {
    if (!GetRace().GetOptOut() && !GetRace().GetWon() && GetRace().IsActive()) UpdatePlayers();
    AnimatePositions();
}

// Moves the boats, and saves their displayed wins, so that each change is only animated once.
void MiniTournamentLeaderboard::AnimatePositions() {
    player->AnimateFrom(GetRace().GetPlayerLastSeenPosition());
    GetRace().SetPlayerLastSeenPosition(player->GetShownWins());
    for (int i = 0; i < std::ssize(cpuPlayers); ++i) {
        if (!cpuPlayers[i]->GetObject().IsActive()) continue;
        Setting<int>& seen = GetRace().GetBotLastSeenPositions()[i];
        cpuPlayers[i]->AnimateFrom(seen.GetValue());
        seen.SetValue(cpuPlayers[i]->GetShownWins());
    }
}

void MiniTournamentLeaderboard::AnimateWinStage(bool isPlayer) {
    animator->SetTrigger(isPlayer ? "winTournament" : "loseTournament");
}

void MiniTournamentLeaderboard::OnGrandPrizeRewardClicked() {
    if (!grandPrize.IsRunning()) grandPrize = StartRoutine(ShowGrandPrize());
}

Engine::Routine MiniTournamentLeaderboard::ShowGrandPrize() {
    grandRewardContainer->SetActive(true);
    co_await Engine::Seconds{5};
    grandRewardContainer->SetActive(false);
}

void MiniTournamentLeaderboard::OnClosePopup() {
    grandPrize.Stop();
    grandRewardContainer->SetActive(false);
}

}  // namespace Corvex
