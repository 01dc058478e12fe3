#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "engine/core/Event.h"
#include "game/config/liveops/MicroEvent.h"
#include "game/events/BaseEventsManager.h"
#include "game/state/ports/ITriggers.h"

namespace Engine {
class Text;
}

namespace Corvex {

// Runs the micro events: short goals with a reward, some of them steps of a chain, and bargains. At most one of each kind of
// bargain runs at a time.
//
// What a reached goal gives, that it was claimed, and what follows from it are written together, before any of it is shown.
// So a goal is paid once, whoever looks at it and whenever the game ends. One that the player has reached stays until then,
// even if its time is over.
class MicroEventsManager : public BaseEventsManager<MicroEvent, MicroEventSetting>, public IMicroEvents {
public:
    using Action = std::function<void()>;
    using CommandEnumerator = CommandLibrary::CommandEnumerator;
    using Goals = std::vector<MicroEvent::Goal>;

    MicroEventsManager(int maxItems, TriggerManager& triggersManager);

    bool AnyItemsAvailable() const override;
    const std::vector<MicroEvent>& GetItemsSource() const override;
    void ReleaseUnusedItemsAssets() override;

    Items GetActive() override { return BaseEventsManager::GetActive(); }
    const MicroEvent* GetCurrentWatermarkEvent();   // whose marks the player collects in levels
    const MicroEvent* GetFutureActiveEvent() const override;
    void MicroEventUpdatedSignal() override { microEventUpdated(); }
    Engine::Event<> microEventUpdated;              // one has begun

    // Of a chain, each record names the next.
    int GetStep(const MicroEvent& microEvent, int& total) const override;
    const MicroEvent* GetNextStepInChain(const MicroEvent& microEvent) const;
    static void FillStep(Engine::Text& text, int step, int totalSteps);

    // The page that explains an event: those with the same goal share one.
    static const std::vector<std::pair<MicroEvent::Goal, MicroEvent::InfoTags>>& GetInfoTags();
    static std::string GetInfoAddress(const MicroEvent& microEvent);   // of its art; may be empty

    // Its popup, from a button. The action follows if the event ends there.
    void ShowMicroEvent(const Item& item, Placements placement, Action forceEndAction);

    // Pays all goals that were reached, or those of some kinds, and then shows one after another.
    CommandEnumerator ShowPossibleCompleteGoals(Goals goals = {}) { return CheckCompletedGoals(std::move(goals), {}); }
    CommandEnumerator ShowPossibleCompleteGoalsExcept(Goals skipGoals) { return CheckCompletedGoals({}, std::move(skipGoals)); }
    CommandEnumerator ShowCompleteGoal(Item item, bool isAsked);   // by a tap
    Engine::Event<> mapPageWanted;                  // a reward waits there

protected:
    void FillActive(Items& items) override;
    bool ShouldCountForActive(const MicroEvent& microEvent) const override;
    MicroEventSetting& GetSettingInternal(const MicroEvent& microEvent) override;
    bool HasSetting(const MicroEvent& microEvent) const override;
    Addressable GetAddressable(const MicroEvent& microEvent) const override;

    TriggerItems MakeItemsAvailable(const Trigger& trigger, const TriggerItems& mustBeAlreadyActivated) override;
    bool CanMakeAvailable(const MicroEvent& microEvent, MicroEventSetting& setting, int itemsActivated, int limit) override;
    bool CanShowItemAdditionalCheck(const MicroEvent& microEvent) override;
    int ProcessActivation(const Item& item, Placements placement, CommandLibrary::CommandList& itemsCommands,
                          int activatedToShow, int maxAvailableToShow,
                          const std::vector<std::shared_ptr<const MicroEvent>>& justActivated) override;
    CommandLibrary::CommandDelegate ShowItemPopup(const MicroEvent& microEvent, const PopupData& data, bool forceShow) override;

private:
    static constexpr int longestChain = 100;        // or it goes round in circles
    struct PaidGoal;

    const MicroEvent* GetStepBefore(const MicroEvent& microEvent) const;
    void LockOldSteps();
    bool IsCached(const std::string& skin);
    CommandEnumerator Activate(Item item, Placements placement);
    CommandEnumerator ActivateOnMap(Item item, Placements placement);
    CommandEnumerator Show(Item item, Placements placement, bool forceShow, Action forceEndAction);

    // Goals, in MicroEventGoals.cpp
    CommandEnumerator CheckCompletedGoals(Goals goals, Goals skipGoals);
    std::shared_ptr<PaidGoal> Pay(const Item& item);   // none: there is nothing to pay
    void Grant(PaidGoal& paid, int goalRepeat);
    int GetQuestRun(const MicroEvent& microEvent) const;
    bool TryRepeatQuest(const MicroEvent& lastStep);
    CommandEnumerator ShowPaidGoal(std::shared_ptr<PaidGoal> paid);
    CommandEnumerator ShowReward(std::shared_ptr<PaidGoal> paid);
    CommandEnumerator ShowRewardOnMap(std::shared_ptr<PaidGoal> paid);
    CommandEnumerator MoveToMapPage();
    CommandEnumerator ShowNextStep(std::string id);

    std::shared_ptr<const MicroEvent> currentWatermarkEvent;
};

}  // namespace Corvex
