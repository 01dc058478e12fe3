#include "game/events/BaseEventsManager.h"
#include "game/events/TriggerManager.h"
#include "game/foundation/hub/DataFramework.h"

#include "game/config/LiveOpsTest.h"
#include "game/content/BaseAddressable.h"
#include "game/foundation/commands/Commands.h"
#include "game/state/liveops/OffersSetting.h"

namespace Corvex {
namespace {

class NoArt : public AddressableCache {
protected:
    Addressable GetAddressable(const CorvexConfigurable&) const override { return {}; }
    Addressables GetAllAddressable(const CorvexConfigurable&) const override { return {}; }
};

// Manages offers, and records which of them were shown.
class OffersForTest : public BaseEventsManager<CorvexOffer, OfferSetting> {
public:
    OffersForTest(GameConfigurationWrapper& document, OffersSetting& states, TriggerManager& triggers, int maxItems)
        : BaseEventsManager(maxItems, triggers, std::make_unique<NoArt>()), document(document), states(states) {}

    bool HasItems() const override { return !document.offers.empty(); }
    const std::vector<CorvexOffer>& GetAllItems() const override { return document.offers; }
    void ReleaseUnusedItemsAssets() override {}

    std::string TakeShown() { return std::exchange(shown, {}); }
    TriggerItems Update() {
        return UpdateAvailableItems([](const TriggerConditionData& triggers) { return triggers.onMenu == true; }, {});
    }
    void Show(const TriggerItems& activated, Placements placement) {
        CommandLibrary::CommandList commands;
        QueueDuePopups(activated, placement, {}, commands);
    }

protected:
    void FillActive(Items&) override {}
    bool HasButtonOnMap(const CorvexOffer& offer) const override { return !offer.IsForOutOfMoves(); }
    OfferSetting& FindOrCreateSetting(const CorvexOffer& offer) override { return states[offer]; }
    bool HasSetting(const CorvexOffer& offer) const override { return states.Has(offer); }
    Addressable GetAddressable(const CorvexOffer&) const override { return {}; }
    TriggerItems MakeItemsAvailable(const OccasionFilter& matchesOccasion, const TriggerItems&) override {
        return MakeAvailable(GetMaxItems(), matchesOccasion,
                             [this](const CorvexOffer& offer) { return HasButtonOnMap(offer); });
    }
    bool CanMakeAvailable(const CorvexOffer& offer, OfferSetting& setting, bool /*areAllPlacesFree*/) override {
        return setting.CanActivate(offer);
    }
    void StartOrRemind(const Item& item, Placements placement, CommandLibrary::CommandList&,
                         std::vector<std::shared_ptr<const CorvexOffer>>& newItems, int freePlaces) override {
        const auto& [offer, setting] = item;
        const bool isNew = !setting->IsActive(*offer);
        if (isNew && std::ssize(newItems) >= freePlaces) return;
        if (isNew) {
            setting->Activate(*offer, placement, "");
            newItems.push_back(offer);
        }
        shown += offer->GetKey() + " ";
    }
    CommandLibrary::CommandDelegate ShowItemPopup(const CorvexOffer&, const PopupData&) override {
        return CommandLibrary::Commands::None();
    }

private:
    GameConfigurationWrapper& document;
    OffersSetting& states;
    std::string shown;
};

}  // namespace

class EventsManagerTest : public LiveOpsTest {
protected:
    EventsManagerTest() {
        GetConfiguration().offers = Read<std::vector<CorvexOffer>>(R"([
            {"numericId": 5, "type": "Standard", "bundleIds": ["tier5"], "offeredProducts": [{"count": 1}],
             "triggers": {"onMenu": true}, "placement": {"popup": {"reminder": {"foreground": true}}}},
            {"numericId": 7, "variantId": 0, "type": "Standard", "bundleIds": ["tier5"], "offeredProducts": [{"count": 1}],
             "triggers": {"onMenu": true}},
            {"numericId": 7, "variantId": 1, "type": "Standard", "bundleIds": ["tier5"], "offeredProducts": [{"count": 1}],
             "triggers": {"onMenu": true}},
            {"numericId": 8, "type": "Standard", "bundleIds": ["tier5"], "triggers": {"onMenu": true, "onlyNonPayers": true}},
            {"numericId": 9, "type": "Standard", "bundleIds": ["tier5"], "triggers": {"onLevelStart": true}},
            {"numericId": 1, "type": "Immediate", "bundleIds": ["tier5"], "triggers": {"onMenu": true}}
        ])");
        settings.SetIsPayer(true);
    }

    OffersForTest MakeManager(int maxItems) {
        return {GetConfiguration(), settings.GetOffers(), *DataFramework::Get<TriggerManager>(), maxItems};
    }
    static std::string GetKeys(const TriggerItems& items) {
        std::string keys;
        for (auto& [item, setting] : items) keys += item->GetKey() + " ";
        return keys;
    }
};

TEST_F(EventsManagerTest, NewestMatchingOffersBecomeAvailable) {
    EXPECT_EQ(GetKeys(MakeManager(1).Update()), "7-1 1-0 ") << "immediate offers don't count for the limit";
    EXPECT_EQ(GetKeys(MakeManager(1).Update()), "7-0 ") << "another variant of the same offer becomes available";
    EXPECT_EQ(GetKeys(MakeManager(3).Update()), "5-0 ");
    EXPECT_EQ(GetKeys(MakeManager(3).Update()), "");
}

TEST_F(EventsManagerTest, NewOffersAreShownFirstAndOthersOnlyAsReminders) {
    OffersForTest manager = MakeManager(2);
    const TriggerItems made = manager.Update();
    manager.Show(made, Placements::None);
    EXPECT_EQ(manager.TakeShown(), "7-1 5-0 ");
    manager.Show({}, Placements::Foreground);
    EXPECT_EQ(manager.TakeShown(), "5-0 ");

    auto& offer = GetConfiguration().offers[0];
    offer.reminderCooldown = 60;
    settings.GetOffers()[offer].UpdateReminderTime(offer);   // the game does this when the player has seen the popup
    manager.Show({}, Placements::Foreground);
    EXPECT_EQ(manager.TakeShown(), "");
}

}  // namespace Corvex
