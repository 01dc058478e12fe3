#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "engine/core/Clock.h"
#include "game/config/segmentation/TierType.h"
#include "game/foundation/settings/JsonSetting.h"
#include "game/foundation/settings/SettingsDict.h"

namespace Corvex {

class MicroEvent;
class UserSettings;

// A purchase with real money. Its tier is the price, rounded up to whole dollars.
struct TierInfo {
    int tier = 0;
    std::int64_t timestamp = 0;
    std::string bundleId;
    std::string productId;
};
extern template class JsonSetting<std::vector<TierInfo>>;

// The player's history, for segmentation rules: purchases and their prices, offers and events that the player has seen, and
// levels won per day. Don't correct the misspelled keys, such as "seenMEnmericId". Saved games contain them.
class SegmentationSetting : public Setting<> {
public:
    using Texts = std::vector<std::string>;
    using Numbers = std::vector<int>;

    static constexpr int maxStoredTiers = 100;

    explicit SegmentationSetting(UserSettings& userSettings);
    UserSettings& GetUserSettings() const { return userSettings; }

    void CountWonLevel();
    int GetLevelsWonInLastDays(int daysCount) const;   // today and the `daysCount` days before

    // When the account was created. Several sources report this, and the earliest time is right. So
    // SetAccountCreationTimestamp() ignores later times.
    std::int64_t GetAccountCreationTimestamp() const { return accountCreationTimestamp.GetValue(); }
    void SetAccountCreationTimestamp(std::int64_t newValue);
    void ForceSetAccountCreationTimestamp(std::int64_t newValue) { accountCreationTimestamp.SetValue(newValue); }
    double GetDaysSinceAccountCreation() const;
    double GetDaysSinceLastPurchase() const;           // since the account was created if there is no purchase

    // Records a purchase with real money. With tier 0, only updates maxTier and totalPaymentCount. `hasPiggyGold` is true if the
    // bundle came with the gold from the player's piggy bank.
    void UpdatePayerState(int tier, const std::string& bundleId, const std::string& productId, bool hasPiggyGold);
    double GetAverageTier(int sampleSize) const;       // the average of the latest purchases
    int GetRoundedAverageTier(int sampleSize) const;
    int GetTier(TierType type) const;
    const std::vector<TierInfo>& GetLastTiers() const { return latestPurchases.GetParsedValue(); }

    // These lists keep only the latest entries.
    void UpdateActivatedOffer(const std::string& offerId) { Append(seenOfferIds, offerId); }
    void UpdateBoughtOffer(const std::string& offerId) { Append(boughtOfferIds, offerId); }
    void UpdateBoughtOffer(int offerId) { Append(boughtOfferNumericIds, offerId); }
    void UpdateActivatedME(const std::string& meId) { Append(seenMicroEventIds, meId); }
    void UpdateActivatedME(int meId) { Append(seenMicroEventNumericIds, meId); }
    void UpdateFinishedME(const std::string& meId) { AppendOnce(finishedMicroEventIds, meId); }
    void UpdateFinishedME(int meId) { AppendOnce(finishedMicroEventNumericIds, meId); }
    void UpdateChainedME(const std::string& meId) { Append(unlockedStepIds, meId, 7); }
    void RemoveChainedME(const std::string& meId);
    void LockAndResetSteps(const std::vector<const MicroEvent*>& chain);
    void ResetAllChainedMe() { unlockedStepIds.Reset(); }

    int GetMaxTier() const { return maxTier.GetValue(); }
    int GetTotalTier() const { return totalTier.GetValue(); }
    int GetLastTier() const { return lastTier.GetValue(); }
    int GetTotalPaymentCount() const { return totalPaymentCount.GetValue(); }
    const std::string& GetLastBoughtBundleId() const { return lastBoughtBundleId.GetValue(); }
    const Texts& GetBoughtBundleId() const { return boughtBundleIds.GetParsedValue(); }
    const Texts& GetBoughtOfferId() const { return boughtOfferIds.GetParsedValue(); }
    const Texts& GetSeenOfferId() const { return seenOfferIds.GetParsedValue(); }
    const Texts& GetSeenMEId() const { return seenMicroEventIds.GetParsedValue(); }
    const Texts& GetChainedMEId() const { return unlockedStepIds.GetParsedValue(); }
    const Texts& GetFinishedMEId() const { return finishedMicroEventIds.GetParsedValue(); }
    const Numbers& GetSeenMEnumericId() const { return seenMicroEventNumericIds.GetParsedValue(); }
    const Numbers& GetFinishedMEnumericId() const { return finishedMicroEventNumericIds.GetParsedValue(); }
    const Numbers& GetSeenOfferNumericId() const { return seenOfferNumericIds.GetParsedValue(); }
    const Numbers& GetBoughtOfferNumericId() const { return boughtOfferNumericIds.GetParsedValue(); }
    const std::string& GetLastBoughtPiggyId() const { return lastBoughtPiggyId.GetValue(); }
    const std::string& GetLastBoughtPiggyBundleId() const { return lastBoughtPiggyBundleId.GetValue(); }
    const Texts& GetBoughtPiggyBundleId() const { return boughtPiggyBundleIds.GetParsedValue(); }
    int GetFillsSinceLastPurchasePiggy() const { return fillsSinceLastBoughtPiggy.GetValue(); }

private:
    static constexpr int maxIds = 30;

    template <class T>
    static void Append(JsonSetting<std::vector<T>>& ids, const T& id, int maxValues = maxIds);
    template <class T>
    static void AppendOnce(JsonSetting<std::vector<T>>& ids, const T& id, int maxValues = maxIds);

    void ProgressMicroEvents(int tier);
    void RecordPurchase(int tier, const std::string& bundleId, const std::string& productId);
    void AddPurchase(TierInfo purchase);
    void RecordPiggyBank(const std::string& bundleId);

    UserSettings& userSettings;

    Setting<std::int64_t> accountCreationTimestamp{"accountCreationTimestamp", 0};
    Setting<int> maxTier{"maxTier", 0};
    Setting<int> totalTier{"totalTier", 0};
    Setting<int> lastTier{"lastTier", 0};
    Setting<int> totalPaymentCount{"totalPaymentCount", 0};
    Setting<std::string> lastBoughtBundleId{"lastBoughtBundleId", ""};
    JsonSetting<Texts> boughtBundleIds{"boughtBundleId", {}};
    JsonSetting<Texts> seenOfferIds{"seenOfferId", {}};
    JsonSetting<Texts> seenMicroEventIds{"seenMEId", {}};
    JsonSetting<Texts> unlockedStepIds{"chainedMEId", {}};
    JsonSetting<Texts> finishedMicroEventIds{"finishedMEId", {}};
    JsonSetting<Texts> boughtOfferIds{"boughtOfferId", {}};
    Setting<std::int64_t> lastPurchaseTimestamp{"lastPurchaseTimestamp", 0};
    Setting<std::string> lastBoughtPiggyId{"lastBoughtPiggyId", ""};
    Setting<std::string> lastBoughtPiggyBundleId{"lastBoughtPiggyBundleId", ""};
    JsonSetting<Texts> boughtPiggyBundleIds{"boughtPiggyBundleId", {}};
    Setting<int> fillsSinceLastBoughtPiggy{"fillsSinceLastBoughtBiggy", 0};
    JsonSetting<Numbers> seenMicroEventNumericIds{"seenMEnmericId", {}};
    JsonSetting<Numbers> finishedMicroEventNumericIds{"finishedMEnmericId", {}};
    JsonSetting<Numbers> seenOfferNumericIds{"seenOfferNmericId", {}};
    JsonSetting<Numbers> boughtOfferNumericIds{"boughtOfferNmericId", {}};
    SettingsDict<Setting<int>> levelsWonLastDays{"LevelsWonLastDays"};   // key: the day's midnight in UTC, in Unix milliseconds
    JsonSetting<std::vector<TierInfo>> latestPurchases{"LastTiers", {}};
};

}  // namespace Corvex
