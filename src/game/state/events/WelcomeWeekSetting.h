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
// If the event disappears from the calendar before that, the player gets what the final gift contains so far.
//
// The next gift is available from 5 am on, in the device's time zone, so that nobody has to stay up late for it. The
// date comes from the backend, so setting the clock forward doesn't help. That's why the backend has to respond before a
// gift is shown.
class WelcomeWeekSetting : public EventSettingOf<WelcomeWeek> {
public:
    static constexpr int days = WelcomeWeek::days;
    static constexpr int StartOfDayOffset = 4;   // hours

    struct Offer {              // bundles that the configuration lacks are empty
        Bundle gift;
        Bundle contribution;    // added to the final gift
        Bundle additional;      // an extra gift for watching a video
        Extension::LocalTime at = {};   // when the offer was made; TakeGifts() saves this as the time of the claim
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

    // Claims today's gift, and the final gift if it is due. Everything is granted and saved before it is shown. `shown`
    // is the offer that the player has seen. They get exactly that, even if the configuration has changed.
    Gifts TakeGifts(bool hasWatchedVideo, const Offer& shown);
    Gifts TakeGifts(bool hasWatchedVideo) { return TakeGifts(hasWatchedVideo, GetOffer()); }
    Bundle TakeFinalReward();   // call this if the game was closed before the player got the final gift

    Bundle GetFinalDayRewards() const;   // the complete final gift, according to the configuration
    void PreviewFinalGift(const Bundle& contribution);   // call this with today's contribution, before it is claimed
    Bundle GetFinalGiftPreview() const { return finalGiftPreview; }

    void RestartGifts(bool isFirstAvailableNow = false);   // starts again with the first gift, usually on the next day
    void Activate(const CorvexConfigurable& event, Placements placement, const std::string& reason) override;
    void Deactivate(const CorvexConfigurable& event, Placements placement, const std::string& reason) override;
    bool CanDisableConfigurable(const CorvexConfigurable& event) const override;
    AdditionalData GetPlayerProgressAdditionalData() const override;

private:
    using BundleIds = std::vector<std::string> WelcomeWeek::*;

    std::optional<Bundle> GetTodaysBundle(BundleIds ids) const;
    Bundle GetContributions(int dayCount) const;
    Bundle GetFinalGiftSoFar() const;
    void SaveClaim(bool hasWatchedVideo, const Offer& shown);
    void ForgetClaimedGifts();
    void GrantUnfinishedGift();

    Setting<bool> areSettingsTransitioned{"areSettingsTransitioned", false};   // unused, but still saved
    SettingsDict<Setting<bool>> claimedDays{"claimedDays"};
    Setting<bool> finalRewardUnlocked{"finalRewardUnlocked", false};
    Setting<std::int64_t> lastTimeClaimed{"lastTimeClaimed", 0};   // local time, stored as if it were UTC
    Setting<int> claimedAmount{"claimedAmount", 0};
    // Contents of the final gift, as the player has seen them. Saved, because the event may disappear from the calendar.
    SettingsDict<Setting<int>> gatheredGoods{"gatheredGoods"};
    Bundle finalGiftPreview;   // the final gift, including today's contribution
};

}  // namespace Corvex
