#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <set>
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

// Runs the micro events. A micro event is a short goal with a reward, or a temporary effect such as a discount. Several goals can
// form a chain. Two events with the same effect never run at the same time.
//
// When the player reaches a goal, the reward is granted and marked as claimed, and the next step is unlocked, all in one save.
// Popups only open after that. So players get each reward exactly once, even if the game is killed. An event doesn't expire while
// its reward is still to be granted.
class MicroEventsManager : public BaseEventsManager<MicroEvent, MicroEventSetting>, public IMicroEvents {
public:
    using Action = std::function<void()>;
    using CommandEnumerator = CommandLibrary::CommandEnumerator;
    using Goals = std::vector<MicroEvent::Goal>;

    MicroEventsManager(int maxItems, TriggerManager& triggersManager);

    bool HasItems() const override;
    const std::vector<MicroEvent>& GetAllItems() const override;
    void ReleaseUnusedItemsAssets() override;

    Items GetActive() override { return BaseEventsManager::GetActive(); }
    const MicroEvent* GetCurrentWatermarkEvent();   // the event whose watermarks are on tiles, or null
    const MicroEvent* GetNextEvent() const override;
    void MicroEventUpdatedSignal() override { microEventUpdated(); }
    Engine::Event<> microEventUpdated;              // fires when a micro event has started

    // Chains of events. Each event has the id of the next one in chainedME.
    ChainStep GetStep(const MicroEvent& microEvent) const override;
    const MicroEvent* GetNextStepInChain(const MicroEvent& microEvent) const;
    static void FillStep(Engine::Text& text, int step, int totalSteps);

    // The info page of an event. Events with the same goal have the same page.
    static const std::vector<std::pair<MicroEvent::Goal, MicroEvent::InfoTags>>& GetInfoPages();
    static std::string GetInfoAddress(const MicroEvent& microEvent);   // empty if there is no page

    // Opens the event's popup when the player has tapped the event's button. If the player has already claimed the reward, the
    // popup has a button that ends the event and calls afterAction.
    void ShowMicroEvent(const Item& item, Placements placement, Action afterAction = {});

    // Grants the rewards of all reached goals, or only of the given kinds. Then shows them one after another.
    CommandEnumerator ShowPossibleCompleteGoals(Goals goals = {}) { return CheckCompletedGoals(std::move(goals), {}); }
    CommandEnumerator ShowPossibleCompleteGoalsExcept(Goals skipGoals) { return CheckCompletedGoals({}, std::move(skipGoals)); }
    CommandEnumerator ShowCompleteGoal(Item item, bool hasPlayerAsked);   // whether the player has tapped the event
    Engine::Event<> mapPageWanted;   // asks the menu to show the map, where a reward is waiting

protected:
    void FillActive(Items& items) override;
    bool HasButtonOnMap(const MicroEvent& microEvent) const override;
    MicroEventSetting& FindOrCreateSetting(const MicroEvent& microEvent) override;
    bool HasSetting(const MicroEvent& microEvent) const override;
    Addressable GetAddressable(const MicroEvent& microEvent) const override;

    TriggerItems MakeItemsAvailable(const OccasionFilter& matchesOccasion, const TriggerItems& madeAvailableBefore) override;
    bool CanMakeAvailable(const MicroEvent& microEvent, MicroEventSetting& setting, bool areAllPlacesFree) override;
    bool IsReadyToShow(const MicroEvent& microEvent) override;
    bool IsUnreadMessage(const Item& item) const override;
    void StartOrRemind(const Item& item, Placements placement, CommandLibrary::CommandList& itemsCommands,
                         std::vector<std::shared_ptr<const MicroEvent>>& startingItems, int freePlaces) override;
    CommandLibrary::CommandDelegate ShowItemPopup(const MicroEvent& microEvent, const PopupData& data) override;

private:
    static constexpr int maxChainLength = 100;   // prevents endless loops if a chain leads back to itself
    struct ReachedGoal;

    const MicroEvent* GetPreviousStep(const MicroEvent& microEvent) const;
    void LockStepsOfRestartingChains();
    void LockStepsAfter(const MicroEvent& firstStep);
    void StartArtChecks();
    int CountPlacesForIcons(const TriggerItems& startingSoon);
    void AddWaitingEvents(TriggerItems& items, const OccasionFilter& matchesOccasion);
    bool HasEffectOfActive(const MicroEvent& microEvent);
    bool IsUnlocked(const MicroEvent& microEvent) const;
    bool ArePicturesOnDevice(const MicroEvent& microEvent);
    std::set<std::string> GetArtWithButton();
    bool IsCached(const std::string& skin);
    bool CanStart(const MicroEvent& microEvent, int freePlaces,
                  const std::vector<std::shared_ptr<const MicroEvent>>& startingItems);
    CommandEnumerator Activate(Item item, Placements placement);
    CommandEnumerator StartWithWidget(Item item, Placements placement);
    CommandEnumerator Show(Item item, Placements placement, Action afterAction);

    // The following functions handle reached goals. They are implemented in MicroEventGoals.cpp.
    CommandEnumerator CheckCompletedGoals(Goals goals, Goals skipGoals);
    std::shared_ptr<ReachedGoal> GrantIfReached(const Item& item);   // null if there is nothing to grant
    void UnlockNextStep(const Item& finishedStep);
    void GrantReward(ReachedGoal& reachedGoal);
    int GetOrStartChainRun(const MicroEvent& microEvent);
    bool TryRepeatChain(const MicroEvent& lastStep);
    std::vector<const MicroEvent*> GetStepsUntil(const MicroEvent& lastStep) const;
    void EndChainAnnouncement(const MicroEvent& lastStep);
    CommandEnumerator ShowReachedGoal(std::shared_ptr<ReachedGoal> reachedGoal);
    CommandEnumerator ShowReward(std::shared_ptr<ReachedGoal> reachedGoal);
    CommandEnumerator ShowRewardOnMap(std::shared_ptr<ReachedGoal> reachedGoal);
    CommandEnumerator MoveToMapPage();
    CommandEnumerator ShowNextStep(std::string id);
    TriggerItems FindNextStep(const std::string& id);

    std::shared_ptr<const MicroEvent> currentWatermarkEvent;
};

}  // namespace Corvex
