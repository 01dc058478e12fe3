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

// Some goods can be used without a limit until a certain time. If the player sets the device's clock back, moves these end times
// back, too, so that the remaining time stays the same. If the clock is corrected later, moves them forward again.
void UserConsumables::UpdateUnlimitedTimes() {
    // `lastClockTime` is saved when the player gets such a good, when a level starts, and after each correction. If the clock shows
    // an earlier time now, it was set back.
    const double secondsPassed = lastClockTime.GetSecondsSince();
    const bool isClockUnchanged = std::abs(secondsPassed) <= clockTolerance;
    const bool isClockImpossible = Clock::GetUtc() < Extension::earliestNow;   // the game didn't exist then
    if (isClockUnchanged || isClockImpossible) return;
    const bool isClockSetBack = secondsPassed < 0;
    const bool wasClockSetBackBefore = unlimitedSetBack.IsModified();
    if (isClockSetBack) {
        MoveUnlimitedTimesBack(-secondsPassed);
    } else if (wasClockSetBackBefore) {
        // If much time has passed, the clock was corrected, or the game was closed for a while. That looks the same, so the player
        // gets their time back in both cases.
        RestoreUnlimitedTimes(secondsPassed);
    } else {
        return;
    }
    lastClockTime.SetDate(Clock::GetUtc());
}

// Called when the device's clock was set back by `seconds`. For example, a good ends at 15:00, and the clock goes back from 14:00
// to 12:00. One hour was left, so the good now ends at 13:00.
void UserConsumables::MoveUnlimitedTimesBack(double seconds) {
    Goods movedBackBy = unlimitedSetBack.GetParsedValue();
    for (auto& [type, end] : times) {
        const double secondsLeftNow = -end.GetSecondsSince();
        const double secondsLeftBefore = secondsLeftNow - seconds;
        if (secondsLeftBefore <= 0) continue;   // the good had already expired
        end.SetSecondsLeft(secondsLeftBefore);
        movedBackBy[type] += static_cast<int>(seconds);
    }
    unlimitedSetBack.SetParsedValue(movedBackBy);   // lets RestoreUnlimitedTimes() undo this when the clock is corrected
}

// Called after the device's clock was set back, which has also moved the end times of unlimited goods back. `secondsPassed` is how
// far the clock has moved forward since then. If that is about as much as it was set back, the clock was corrected, so moves the
// end times forward again.
void UserConsumables::RestoreUnlimitedTimes(double secondsPassed) {
    Goods movedBackBy = unlimitedSetBack.GetParsedValue();
    for (auto& [type, end] : times) {
        const int movedBack = movedBackBy.contains(type) ? movedBackBy[type] : 0;
        if (!IsClockCorrected(secondsPassed, movedBack)) continue;
        const double secondsLeft = -end.GetSecondsSince();
        if (secondsLeft + movedBack > 0) end.SetSecondsLeft(secondsLeft + movedBack);
        movedBackBy.erase(type);   // otherwise, the next clock change would extend goods that are granted later
    }
    unlimitedSetBack.SetParsedValue(movedBackBy);
}

// Returns true if the clock has jumped forward by about as many seconds as it was set back before (`movedBack`).
bool UserConsumables::IsClockCorrected(double secondsPassed, int movedBack) {
    if (movedBack <= 0) return false;   // the clock wasn't set back
    const int tolerance = std::min(movedBack / 10, clockTolerance);   // 10 %, but at most 10 minutes
    // Up to 10 minutes can pass between two checks, even if nobody changes the clock. So the result must be false for 10 minutes.
    // For example, if the clock was set back by 11 minutes, it is only true for more than 10.5 minutes.
    const int maxTolerance = (movedBack - clockTolerance) / 2;
    return secondsPassed > movedBack - std::min(tolerance, maxTolerance);
}

// Called in each frame. Lives are called hearts in the code.
void UserConsumables::UpdateHearts() {
    UpdateUnlimitedTimes();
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

// Restores the player's lives one by one, after a certain time each. If the player was away, this can be several lives at once.
void UserConsumables::RestoreHearts() {
    // If the clock was set back, the wait for the next life starts again.
    if (lastHeartAt.GetSecondsSince() < 0) SetLastHeartAt(Clock::GetUtc());
    // The cast rounds numbers such as 0.9999999999 up to 1.
    const double restored = std::floor(static_cast<float>(lastHeartAt.GetSecondsSince() / GetHeartRespawnSeconds()));
    const bool isValid = restored <= std::numeric_limits<int>::max();   // false if a life takes no time
    if (!(restored >= 1 && isValid) || HasMaxHearts()) return;
    AddHearts(ItemReceivedReason::UpdateHearts, static_cast<int>(restored));
    if (HasMaxHearts()) {
        SetLastHeartAt(Clock::GetUtc());
    } else {   // the wait for the next life has begun when the last one was due, which may be a while ago
        const auto totalWait = std::chrono::milliseconds(std::llround(restored * GetHeartRespawnSeconds() * 1000));
        SetLastHeartAt(GetLastHeartAt() + totalWait);
    }
}

// Puts one of the player's lives at stake, unless they have unlimited lives. This is saved, so that they also lose it if they close
// the game during the level.
void UserConsumables::HandleLevelStart(bool hasUnlimitedHearts) {
    const auto isRunning = [](const auto& time) { return time.second.GetSecondsLeft(maxUnlimitedTime) > 0; };
    // `times` are the end times of goods without a limit. If the player changes the device's clock during the level,
    // UpdateUnlimitedTimes() notices it by the time that is saved here.
    if (std::ranges::any_of(times, isRunning)) lastClockTime.SetDate(Clock::GetUtc());
    if (!hasUnlimitedHearts) {
        isHeartFromLastSession = false;   // otherwise, UpdateHearts() would already take the life now
        SetTempHeartToRemove(true);
    }
    // The player may lose a life in this level, so the wait for a new one starts now. HandleLevelQuit() starts the wait again when
    // they lose, but isn't called if they close the game.
    if (HasMaxHearts()) SetLastHeartAt(Clock::GetUtc());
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
