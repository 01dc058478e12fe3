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

// Shows the race as the player has last seen it. After that, OnUpdate() lets the boats move.
void MiniTournamentLeaderboard::OnEnable() {
    const MiniTournament* event = GetRace().GetCurrentConfig();
    if (!event || stageIndex >= std::ssize(event->stageConfigs)) return;
    chestLane->Show(event->stageConfigs[stageIndex].rewardBundles);
    grandRewardLane->Show(event->stageConfigs.back().rewardBundles);
    NameRacers();
    UpdatePlayers();          // ResetRacersPositions() needs maxWins
    ResetRacersPositions();   // also resets wonRace
    UpdatePlayers();
}

// Shows the names and pictures of the player and of the computer-controlled boats, called bots.
void MiniTournamentLeaderboard::NameRacers() {
    ProfileSettings& profile = GetPlayer().GetSettings().GetProfile();
    player->ShowOwner(BaseProfile::ParseProfileName(profile.GetUserName()), profile.GetPictureSpriteId());
    const auto bots = GetBots();
    for (std::size_t i = 0; i < cpuPlayers.size(); ++i) {
        cpuPlayers[i]->GetObject().SetActive(i < bots.size());   // some stages have fewer boats
        if (i < bots.size()) cpuPlayers[i]->ShowOwner(bots[i].profileName, bots[i].profileId);
    }
}

// Places all boats where the player has last seen them, without an animation.
void MiniTournamentLeaderboard::ResetRacersPositions() {
    player->ResetPosition(GetRace().GetPlayerLastSeenPosition());
    for (int i = 0; i < std::ssize(cpuPlayers); ++i) {
        cpuPlayers[i]->ResetPosition(GetRace().GetBotLastSeenPositions()[i].GetValue());
    }
}

// Updates the wins of all boats. The first boat at the finish wins, unless the race is already won. The player can only win in a
// level. When the popup opens after that, `playerWon` is true, so no other boat can take the victory.
void MiniTournamentLeaderboard::UpdatePlayers() {
    const MiniTournament* event = GetRace().GetCurrentConfig();   // may have changed since the popup was opened
    if (!event || stageIndex >= std::ssize(event->stageConfigs)) return;
    const int winsToFinish = event->stageConfigs[stageIndex].numberOfWins;
    player->wins = GetRace().GetPlayerCurrentStreak();
    player->maxWins = winsToFinish;
    if (playerWon) player->wonRace = true;
    const auto bots = GetBots();
    bool isWon = player->wonRace || std::ranges::any_of(cpuPlayers, [](const auto& racer) { return racer->wonRace; });
    for (std::size_t i = 0; i < std::min(bots.size(), cpuPlayers.size()); ++i) {
        MiniTournamentRacer& racer = *cpuPlayers[i];
        racer.wins = bots[i].GetCurrentBotWinStreak();
        racer.maxWins = winsToFinish;
        if (!isWon && racer.wins >= winsToFinish) {
            racer.wonRace = true;
            isWon = true;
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
