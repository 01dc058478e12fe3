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
    LIST_FIELDS(fields, stageIndex, cpuPlayers, player, animator, chestLane, grandRewardLane, grandRewardContainer,
                grandRewardButton);
}

// This object shows a boat race between the player and opponents that the computer controls (`cpuPlayers`). One animation
// celebrates the player's win, and another one shows that an opponent has won.
void MiniTournamentLeaderboard::OnCreate() {
    grandRewardButton->clicked.Add(this, &MiniTournamentLeaderboard::OnGrandPrizeRewardClicked);
    const auto showWinner = [this](bool isPlayer) { AnimateWinStage(isPlayer); };
    player->onWin = showWinner;   // called when the boat has won the race
    for (const auto& opponent : cpuPlayers) opponent->onWin = showWinner;
}

// Called when the player opens the race. First shows the boats where the player has last seen them. After that, OnUpdate() moves
// them to their present positions, so that the player sees what has happened in the meantime.
void MiniTournamentLeaderboard::OnEnable() {
    const MiniTournament* event = GetRace().GetCurrentConfig();
    if (!event || stageIndex >= std::ssize(event->stageConfigs)) return;
    const auto& stage = event->stageConfigs[stageIndex];
    chestLane->Show(stage.rewardBundles);   // the prize for this race
    grandRewardLane->Show(event->stageConfigs.back().rewardBundles);
    NameRacers();
    SetRaceLength(stage.numberOfWins);
    PlaceRacersAsLastSeen();
    ReadWins();   // decides where OnUpdate() moves the boats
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

// Each level that the owner of a boat wins moves the boat forward. Finds out how many levels each owner has won by now, and whether
// a boat has won the race. AnimatePositions() shows that.
void MiniTournamentLeaderboard::ReadWins() {
    const MiniTournament* event = GetRace().GetCurrentConfig();
    if (!event || stageIndex >= std::ssize(event->stageConfigs)) return;
    SetRaceLength(event->stageConfigs[stageIndex].numberOfWins);   // may have changed since the race was opened
    player->wins = GetRace().GetPlayerCurrentStreak();
    player->wonRace = hasPlayerJustWon;   // already decided: true if the player was the first at the finish
    const auto bots = GetBots();   // the opponents; some stages have fewer than there are boats in `cpuPlayers`
    const auto botCount = std::min(bots.size(), cpuPlayers.size());
    for (std::size_t i = 0; i < botCount; ++i) cpuPlayers[i]->wins = bots[i].GetCurrentBotWinStreak();

    const bool hasWinner = player->wonRace || std::ranges::any_of(cpuPlayers, [](const auto& boat) { return boat->wonRace; });
    if (hasWinner) return;   // boats that reach the finish later can't win any more
    for (std::size_t i = 0; i < botCount; ++i) {
        const bool hasReachedFinish = cpuPlayers[i]->wins >= cpuPlayers[i]->maxWins;
        if (!hasReachedFinish) continue;
        cpuPlayers[i]->wonRace = true;
        return;   // only one boat can win
    }
}

void MiniTournamentLeaderboard::OnUpdate() {
    if (!GetRace().GetOptOut() && !GetRace().GetWon() && GetRace().IsActive()) ReadWins();
    AnimatePositions();
}

// Called in each frame. If the owner of a boat has won levels since the player last saw the race, moves the boat forward. Saves how
// many wins each boat shows, so that the player sees each movement only once.
void MiniTournamentLeaderboard::AnimatePositions() {
    player->AnimateFrom(GetRace().GetPlayerLastSeenPosition());
    GetRace().SetPlayerLastSeenPosition(player->GetShownWins());
    for (int i = 0; i < std::ssize(cpuPlayers); ++i) {
        const bool isInRace = cpuPlayers[i]->GetObject().IsActive();
        if (!isInRace) continue;
        Setting<int>& lastSeenWins = GetRace().GetBotLastSeenPositions()[i];
        cpuPlayers[i]->AnimateFrom(lastSeenWins.GetValue());
        lastSeenWins.SetValue(cpuPlayers[i]->GetShownWins());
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
