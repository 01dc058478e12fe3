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
    return GetUnlimitedHeartsSecondsLeft() + minutes * 60.0 <= Deadline::Seconds(maxUnlimitedTime).count();
}

// Corrects the end dates of unlimited goods if the device's clock was changed.
//
// If the clock is set back, the end dates move back with it, so the remaining time stays the same. Goods that had only
// expired because the clock was ahead can be used again.
//
// The new time may be the wrong one. So `unlimitedSetBack` stores how far each end date was moved. If the clock jumps forward by
// that amount, the end dates move forward again.
void UserConsumables::UpdateUnlimitedTimes() {
    constexpr int clockTolerance = 600;   // in seconds; the clocks of two devices may differ by this much
    const double passed = unlimitedSeenAt.GetSecondsSince();
    const bool isSetBack = passed < 0;
    if (std::abs(passed) <= clockTolerance || Clock::GetUtc() < Extension::earliestNow) return;
    if (!isSetBack && !unlimitedSetBack.IsModified()) return;
    Goods setBack = unlimitedSetBack.GetParsedValue();
    for (auto& [type, until] : times) {
        const double left = -until.GetSecondsSince();
        const int ahead = setBack.contains(type) ? setBack[type] : 0;
        // Small enough that normal playing time isn't mistaken for a jump of the clock.
        const int tolerance = std::min({clockTolerance, ahead / 10, (ahead - clockTolerance) / 2});
        const bool jumpsForward = !isSetBack && ahead > 0 && passed > ahead - tolerance;
        if (isSetBack && left + passed > 0) {
            until.SetSecondsLeft(left + passed);
            setBack[type] -= static_cast<int>(passed);
        } else if (jumpsForward) {
            if (left + ahead > 0) until.SetSecondsLeft(left + ahead);
            setBack.erase(type);   // otherwise, the next clock change would extend goods that are granted later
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

    // If the clock was set back, the wait for the next life starts again.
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
    const auto isRunning = [](const auto& time) { return time.second.GetSecondsLeft(maxUnlimitedTime) > 0; };
    if (std::ranges::any_of(times, isRunning)) unlimitedSeenAt.SetDate(Clock::GetUtc());
    if (!hasUnlimitedHearts) {
        tempHeartLossApplied = true;   // HandleLevelQuit() takes the life, unless the game is closed before that
        SetTempHeartToRemove(true);
    }
    if (HasMaxHearts()) SetLastHeartAt(Clock::GetUtc());
    goodsOnHold.clear();   // in a level, the player can use all goods, even if the map hasn't shown them yet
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
