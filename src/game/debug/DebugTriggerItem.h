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

// An offer or a micro event. A tester starts it as if a trigger had fired, and for as long as the record says: a record
// without an end is given one, in the document of this moment.
template <class Config, class Setting>
class DebugTriggerItem : public BaseInfoItem {
public:
    using Manager = BaseEventsManager<Config, Setting>;
    using Records = std::vector<Config>;

    explicit DebugTriggerItem(const Config& record) : record(GetConfiguration().Keep(record)) {}

    State GetState() override {
        Setting& setting = GetSetting(*record);
        const bool hasBegun = setting.ActivatedBefore(), isInactiveVariant = GetManager().HadAnotherVariant(*record);
        State state = {.name = record->GetKey() + ' ' + record->id, .isActive = setting.IsActive(*record)};
        if (hasBegun && HasOtherVariants()) state.name += "\tActivated";
        state.color =
            isInactiveVariant || !record->FitsSegmentation(true) ? InvalidSegmentationColor : GetFittingColor(*record, setting);
        state.info = isInactiveVariant ? "Config:\n- Has other variant activated\n" : "Config:\n";
        state.info += fmt::format("- id: {}\n- variant id: {}\n- name: {}\n", record->numericId, record->variantId, record->id);
        state.info += DescribeRecord(*record, setting);
        state.info += fmt::format("Settings:\n- isActive: {}\n- isAssigned: {}\n- isAvailable: {}\n", ToWord(*state.isActive),
                                  ToWord(setting.IsAssigned()), ToWord(setting.IsAvailable()));
        state.info += DescribeSetting(setting) + DescribeTimes(*record, setting);
        state.info += fmt::format("- onlyOnce?: {}, alreadyShown?: {}\n",
                                  ToWord(record->cooldown && record->cooldown->onlyOnce == true), ToWord(hasBegun));
        state.info += DescribeRest(*record, setting);
        return state;
    }

    bool Activate() override {
        if (!record->IsValid()) {
            Engine::Log::Error("{} {} is not valid", GetKind(), record->id);
            return false;
        }
        MakeRoom();
        SetDuration();
        GetManager().GetSetting(*record).MakeAvailable();
        Setting& setting = GetManager().GetSetting(*record);   // which now has all that an available one needs
        setting.Activate(*record, Placements::DebugMenu, "Forced");
        setting.UpdateConfigurable(*record);
        Show({record, &setting});
        return true;
    }

    void Deactivate() override { End(*record); }

protected:
    virtual Manager& GetManager() const = 0;
    virtual Setting& GetSetting(const Config& of) const = 0;   // as it is: the manager assigns each that it looks at
    virtual Records& GetRecords() const = 0;
    virtual const char* GetKind() const = 0;
    virtual void Show(const typename Manager::Item& item) const = 0;
    virtual bool TakesRoom(const Config&) const { return true; }   // beside the others that run

    virtual Engine::Color GetFittingColor(const Config&, Setting&) const { return ValidSegmentationColor; }
    virtual std::string DescribeRecord(const Config& record, const Setting& setting) const = 0;
    virtual std::string DescribeSetting(const Setting&) const { return {}; }
    virtual std::string DescribeRest(const Config& record, const Setting& setting) const = 0;

private:
    static constexpr std::int64_t defaultDuration = 300'000;   // milliseconds

    bool HasOtherVariants() const {
        return std::ranges::any_of(GetRecords(), [this](const Config& other) {
            return other.numericId == record->numericId && other.variantId != record->variantId;
        });
    }

    // The second one that runs has to go.
    void MakeRoom() {
        std::vector<const Config*> others;
        for (const Config& other : GetRecords()) {
            if (other.GetKey() != record->GetKey() && TakesRoom(other) && GetSetting(other).IsActive(other)) {
                others.push_back(&other);
            }
        }
        if (TakesRoom(*record) && others.size() >= 2) End(*others[1]);
    }

    void End(const Config& ended) {
        GetSetting(ended).Reset();
        GetManager().ReleaseUnusedItemsAssets();
    }

    void SetDuration() {
        const auto [start, end] = record->GetTimestamps({});
        const std::int64_t scheduled = end < CorvexConfigurable::never ? end - start : defaultDuration;
        for (Config& each : GetRecords()) {
            if (each.GetKey() == record->GetKey()) each.end.durationInMs = each.end.durationInMs.value_or(scheduled);
        }
    }

    std::shared_ptr<const Config> record;
};

// Of two records with one key, the first has a row.
template <class Item>
class DebugTriggerItemsTab : public DebugListTab {
protected:
    template <class Config>
    void AddItems(const std::vector<Config>& records) {
        std::set<std::string> keys;
        for (const Config& record : records) {
            if (keys.insert(record.GetKey()).second) Add<DebugInfoRow>().Init(std::make_shared<Item>(record));
        }
    }
};

}  // namespace Corvex
