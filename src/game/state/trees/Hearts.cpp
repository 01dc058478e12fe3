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

// Some goods last for a limited time, for example unlimited lives until 15:00. Players could set the phone's clock back to get more
// time. So if the clock is set back by two hours, the lives end two hours earlier, too. When the clock is corrected, undoes that.
void UserConsumables::UpdateUnlimitedTimes() {
    // The game has saved the clock's time before, for example when a level started. If that time is in the future now, the clock
    // was set back. Some minutes don't count, because the player may use two phones, whose clocks differ.
    const double secondsPassed = lastClockTime.GetSecondsSince();
    const bool isDifferenceSmall = std::abs(secondsPassed) <= clockTolerance;
    const bool isClockImpossible = Clock::GetUtc() < Extension::earliestNow;   // the game didn't exist then
    if (isDifferenceSmall || isClockImpossible) return;

    const bool isClockSetBack = secondsPassed < 0;
    const bool wasClockSetBackBefore = unlimitedSetBack.IsModified();
    if (!isClockSetBack && !wasClockSetBackBefore) return;   // time has only passed, as always
    if (isClockSetBack) {
        MoveUnlimitedTimesBack(-secondsPassed);
    } else {
        // The clock was corrected, or time has only passed. That looks the same, so the player gets their time back in both cases.
        RestoreUnlimitedTimes(secondsPassed);
    }
    lastClockTime.SetDate(Clock::GetUtc());   // the next check starts from here
}

// Some goods last for a limited time, for example unlimited lives until 15:00. Called when the phone's clock was set back. Moves
// the end of these goods back, too, so that the player doesn't get more time.
//
// For example, the clock was set back from 14:00 to 12:00. One hour of the unlimited lives was left, so they now end at 13:00.
void UserConsumables::MoveUnlimitedTimesBack(double seconds) {
    Goods movedBackBy = unlimitedSetBack.GetParsedValue();   // in seconds for each good
    for (auto& [type, end] : times) {
        const double secondsLeftNow = -end.GetSecondsSince();
        const double secondsLeftBefore = secondsLeftNow - seconds;
        const bool hadExpired = secondsLeftBefore <= 0;
        if (hadExpired) continue;
        end.SetSecondsLeft(secondsLeftBefore);
        movedBackBy[type] += static_cast<int>(seconds);
    }
    unlimitedSetBack.SetParsedValue(movedBackBy);   // lets RestoreUnlimitedTimes() undo this when the clock is corrected
}

// Some goods last for a limited time, for example unlimited lives until 15:00. If the phone's clock is set back, they end earlier,
// so that the player doesn't get more time. Called when the clock has moved forward again by `secondsPassed`. If it shows the right
// time now, gives the goods their old end.
void UserConsumables::RestoreUnlimitedTimes(double secondsPassed) {
    Goods movedBackBy = unlimitedSetBack.GetParsedValue();   // in seconds for each good
    for (auto& [type, end] : times) {
        const int movedBack = movedBackBy.contains(type) ? movedBackBy[type] : 0;
        if (!IsClockCorrected(secondsPassed, movedBack)) continue;
        const double secondsLeftNow = -end.GetSecondsSince();
        const double secondsLeft = secondsLeftNow + movedBack;
        if (secondsLeft > 0) end.SetSecondsLeft(secondsLeft);
        movedBackBy.erase(type);   // otherwise, the next clock change would extend goods that are granted later
    }
    unlimitedSetBack.SetParsedValue(movedBackBy);
}

// The phone's clock was set back by `movedBack` seconds. Since then, it has moved forward by `secondsPassed`. Returns true if that
// is about as much, so that the clock shows the right time again.
bool UserConsumables::IsClockCorrected(double secondsPassed, int movedBack) {
    if (movedBack <= 0) return false;   // the clock wasn't set back
    // A tenth may be missing, but at most 10 minutes. For example, if the clock was set back by two hours, 1:50 hours are enough.
    const int maxMissing = std::min(movedBack / 10, clockTolerance);
    const bool isAboutAsMuch = secondsPassed > movedBack - maxMissing;
    // Between two checks, 10 minutes can pass although nobody corrects the clock. If it was only set back by 11 minutes, that is
    // about as much, too. So it must have moved by more than the average of the two, which is 10.5 minutes.
    const int average = movedBack - (movedBack - clockTolerance) / 2;
    return isAboutAsMuch && secondsPassed > average;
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
    // Some goods last for a limited time (`times`). Players could set the phone's clock back during the level to get more time. The
    // game notices this by comparing the clock with the time that is saved here.
    const auto isRunning = [](const auto& time) { return time.second.GetSecondsLeft(maxUnlimitedTime) > 0; };
    const bool hasGoodWithTimeLimit = std::ranges::any_of(times, isRunning);
    if (hasGoodWithTimeLimit) lastClockTime.SetDate(Clock::GetUtc());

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
