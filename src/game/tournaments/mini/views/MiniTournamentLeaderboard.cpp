#include "game/tournaments/mini/views/MiniTournamentLeaderboard.h"

#include <algorithm>

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/backend/records/Profiles.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/config/GameConfigurationWrapper.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/tournaments/mini/MiniTournamentManager.h"

namespace Corvex {

REGISTER_COMPONENT(MiniTournamentLeaderboard)

namespace {

MiniTournamentSetting& GetRace() { return MiniTournamentManager::GetSetting(); }
std::vector<Bot> GetBots() { return DataFramework::Get<MiniTournamentManager>()->GetCurrentStageBots(); }

}  // namespace

void ShowGoodsInRow(const std::string& bundleId, const Engine::Handle<RewardItemCreator>& itemTemplate, Engine::Transform& row) {
    constexpr float distance = 112;
    for (const auto& old : row.GetComponentsInChildren<RewardItemCreator>(true)) old->GetObject().Destroy();
    const auto bundle = GetConfiguration().GetBundleById(bundleId);
    if (!bundle) return;
    std::vector<std::pair<GoodType, int>> goods(bundle->goods.begin(), bundle->goods.end());
    std::ranges::stable_sort(goods, {}, [](const auto& good) {
        return good.first == GoodType::Gold ? 0 : good.first == GoodType::UnlimitedHeart ? 1 : 2;
    });
    float x = -distance * static_cast<float>(goods.size() - 1) / 2;
    for (const auto& [type, amount] : goods) {
        RewardItemCreator& item = Engine::SceneObject::Instantiate(itemTemplate, &row);
        item.CreateReward(type, amount, {.showGlow = true, .alwaysShowAmount = true, .shadowColor = "#FFFFFFFF"});
        item.GetTransform().SetAnchoredPosition({x, 0});
        x += distance;
    }
}

void MiniTournamentLeaderboard::Describe(Engine::Fields& fields) {
    AUTHORED(fields, stageIndex, cpuPlayers, player, animator, itemCreatorTemplate, chestLane, grandRewardLane, grandRewardContainer,
             grandRewardButton);
}

void MiniTournamentLeaderboard::OnCreate() {
    grandRewardButton->clicked.Add(this, &MiniTournamentLeaderboard::OnGrandPrizeRewardClicked);
    const auto tell = [this](bool isPlayer) { AnimateWinStage(isPlayer); };
    player->onWin = tell;
    for (const auto& racer : cpuPlayers) racer->onWin = tell;
}

void MiniTournamentLeaderboard::OnEnable() {
    const MiniTournament* event = GetRace().GetCurrentConfig();
    if (!event || stageIndex >= std::ssize(event->stageConfigs)) return;
    ShowGoodsInRow(event->stageConfigs[stageIndex].rewardBundles, itemCreatorTemplate, *chestLane);
    ShowGoodsInRow(event->stageConfigs.back().rewardBundles, itemCreatorTemplate, *grandRewardLane);
    NameRacers();
    UpdatePlayers();
    ResetRacersPositions();
    UpdatePlayers();
}

void MiniTournamentLeaderboard::NameRacers() {
    ProfileSettings& profile = GetPlayer().GetSettings().GetProfile();
    player->UpdateAndTruncateName(BaseProfile::ParseProfileName(profile.GetUserName()), profile.GetPictureSpriteId());
    const auto bots = GetBots();
    for (std::size_t i = 0; i < cpuPlayers.size(); ++i) {
        cpuPlayers[i]->GetObject().SetActive(i < bots.size());   // a stage may have fewer
        if (i < bots.size()) cpuPlayers[i]->UpdateAndTruncateName(bots[i].profileName, bots[i].profileId);
    }
}

void MiniTournamentLeaderboard::ResetRacersPositions() {
    player->ResetPosition(GetRace().GetPlayerLastSeenPosition());
    for (int i = 0; i < std::ssize(cpuPlayers); ++i) cpuPlayers[i]->ResetPosition(GetRace().GetBotLastSeenPositions()[i].GetValue());
}

// The first boat that is at the finish has won, unless the player has.
void MiniTournamentLeaderboard::UpdatePlayers() {
    const MiniTournament* event = GetRace().GetCurrentConfig();
    if (!event || stageIndex >= std::ssize(event->stageConfigs)) return;
    const int target = event->stageConfigs[stageIndex].numberOfWins;
    player->wins = GetRace().GetPlayerCurrentStreak();
    player->maxWins = target;
    player->wonRace |= playerWon;
    const auto bots = GetBots();
    bool isWon = player->wonRace || std::ranges::any_of(cpuPlayers, [](const auto& racer) { return racer->wonRace; });
    for (std::size_t i = 0; i < std::min(bots.size(), cpuPlayers.size()); ++i) {
        MiniTournamentRacer& racer = *cpuPlayers[i];
        racer.wins = bots[i].GetCurrentBotWinStreak();
        racer.maxWins = target;
        if (racer.wins >= target && !isWon) isWon = racer.wonRace = true;
    }
}

void MiniTournamentLeaderboard::OnUpdate() {
    if (!GetRace().GetOptOut() && !GetRace().GetWon() && GetRace().IsActive()) UpdatePlayers();
    AnimatePositions();
}

// What was shown is remembered, so that each change is seen once.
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

void MiniTournamentLeaderboard::AnimateWinStage(bool isPlayer) { animator->SetTrigger(isPlayer ? "winTournament" : "loseTournament"); }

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
