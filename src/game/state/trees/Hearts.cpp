#include <algorithm>
#include <cmath>
#include <limits>

#include "game/analytics/records/AnalyticsItemReceivedData.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/foundation/logging/Assert.h"
#include "game/state/trees/UserConsumables.h"
#include "game/state/trees/UserProgress.h"

namespace Corvex {

using AnalyticsDataDispatching::ItemAction;
using AnalyticsDataDispatching::ItemReceivedReason;
using AnalyticsDataDispatching::ItemReceivedReasonGroup;
using Assertions::Assert;
using Engine::Clock;

int UserConsumables::GetMaxHearts() const {
    return DataFramework::Get<GameConfigBehaviour>()->GetConsumablesConfiguration().heart.maxCount +
           (HasFirstAdditionalHeart() ? 1 : 0);
}

void UserConsumables::SetHearts(int count) {
    Assert::IsTrue(count >= 0, "Hearts must be >=0");
    hearts.SetValue(std::clamp(count, 0, std::max(0, GetMaxHearts())));
}

double UserConsumables::GetHeartRespawnSeconds() const {
    const auto duration =
        DataFramework::Get<GameConfigBehaviour>()->GetConsumablesConfiguration().heart.respawnDuration.GetTimeSpan();
    return std::chrono::duration<double>(duration).count();
}

Engine::UtcTime UserConsumables::CalcMaxHeartDate() const {
    const double seconds = GetNextHeartInSeconds() + GetHeartRespawnSeconds() * (GetMaxHearts() - GetHearts() - 1);
    return Clock::GetUtc() + std::chrono::microseconds(std::llround(seconds * 1e6));
}

void UserConsumables::AddHearts(ItemReceivedReason reason, int count) {
    UpdateVirtualGoods({ItemAction::Bonus, reason, ItemReceivedReasonGroup::UpdateHearts},
                       Goods{{GoodType::Heart, count}});
}

void UserConsumables::RefillHearts() {
    AddHearts(ItemReceivedReason::HeartRefill, GetMaxHearts());
    SetLastHeartAt(Clock::GetUtc());
}

// Called in each frame. Lives are called hearts in the code.
void UserConsumables::UpdateHearts() {
    TakeHeartOfUnfinishedLevel();
    RestoreHearts();
}

// If the player closed the game during a level, they lose a life at the next start.
void UserConsumables::TakeHeartOfUnfinishedLevel() {
    if (!ShouldApplyHeartLoss()) return;
    UpdateVirtualGoods({ItemAction::Use, ItemReceivedReason::TempHeartLoss, ItemReceivedReasonGroup::TempHeartLoss},
                       /*bundle=*/nullptr, /*debits=*/{{GoodType::Heart, 1}});
    SettleHeartLoss();
}

// Called in each frame. Players who have lost lives (hearts) get them back one by one, after a certain time each. If the game was
// closed for a while, several lives can be due at once.
void UserConsumables::RestoreHearts() {
    const bool isClockSetBack = lastHeartAt.GetSecondsSince() < 0;
    if (isClockSetBack) SetLastHeartAt(Clock::GetUtc());   // starts the wait for the next life again

    // The cast to `float` rounds numbers such as 0.9999999999 up to 1.
    const double dueHearts = std::floor(static_cast<float>(lastHeartAt.GetSecondsSince() / GetHeartRespawnSeconds()));
    const bool isAnyDue = dueHearts >= 1;
    const bool isInfinite = dueHearts > std::numeric_limits<int>::max();   // the configured time for a life is 0
    if (!isAnyDue || isInfinite || HasMaxHearts()) return;

    // After a long time, more are due than the player can have. SetHearts() limits them, but analytics gets all that were due.
    AddHearts(ItemReceivedReason::UpdateHearts, static_cast<int>(dueHearts));
    if (HasMaxHearts()) {
        SetLastHeartAt(Clock::GetUtc());   // the player isn't waiting for another life
    } else {
        // The wait for the next life has begun when the last one was due. That can be a while ago.
        const auto waitForDueHearts = std::chrono::milliseconds(std::llround(dueHearts * GetHeartRespawnSeconds() * 1000));
        SetLastHeartAt(GetLastHeartAt() + waitForDueHearts);
    }
}

// Called when a level starts. Players who lose the level lose one of their lives (hearts), unless they have unlimited lives. Saves
// that a life is at stake, so that they also lose it if they close the game during the level.
void UserConsumables::HandleLevelStart(bool hasUnlimitedHearts) {
    if (!hasUnlimitedHearts) {
        isHeartFromLastSession = false;   // otherwise, UpdateHearts() would take the life at once
        SetTempHeartToRemove(true);
    }
    // Lost lives come back after some time. If the player closes the game during the level, the game can't save when they have lost
    // the life. So this time begins now.
    if (HasMaxHearts()) SetLastHeartAt(Clock::GetUtc());
    boostersOfNextLevel.Reset();   // from now on, the player doesn't get them back
    goodsOnHold.clear();   // in a level, the player can use all goods, even if the map hasn't shown them yet
}

// Takes the life that was at stake if the player has lost the level.
void UserConsumables::HandleLevelQuit(LeaveLevelType leaveType) {
    const bool isHeartAtStake = GetTempHeartToRemove();
    if (!isHeartAtStake) return;
    if (leaveType == LeaveLevelType::Lose) {
        if (HasMaxHearts()) SetLastHeartAt(Clock::GetUtc());   // starts the wait for the next life
        SetHearts(GetHearts() - 1);
    }
    SetTempHeartToRemove(false);
}

void UserConsumables::SetTempHeartToRemove(bool remove) {
    Assert::IsTrue(GetTempHeartToRemove() != remove, "tempHeartToRemove.Value != value");
    tempHeartToRemove.SetValue(remove);
}

// Called when the player has lost the life that was at stake when they closed the game during a level.
void UserConsumables::SettleHeartLoss() {
    if (!ShouldApplyHeartLoss()) return;
    SetTempHeartToRemove(false);
    isHeartFromLastSession = false;
}

}  // namespace Corvex
