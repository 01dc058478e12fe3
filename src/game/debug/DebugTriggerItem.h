#pragma once

#include <set>
#include <string>
#include <vector>

#include "engine/core/Log.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/debug/DebugInfoItem.h"
#include "game/debug/DebugListTab.h"
#include "game/events/BaseEventsManager.h"

namespace Corvex {

// An offer or a micro event in the debug menu. Testers can start it without waiting for its trigger. It lasts 5 minutes if
// the configuration doesn't say when it ends.
template <class Config, class Setting>
class DebugTriggerItem : public BaseInfoItem {
public:
    using Manager = BaseEventsManager<Config, Setting>;
    using Records = std::vector<Config>;

    explicit DebugTriggerItem(const Config& record) : record(GetConfiguration().Keep(record)) {}

    // Returns what the debug menu shows about this offer or small task: its configuration ("Config"), and what is saved about it
    // ("Settings"). The row is red if the player can't get the offer.
    //
    // An offer can have several variants, for example with different prices. Each player only gets one of them, but the menu has a
    // row for each variant.
    State GetState() override {
        Setting& setting = GetSetting(*record);
        const bool hasStartedBefore = setting.ActivatedBefore();
        const bool hasOtherVariantStarted = GetManager().HadAnotherVariant(*record);
        const bool isForPlayer = !hasOtherVariantStarted && record->FitsSegmentation();
        State state = {.name = record->GetKey() + ' ' + record->id, .isActive = setting.IsActive(*record)};
        if (hasStartedBefore && HasOtherVariants()) state.name += "\tActivated";   // the variant that this player gets
        state.color = isForPlayer ? GetFittingColor(*record, setting) : InvalidSegmentationColor;
        state.info = hasOtherVariantStarted ? "Config:\n- Has other variant activated\n" : "Config:\n";
        state.info += fmt::format("- id: {}\n- variant id: {}\n- name: {}\n", record->numericId, record->variantId, record->id);
        state.info += DescribeRecord(*record, setting);
        // The game first makes an offer available to the player. The offer becomes active later, usually when its popup opens.
        // "Assigned" means that something is saved about it.
        state.info += fmt::format("Settings:\n- isActive: {}\n- isAssigned: {}\n- isAvailable: {}\n", ToWord(*state.isActive),
                                  ToWord(setting.IsAssigned()), ToWord(setting.IsAvailable()));
        state.info += DescribeSetting(setting) + DescribeTimes(*record, setting);
        const bool isOnlyOnce = record->cooldown && record->cooldown->onlyOnce == true;
        state.info += fmt::format("- onlyOnce?: {}, alreadyShown?: {}\n", ToWord(isOnlyOnce), ToWord(hasStartedBefore));
        state.info += DescribeRest(*record, setting);
        return state;
    }

    // Starts the offer or small task at once, even if the player wouldn't get it in the game.
    bool Activate() override {
        if (!record->IsValid()) {
            Engine::Log::Error("{} {} is not valid", GetKind(), record->id);
            return false;
        }
        EndAnotherIfTooManyRun();
        SetDuration();
        Setting& setting = GetManager().GetSetting(*record);
        setting.MakeAvailable();
        ChooseLook(*record, setting);   // offers can have several designs
        setting.Activate(*record, Placements::DebugMenu, /*reason=*/"Forced");
        setting.StartCooldown(*record);   // the popup opens now, and can only open by itself again after a pause
        Show({record, &setting});
        return true;
    }

    void Deactivate() override { End(*record); }

protected:
    virtual Manager& GetManager() const = 0;
    // Returns the item's setting without changing it. The manager's GetSetting() would assign the item to the player.
    virtual Setting& GetSetting(const Config& of) const = 0;
    virtual Records& GetRecords() const = 0;
    virtual const char* GetKind() const = 0;
    virtual void ChooseLook(const Config&, Setting&) const {}   // for items that can have several looks
    virtual void Show(const typename Manager::Item& item) const = 0;
    virtual bool CountsForLimit(const Config&) const { return true; }   // whether at most two items like this may run at a time

    virtual Engine::Color GetFittingColor(const Config&, Setting&) const { return ValidSegmentationColor; }
    virtual std::string DescribeRecord(const Config& record, const Setting& setting) const = 0;
    virtual std::string DescribeSetting(const Setting&) const { return {}; }
    virtual std::string DescribeRest(const Config& record, const Setting& setting) const = 0;

private:
    static constexpr std::int64_t defaultDuration = 300'000;   // in milliseconds

    bool HasOtherVariants() const {
        return std::ranges::any_of(GetRecords(), [this](const Config& other) {
            return other.numericId == record->numericId && other.variantId != record->variantId;
        });
    }

    // The game doesn't run more than two offers, or two small tasks, at the same time. If there are already two, ends one of them.
    // Testers don't mind which.
    void EndAnotherIfTooManyRun() {
        std::vector<const Config*> runningItems;
        for (const Config& other : GetRecords()) {
            const bool isOther = other.GetKey() != record->GetKey();
            if (isOther && CountsForLimit(other) && GetSetting(other).IsActive(other)) runningItems.push_back(&other);
        }
        if (CountsForLimit(*record) && runningItems.size() >= 2) End(*runningItems[1]);
    }

    void End(const Config& ended) {
        GetSetting(ended).Reset();
        GetManager().ReleaseUnusedItemsAssets();
    }

    // Called when a tester starts this offer or small task at once. If the configuration only has dates for it, it would end on
    // the planned date, which may already be over. So this sets how long it lasts: as long as between the planned dates.
    void SetDuration() {
        const std::int64_t end = record->GetEndTimestamp();   // of the current or next run in the calendar
        const std::int64_t duration = end < CorvexConfigurable::never ? end - record->GetStartTimestamp() : defaultDuration;
        for (Config& each : GetRecords()) {   // the configuration can contain the same offer several times
            const bool isThis = each.GetKey() == record->GetKey();
            if (isThis && !each.end.durationInMs) each.end.durationInMs = duration;
        }
    }

    std::shared_ptr<const Config> record;
};

// A tab with offers or small tasks.
template <class Item>
class DebugTriggerItemsTab : public DebugListTab {
protected:
    // Adds a row for each offer or small task in the configuration (`records`). If the configuration contains the same one several
    // times, only the first one gets a row.
    template <class Config>
    void AddItems(const std::vector<Config>& records) {
        std::set<std::string> keys;
        for (const Config& record : records) {
            if (keys.insert(record.GetKey()).second) Add<DebugInfoRow>().Init(std::make_shared<Item>(record));
        }
    }
};

}  // namespace Corvex
