#include "engine/core/JsonRecord.h"
#include "engine/scene/Fields.h"
#include "game/debug/DebugTriggerItem.h"
#include "game/debug/SegmentationDump.h"
#include "game/events/TriggerManager.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/state/liveops/MicroEventsSetting.h"
#include "game/state/liveops/SegmentationSetting.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserSettings.h"

namespace Corvex {

// A small task in the debug menu.
class DebugMicroEventInfo : public DebugTriggerItem<MicroEvent, MicroEventSetting> {
public:
    using DebugTriggerItem::DebugTriggerItem;

protected:
    Manager& GetManager() const override { return GetMicroEvents(); }
    MicroEventSetting& GetSetting(const MicroEvent& me) const override { return GetPlayer().GetSettings().GetMicroEvents()[me]; }
    Records& GetRecords() const override { return GetConfiguration().microEvents; }
    const char* GetKind() const override { return "MicroEvent"; }
    bool CountsForLimit(const MicroEvent& me) const override { return me.showIcon; }
    void Show(const Manager::Item& item) const override {
        if (item.config->showPopup) GetMicroEvents().ShowMicroEvent(item, Placements::DebugMenu);
    }

    std::string DescribeRecord(const MicroEvent& me, const MicroEventSetting& setting) const override {
        return fmt::format("- skin: {}\n- groups: {}\n", me.GetSkin(setting), Engine::ToJson(me.microEventGroups).dump());
    }
    // Returns the goal of a small task, its effects, such as a discount, and whether the player belongs to its target group.
    std::string DescribeRest(const MicroEvent& me, const MicroEventSetting& setting) const override {
        std::string text = "- goal: None\n";
        if (const auto& goal = me.goal) {
            text = fmt::format("- goal: {}: {} {}\n", goal->goal ? Engine::ToName(*goal->goal) : "", goal->target,
                               me.GetGoalRewardBundleId(setting));
        }
        text += fmt::format("- showIcon: {}\n- showPopup: {}\n", ToWord(me.showIcon), ToWord(me.showPopup));
        if (!me.effects.empty()) text += "Effects:\n";
        for (const MicroEvent::EffectConfig& effect : me.effects) {
            text += fmt::format("- {}: {} bundles:{} filter:{}\n", effect.effect ? Engine::ToName(*effect.effect) : "",
                                effect.GetEffectValue(setting), Engine::ToJson(effect.bonusBundles).dump(),
                                Engine::ToName(effect.levelFilter));
        }
        return text + DescribeSegmentation(me.segmentationId);
    }

private:
    static MicroEventsManager& GetMicroEvents() { return DataFramework::Get<TriggerManager>()->GetMicroEventsManager(); }
};

class DebugMicroEventsTab : public DebugTriggerItemsTab<DebugMicroEventInfo> {
public:
    // Ends all small tasks. Saved data without any entries resets each of them. They aren't deleted, because screens below the menu
    // may refer to them. Some tasks form a chain, in which each task unlocks the next one. These are locked again.
    void DeactivateAll() {
        UserSettings& settings = GetPlayer().GetSettings();
        settings.GetMicroEvents().SetFromJsonData({{"microEvents", Engine::Json::object()}});
        settings.GetSegmentation().ResetAllChainedMe();   // locks all tasks of chains, except for the first ones
        Refresh();
    }

    void Describe(Engine::Fields& fields) override {
        DebugListTab::Describe(fields);
        fields.AddMethod("DeactivateAll", &DebugMicroEventsTab::DeactivateAll);
    }

protected:
    void AddRows() override { AddItems(GetConfiguration().microEvents); }
};
REGISTER_COMPONENT(DebugMicroEventsTab)

}  // namespace Corvex
