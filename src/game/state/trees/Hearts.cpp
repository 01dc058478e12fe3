#include <algorithm>
#include <cmath>
#include <limits>

#include "game/analytics/records/AnalyticsItemReceivedData.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/foundation/extensions/LocalNow.h"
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

bool UserConsumables::HasRoomForUnlimitedHearts(int minutes) const {
    return GetUnlimitedHeartsSecondsLeft() + minutes * 60.0 <= Deadline::Seconds(longestUnlimited).count();
}

// What was granted, or used, while the clock went ahead lasts no longer for that: it goes back with the clock. What had run out by
// then is there again. But it may also be wrong now: when it jumps forth again, so do they, unless it jumps past their end.
void UserConsumables::UpdateUnlimitedTimes() {
    constexpr int usual = 600;   // seconds by which the clocks of two phones differ
    const double passed = unlimitedSeenAt.GetSecondsSince();
    const bool isPutBack = passed < 0;
    if (std::abs(passed) <= usual || Clock::GetUtc() < Extension::earliestNow) return;
    if (!isPutBack && !unlimitedSetBack.IsModified()) return;
    Goods setBack = unlimitedSetBack.GetParsedValue();
    for (auto& [type, until] : times) {
        const double left = -until.GetSecondsSince();
        const int ahead = setBack.contains(type) ? setBack[type] : 0;
        const int tolerance = std::min({usual, ahead / 10, (ahead - usual) / 2});   // less than he plays until the next look
        const bool goesForth = !isPutBack && ahead > 0 && passed > ahead - tolerance;
        if (isPutBack && left + passed > 0) {
            until.SetSecondsLeft(left + passed);
            setBack[type] -= static_cast<int>(passed);
        } else if (goesForth) {
            if (left + ahead > 0) until.SetSecondsLeft(left + ahead);
            setBack.erase(type);   // what he is given later has nothing to do with it
        }
    }
    unlimitedSetBack.SetParsedValue(setBack);
    unlimitedSeenAt.SetDate(Clock::GetUtc());
}

void UserConsumables::UpdateHearts() {
    UpdateUnlimitedTimes();
    if (ShouldApplyHeartLoss()) {
        UpdateVirtualGoods({ItemAction::Use, ItemReceivedReason::TempHeartLoss, ItemReceivedReasonGroup::TempHeartLoss},
                           Goods(), {}, {{GoodType::Heart, 1}});
        ApplyTempHeartLoss();
    }

    // A clock that was set back brings none, and the wait for the next begins anew.
    if (lastHeartAt.GetSecondsSince() < 0) SetLastHeartAt(Clock::GetUtc());
    const double due = std::floor(static_cast<float>(lastHeartAt.GetSecondsSince() / GetHeartRespawnSeconds()));
    if (!(due >= 1 && due <= std::numeric_limits<int>::max()) || HasMaxHearts()) return;
    AddHearts(ItemReceivedReason::UpdateHearts, static_cast<int>(due));
    if (HasMaxHearts()) {
        SetLastHeartAt(Clock::GetUtc());
    } else {
        lastHeartAt.SetSecondsLeft(due * GetHeartRespawnSeconds() - lastHeartAt.GetSecondsSince());
    }
}

void UserConsumables::HandleLevelStart(bool hasUnlimitedHearts) {
    const auto isRunning = [](const auto& time) { return time.second.GetSecondsLeft(longestUnlimited) > 0; };
    if (std::ranges::any_of(times, isRunning)) unlimitedSeenAt.SetDate(Clock::GetUtc());
    if (!hasUnlimitedHearts) {
        tempHeartLossApplied = true;   // this start settles the stake itself
        SetTempHeartToRemove(true);
    }
    if (HasMaxHearts()) SetLastHeartAt(Clock::GetUtc());
    goodsOnHold.clear();   // there he needs all that he has, also what is still to be shown on the map
}

void UserConsumables::HandleLevelQuit(LeaveLevelType leaveType) {
    if (!GetTempHeartToRemove()) return;
    if (leaveType == LeaveLevelType::Lose) {
        if (HasMaxHearts()) SetLastHeartAt(Clock::GetUtc());
        SetHearts(GetHearts() - 1);
    }
    SetTempHeartToRemove(false);
}

void UserConsumables::SetTempHeartToRemove(bool remove) {
    Assert::IsTrue(GetTempHeartToRemove() != remove, "tempHeartToRemove.Value != value");
    tempHeartToRemove.SetValue(remove);
}

void UserConsumables::ApplyTempHeartLoss() {
    if (!ShouldApplyHeartLoss()) return;
    SetTempHeartToRemove(false);
    tempHeartLossApplied = true;
}

}  // namespace Corvex
