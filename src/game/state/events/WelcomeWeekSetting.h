#pragma once

#include <optional>
#include <string>
#include <utility>

#include "game/config/records/Bundle.h"
#include "game/foundation/extensions/DateTimeExtension.h"
#include "game/foundation/settings/SettingsDict.h"
#include "game/state/liveops/EventSetting.h"

namespace Corvex {

// A gift for each day on which the player comes, seven in all, however long he takes. Each also adds something to a final
// gift, which comes with the seventh; then it begins anew. If the calendar drops the week before, he gets what it has
// gathered so far.
//
// A day begins at four in the morning where the player is, so that nobody has to stay awake for it. Its date is the backend's,
// which answers before a gift is shown: a clock that goes ahead brings none.
class WelcomeWeekSetting : public EventSettingOf<WelcomeWeek> {
public:
    static constexpr int days = WelcomeWeek::days;
    static constexpr int StartOfDayOffset = 4;   // hours

    struct Offer {              // what doesn't exist is empty
        Bundle gift;
        Bundle contribution;    // to the final gift
        Bundle additional;      // for a video
        Extension::LocalTime at = {};   // to this day it belongs, whatever the clock shows when he takes it
    };
    struct Gifts {
        Bundle today, finalReward;   // the latter is empty but on the seventh day
    };

    explicit WelcomeWeekSetting(UserProgress& progress);

    int GetCurrentClaimIndex() const { return claimedAmount.GetValue(); }   // the day that comes next, from 0
    bool IsClaimed(int day) const;
    bool IsWelcomeWeekInProgress() const;
    bool FinalRewardUnlocked() const { return finalRewardUnlocked.GetValue(); }
    bool IsNewDay() const;
    static Extension::LocalTime GetLastChangeOfDay();

    bool CanShowPopup();
    Offer GetOffer() const;   // today's

    // Claims the day and gives what it brings, the final gift included: all of it is saved together, before it is shown.
    // Who has seen what it brings gets just that, whatever a new configuration says.
    Gifts TakeGifts(bool isDouble, const Offer& shown);
    Gifts TakeGifts(bool isDouble) { return TakeGifts(isDouble, GetOffer()); }
    Bundle TakeFinalReward();   // which a game that ended too early had left

    Bundle GetFinalDayRewards() const;   // of the whole week, as the configuration has it
    Bundle GetFinalDayVisualRewards() const { return visualFinalReward; }
    void AddVisualContribution(const Bundle& contribution);   // today's, before it is claimed

    void ResetAllRewards(bool resetLastTimeClaimed);
    void Activate(const CorvexConfigurable& event, Placements placement, const std::string& reason) override;
    void Deactivate(const CorvexConfigurable& event, Placements placement, const std::string& reason) override;
    bool CanDisableConfigurable(const CorvexConfigurable& event) const override;
    AdditionalData GetPlayerProgressAdditionalData() const override;

private:
    using BundleIds = std::vector<std::string> WelcomeWeek::*;

    std::optional<Bundle> GetTodaysBundle(BundleIds ids) const;
    Bundle GetContributions(int dayCount) const;
    Bundle GetGathered() const;
    void Claim(bool isDouble, const Offer& shown);
    void GiveGatheredGoods();

    Setting<bool> areSettingsTransitioned{"areSettingsTransitioned", false};   // of older games
    SettingsDict<Setting<bool>> claimedDays{"claimedDays"};
    Setting<bool> finalRewardUnlocked{"finalRewardUnlocked", false};
    Setting<std::int64_t> lastTimeClaimed{"lastTimeClaimed", 0};   // what the clock showed, as if that were UTC
    Setting<int> claimedAmount{"claimedAmount", 0};
    SettingsDict<Setting<int>> gatheredGoods{"gatheredGoods"};     // for the final gift, as he saw them: their week may go
    Bundle visualFinalReward;   // what the days up to today have added
};

}  // namespace Corvex
