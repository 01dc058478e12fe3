#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "game/config/liveops/CorvexOffer.h"
#include "game/foundation/settings/SettingsDict.h"
#include "game/state/liveops/TriggerItemSetting.h"

namespace Corvex {

class OffersSetting;
class UserSettings;

// One of the bundles that a running offer sells.
class StockedBundleSetting : public Setting<> {
public:
    StockedBundleSetting();
    void Assign(const CorvexOffer::StockedBundle& stockedBundle, int place);

    Setting<int> totalStock{"totalStock", 0};
    Setting<int> stock{"stock", 0};
    Setting<int> index{"index", 0};
    Setting<int> tierOffset{"tierOffset", 0};
    Setting<bool> isCovered{"isCovered", false};
    Setting<bool> isUnlocked{"isUnlocked", false};
    Setting<int> frameType{"frameType", 0};
};

// The player's saved state for an offer. The offer's bundles are chosen when it starts, and depend on
// how much the player usually pays.
class OfferSetting : public TriggerItemSetting {
public:
    explicit OfferSetting(OffersSetting& offers);

    void Activate(const CorvexConfigurable& offer, Placements placement, const std::string& reason) override;
    void AssignSkin(const CorvexOffer& offer);     // a random skin, if possible one that no recent offer had

    void PurchaseBundle(const Bundle& bundle);     // reduces the stock by 1; at 0, unlocks the ladder's next step
    bool IsSoldOut() const;
    void DeactivateIfPossible(const TriggerConfigurable& item, bool force, std::optional<Placements> placement,
                              ItemEndReason endReason) override;

    SettingsDict<StockedBundleSetting>& GetBundles() { return bundles; }
    const std::string& GetAssignedSkin() const { return assignedSkin.GetValue(); }
    int GetTimesPurchased() const { return timesPurchased.GetValue(); }
    bool GetShowStock() const { return showStock.GetValue(); }
    double GetGoldFactor() const { return goldFactor.GetValue(); }
    void SetGoldFactor(double factor) { goldFactor.SetValue(factor); }
    Setting<std::int64_t>& GetLastScrollReminder() { return lastScrollReminder; }

    void LoadFromDictionary(const SettingTexts& texts) override;
    void SetFromJsonData(const Engine::Json& data) override;

private:
    static constexpr int maxSkinsHistory = 4;

    void UnlockBundle(int index);
    void ConvertOldBundles();

    OffersSetting& offers;
    Setting<double> goldFactor{"goldFactor", 0};
    SettingsDict<StockedBundleSetting> bundles{"bundles"};
    Setting<std::string> assignedSkin{"assignedSkin", ""};
    Setting<int> timesPurchased{"timesPurchased", 0};
    Setting<bool> showStock{"showStock", false};
    Setting<std::int64_t> lastScrollReminder{"lastScrollReminder", -1};
    SettingsDict<Setting<int>> stockedBundles{"stockedBundles"};   // this and the next setting are only used by older versions
    SettingsDict<Setting<int>> tierOffsets{"tierOffsets"};
};

// The states of all offers. The key is TriggerConfigurable::GetKey(). Older versions used numericId, and even older ones used id.
class OffersSetting : public Setting<> {
public:
    explicit OffersSetting(UserSettings& userSettings);
    UserSettings& GetUserSettings() const { return userSettings; }

    OfferSetting& operator[](const CorvexOffer& offer) { return offers[offer.GetKey()]; }
    OfferSetting& GetBy(int numericId, int variantId) {
        return offers[TriggerConfigurable::GetKey(numericId, variantId)];
    }
    bool Has(const CorvexOffer& offer) const { return offers.Has(offer.GetKey()); }

    // These functions return the state of an offer. If it was saved under an older key, they first move it to the new one.
    OfferSetting& GetState(const CorvexOffer& offer);
    OfferSetting& GetState(int numericId, int variantId);

    std::vector<std::string> GetLastUsedOfferSkins() const;   // oldest first
    void SetLastUsedOfferSkins(const std::vector<std::string>& skins);

private:
    static void Move(OfferSetting& from, OfferSetting& to);

    UserSettings& userSettings;
    SettingsDict<OfferSetting> offers{"offers", [this] { return std::make_shared<OfferSetting>(*this); }};
    Setting<std::string> lastUsedOfferSkins{"lastUsedOfferSkins", "[]"};
};

}  // namespace Corvex
