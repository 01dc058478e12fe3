#pragma once

#include <functional>
#include <memory>
#include <utility>
#include <vector>

#include "engine/scene/Component.h"
#include "engine/scene/Routine.h"
#include "game/foundation/commands/CommandDelegate.h"
#include "game/popups/framework/IShop.h"
#include "game/state/ports/ITriggers.h"
#include "game/words/GoodType.h"

namespace Corvex {

class CorvexOffer;
class OfferSetting;
enum class LevelEndgameState;
enum class Placements;

class MicroEventsManager : public IMicroEvents {
public:
    const MicroEvent* GetFutureActiveEvent() const override { return nullptr; }
    std::vector<ItemAndSetting> GetActive() const override { return {}; }
    const MicroEvent* GetCurrentWatermarkEvent() const { return nullptr; }   // whose marks the player collects in levels
    int GetStep(const MicroEvent& microEvent, int& total) const override { return 1; }
    void MicroEventUpdatedSignal() override {}
    CommandLibrary::CommandEnumerator ShowPossibleCompleteGoals() { co_return; }
};

class OffersManager {
public:
    using OfferAndSetting = std::pair<std::shared_ptr<const CorvexOffer>, OfferSetting*>;
    using Action = std::function<void()>;

    std::vector<OfferAndSetting> GetActiveImmidiateOffers() const { return {}; }
    Engine::Routine LoadImmediateOffer(std::shared_ptr<const CorvexOffer> offerToShow, Placements placement,
                                       GoodType specialGoodType, Action onOfferShowed, Action onBoughtAction,
                                       std::function<void(bool isBought)> onConsumed) {
        onOfferShowed();
        co_return;
    }
};

// Decides when offers and micro events appear. They are still to come.
class TriggerManager : public Engine::Component, public ITriggers, public Popup::IShop {
public:
    OffersManager& GetOffersManager() { return offersManager; }
    MicroEventsManager& GetMicroEventsManager() { return microEventsManager; }
    IMicroEvents& GetMicroEvents() override { return microEventsManager; }
    void EndItems(ItemEndReason endReason) override {}
    void RefreshAvailable() {}
    bool IsShowingPopups() const { return false; }
    void ShowBeforeGame(std::function<void()> afterAction) { afterAction(); }   // offers, then the level
    void ShowAfterAd(std::function<void()> afterAction) { afterAction(); }
    void ShowOnCloseStoreWithoutPurchase() {}

    // The moments on the level map. Each ends when what it shows has gone.
    CommandLibrary::CommandEnumerator QueueForegroundTrigger(bool withoutReminder) { co_return; }
    CommandLibrary::CommandEnumerator ShowAfterBackFromGame(LevelEndgameState levelEnd) { co_return; }
    CommandLibrary::CommandEnumerator ShowOnUnclaimableGateReached(int gateIndex) { co_return; }

    void ShowShopPopup(PopupShopReason reason, std::function<void()> afterAction) override;

private:
    MicroEventsManager microEventsManager;
    OffersManager offersManager;
};

}  // namespace Corvex
