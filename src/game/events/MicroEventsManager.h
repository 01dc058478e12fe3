#pragma once

#include <functional>
#include <map>
#include <string>
#include <vector>

#include "engine/core/Event.h"
#include "game/config/liveops/MicroEvent.h"
#include "game/events/BaseEventsManager.h"
#include "game/state/ports/ITriggers.h"

namespace Corvex {

// Runs the micro events: short goals and sales. They are still to come; until then none is configured as far as it knows.
class MicroEventsManager : public BaseEventsManager<MicroEvent, MicroEventSetting>, public IMicroEvents {
public:
    using Action = std::function<void()>;

    MicroEventsManager(int maxItems, TriggerManager& triggersManager);

    bool AnyItemsAvailable() const override { return false; }
    const std::vector<MicroEvent>& GetItemsSource() const override;
    void ReleaseUnusedItemsAssets() override {}

    Items GetActive() override { return BaseEventsManager::GetActive(); }
    const MicroEvent* GetCurrentWatermarkEvent() { return nullptr; }   // whose marks the player collects in levels
    const MicroEvent* GetFutureActiveEvent() const override { return nullptr; }
    int GetStep(const MicroEvent& microEvent, int& total) const override { return total = 1; }
    void MicroEventUpdatedSignal() override { microEventUpdated(); }
    Engine::Event<> microEventUpdated;

    // Its popup, from a button. The action follows if the event ends there.
    void ShowMicroEvent(const Item& item, Placements placement, Action forceEndAction) {}

    // What the player has reached is shown, and given.
    CommandLibrary::CommandEnumerator ShowPossibleCompleteGoals(std::vector<MicroEvent::Goal> goals = {}) { co_return; }

protected:
    void FillActive(Items& items) override {}
    bool ShouldCountForActive(const MicroEvent& item) const override { return item.showIcon; }
    MicroEventSetting& GetSettingInternal(const MicroEvent& item) override;
    bool HasSetting(const MicroEvent& item) const override;
    Addressable GetAddressable(const MicroEvent& item) const override { return {}; }
    TriggerItems MakeItemsAvailable(const Trigger& trigger, const TriggerItems& mustBeAlreadyActivated) override {
        return {};
    }
    bool CanMakeAvailable(const MicroEvent& item, MicroEventSetting& setting, int itemsActivated, int limit) override {
        return false;
    }
    int ProcessActivation(const Item& item, Placements placement, bool closeOnPurchase, const GameState& gameState,
                          CommandLibrary::CommandList& itemsCommands, int activatedToShow, int maxAvailableToShow,
                          const std::vector<std::shared_ptr<const MicroEvent>>& justActivated) override {
        return activatedToShow;
    }
    CommandLibrary::CommandDelegate ShowItemPopup(const MicroEvent& item, const PopupData& data, bool forceShow) override;
};

}  // namespace Corvex
