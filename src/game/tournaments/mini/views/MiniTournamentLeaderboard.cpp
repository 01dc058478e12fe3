#include "game/tournaments/mini/views/MiniTournamentLeaderboard.h"

#include <algorithm>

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
    UpdatePlayers();           // tells the boats how long the race is, which PlaceRacersAsLastSeen() needs
    PlaceRacersAsLastSeen();   // also forgets which boat has won
    UpdatePlayers();           // finds out again which boat has won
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

// Updates how many levels the owner of each boat has won, and finds the winner of the race. If the player has just won, they stay
// the winner, even if another boat has reached the finish since. Otherwise, the first boat at the finish wins.
void MiniTournamentLeaderboard::UpdatePlayers() {
    const MiniTournament* event = GetRace().GetCurrentConfig();   // may have changed since the popup was opened
    if (!event || stageIndex >= std::ssize(event->stageConfigs)) return;
    const int winsToFinish = event->stageConfigs[stageIndex].numberOfWins;
    player->wins = GetRace().GetPlayerCurrentStreak();
    player->maxWins = winsToFinish;
    if (hasPlayerJustWon) player->wonRace = true;
    bool hasWinner = player->wonRace || std::ranges::any_of(cpuPlayers, [](const auto& boat) { return boat->wonRace; });

    const auto bots = GetBots();
    for (std::size_t i = 0; i < std::min(bots.size(), cpuPlayers.size()); ++i) {
        MiniTournamentRacer& boat = *cpuPlayers[i];
        boat.wins = bots[i].GetCurrentBotWinStreak();
        boat.maxWins = winsToFinish;
        if (!hasWinner && boat.wins >= winsToFinish) {
            boat.wonRace = true;
            hasWinner = true;
        }
    }
}

void MiniTournamentLeaderboard::OnUpdate() {
    if (!GetRace().GetOptOut() && !GetRace().GetWon() && GetRace().IsActive()) UpdatePlayers();
    AnimatePositions();
}

// Moves the boats, and saves their displayed wins, so that each change is only animated once.
void MiniTournamentLeaderboard::AnimatePositions() {
    player->AnimatePosition(GetRace().GetPlayerLastSeenPosition());
    GetRace().SetPlayerLastSeenPosition(player->GetShownWins());
    for (int i = 0; i < std::ssize(cpuPlayers); ++i) {
        if (!cpuPlayers[i]->GetObject().IsActive()) continue;
        Setting<int>& seen = GetRace().GetBotLastSeenPositions()[i];
        cpuPlayers[i]->AnimatePosition(seen.GetValue());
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
