#include "engine/core/JsonRecord.h"
#include "engine/scene/Fields.h"
#include "game/debug/DebugTriggerItem.h"
#include "game/debug/SegmentationDump.h"
#include "game/events/TriggerManager.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/state/liveops/OffersSetting.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserSettings.h"

namespace Corvex {

// An offer in the debug menu.
class DebugOfferInfo : public DebugTriggerItem<CorvexOffer, OfferSetting> {
public:
    using DebugTriggerItem::DebugTriggerItem;

protected:
    Manager& GetManager() const override { return GetOffers(); }
    OfferSetting& GetSetting(const CorvexOffer& offer) const override { return GetPlayer().GetSettings().GetOffers()[offer]; }
    Records& GetRecords() const override { return GetConfiguration().offers; }
    const char* GetKind() const override { return "Offer"; }
    void ChooseLook(const CorvexOffer& offer, OfferSetting& setting) const override {
        if (setting.GetAssignedSkin().empty()) setting.AssignSkin(offer);
    }
    void Show(const Manager::Item& item) const override { GetOffers().ShowOffer(item, Placements::DebugMenu); }

    Engine::Color GetFittingColor(const CorvexOffer& offer, OfferSetting& setting) const override {
        return setting.IsInsideDateRange(offer) ? ValidSegmentationAndTimeRangeColor : ValidSegmentationColor;
    }
    std::string DescribeRecord(const CorvexOffer& offer, const OfferSetting&) const override {
        return fmt::format("- type: {}\n- bundleIds: {}\n- offerGroups: {}\n", offer.type ? Engine::ToName(*offer.type) : "",
                           Engine::ToJson(offer.bundleIds).dump(), Engine::ToJson(offer.offerGroups).dump());
    }
    std::string DescribeSetting(const OfferSetting& setting) const override {
        return fmt::format("- goldFactor: {}\n", setting.GetGoldFactor());
    }
    std::string DescribeRest(const CorvexOffer& offer, const OfferSetting&) const override {
        return DescribeSegmentation(offer.segmentationId, SegmentationLines::OfOffers);
    }

private:
    static OffersManager& GetOffers() { return DataFramework::Get<TriggerManager>()->GetOffersManager(); }
};

class DebugOffersTab : public DebugTriggerItemsTab<DebugOfferInfo> {
public:
    // Ends all offers. Saved data without any entries resets each of them. They aren't deleted, because screens below the menu may
    // refer to them.
    void DeactivateAll() {
        GetPlayer().GetSettings().GetOffers().SetFromJsonData({{"offers", Engine::Json::object()}});
        Refresh();
    }

    void Describe(Engine::Fields& fields) override {
        DebugListTab::Describe(fields);
        fields.AddMethod("DeactivateAll", &DebugOffersTab::DeactivateAll);
    }

protected:
    void AddRows() override { AddItems(GetConfiguration().offers); }
};
REGISTER_COMPONENT(DebugOffersTab)

}  // namespace Corvex
