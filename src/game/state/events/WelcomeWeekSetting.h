#pragma once

#include <optional>
#include <string>
#include <utility>

#include "game/config/records/Bundle.h"
#include "game/foundation/extensions/DateTimeExtension.h"
#include "game/foundation/settings/SettingsDict.h"
#include "game/state/liveops/EventSetting.h"

namespace Corvex {

// Daily gifts. The player gets a gift on each day on which they play, seven in total, no matter how long that takes.
// Each gift also adds something to a final gift, which the player gets on the seventh day. Then the gifts start again.
//
// The next gift is available from 5 am on, in the device's time zone, so that nobody has to stay up late for it. The
// date comes from the backend, so setting the clock forward doesn't help.
class WelcomeWeekSetting : public EventSettingOf<WelcomeWeek> {
public:
    static constexpr int days = WelcomeWeek::days;
    static constexpr int StartOfDayOffset = 4;   // hours

    struct Offer {              // bundles that the configuration lacks are empty
        Bundle gift;
        Bundle contribution;    // added to the final gift
        Bundle additional;      // an extra gift for watching a video
    };
    struct Gifts {
        Bundle today, finalReward;   // finalReward is empty except on the seventh day
    };

    explicit WelcomeWeekSetting(UserProgress& progress);

    int GetCurrentClaimIndex() const { return claimedAmount.GetValue(); }   // index of the next gift, starting at 0
    bool IsClaimed(int day) const;
    bool IsWelcomeWeekInProgress() const;
    bool FinalRewardUnlocked() const { return finalRewardUnlocked.GetValue(); }
    bool IsNewDay() const;
    static Extension::LocalTime GetStartOfGiftDay();

    bool PrepareTodaysGift();   // also starts the gifts again if the player has claimed all of them
    Offer GetOffer() const;     // today's gifts

    Gifts TakeGifts(bool hasWatchedVideo);   // claims today's gift, and the final gift if it is due
    Bundle TakeFinalReward();   // call this if the game was closed before the player got the final gift

    Bundle GetFinalDayRewards() const;   // the complete final gift, according to the configuration
    void PreviewFinalGift(const Bundle& contribution);   // call this with today's contribution, before it is claimed
    Bundle GetFinalGiftPreview() const { return finalGiftPreview; }

    void RestartGifts(bool isFirstAvailableNow = false);   // starts again with the first gift, usually on the next day
    void Activate(const CorvexConfigurable& event, Placements placement, const std::string& reason) override;
    bool CanDisableConfigurable(const CorvexConfigurable& event) const override;
    AdditionalData GetPlayerProgressAdditionalData() const override;

private:
    using BundleIds = std::vector<std::string> WelcomeWeek::*;

    std::optional<Bundle> GetTodaysBundle(BundleIds ids) const;
    Bundle GetContributions(int dayCount) const;
    void SaveClaim(bool hasWatchedVideo);
    void ForgetClaimedGifts();

    Setting<bool> areSettingsTransitioned{"areSettingsTransitioned", false};   // unused, but still saved
    SettingsDict<Setting<bool>> claimedDays{"claimedDays"};
    Setting<bool> finalRewardUnlocked{"finalRewardUnlocked", false};
    Setting<std::int64_t> lastTimeClaimed{"lastTimeClaimed", 0};   // local time, stored as if it were UTC
    Setting<int> claimedAmount{"claimedAmount", 0};
    Bundle finalGiftPreview;   // the final gift, including today's contribution
};

}  // namespace Corvex
