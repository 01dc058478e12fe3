#include "game/events/LuckyStreakManager.h"

#include "engine/core/Clock.h"
#include "engine/scene/ComponentTypes.h"
#include "game/backend/GameConfigLoader.h"
#include "game/events/EventManager.h"
#include "game/foundation/commands/Commands.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/state/events/LuckyStreakSetting.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserProgress.h"

namespace Corvex {

using CommandLibrary::CommandEnumerator;
using CommandLibrary::Commands;

REGISTER_COMPONENT(LuckyStreakManager)

namespace {

LuckyStreakSetting& GetSetting() { return GetPlayer().GetProgress().GetEvent<LuckyStreakSetting>(); }

}  // namespace

bool LuckyStreakManager::IsLuckyStreakLevel(const Zuzivaz::LevelContext& context, int worldIndex, bool checkProgress) const {
    if (checkProgress && !GetSetting().IsOnLuckyStreak()) return false;
    return GetSetting().CountsForStreak(context, worldIndex);
}

void LuckyStreakManager::OnStart() {
    DataFramework::Get<GameConfigLoader>()->serverConfigurationsLoaded.Add(
        this, &LuckyStreakManager::OnServerConfigurationsLoaded);
}

CommandEnumerator LuckyStreakManager::CheckNewLuckyStreak() {
    co_yield DataFramework::Get<EventManager>()->TryActivateEvent(GetSetting());
    UpdateEndTime();
}

void LuckyStreakManager::UpdateEndTime() {
    const LuckyStreak* event = GetSetting().GetCurrentConfig();
    if (event) endTime = GetSetting().GetEndTimestamp(*event);
}

// The lucky streak is an event in which players get boosters for several wins in a row. Called for each new configuration, which
// can start the event, or change when it ends. The first one arrives while the game is loading, and never starts the event. The map
// does that later: it also calls CheckNewLuckyStreak().
void LuckyStreakManager::OnServerConfigurationsLoaded() {
    if (GetSetting().GetCurrentConfig()) {
        UpdateEndTime();
    } else if (DataFramework::Get<GameConfigLoader>()->GetServerConfigurationsReceived()) {   // false for the first one
        Commands::RunOn(CheckNewLuckyStreak(), *this);
    }
}

// Ends the lucky streak when its time is up. In this event, players get boosters for several wins in a row.
void LuckyStreakManager::OnUpdate() {
    if (!GetSetting().GetCurrentConfig()) return;
    if (!endTime) UpdateEndTime();   // the event was already running when the game started
    if (*endTime < Engine::Clock::GetUnixMilliseconds()) {
        DataFramework::Get<EventManager>()->EndIfOver(GetSetting(), Placements::None);
    }
}

}  // namespace Corvex
