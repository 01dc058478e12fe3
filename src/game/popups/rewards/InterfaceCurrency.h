#pragma once

#include <map>
#include <optional>

#include "engine/animation/Animator.h"
#include "engine/graphics/Particles.h"
#include "engine/text/Text.h"
#include "game/foundation/commands/CommandQueue.h"
#include "game/foundation/commands/PendingAmount.h"
#include "game/widgets/buttons/Button.h"
#include "game/words/GoodType.h"

namespace Corvex {

// Shows how much the player has of one good, usually gold. The bar only displays the amount: the player
// already owns the goods when it counts up.
//
// Bars leave out goods that are on hold, because these are still flying to a counter. When they arrive, the bar counts
// up, unless another bar has already shown the new amount.
//
// The number only falls when the player pays, and then immediately. A bar that appears starts with the amount that the player
// last saw, even if that was on another bar. But it never includes goods that will fly to this bar later (see Hold()).
//
// Gold bars update automatically. If coins are to fly to a bar, its template sets startWithResourceListeners to false.
// The code that moves the coins must then call OnCurrencyChanged() when they arrive.
class InterfaceCurrency : public Engine::Component {
public:
    // Counts up after waitTime seconds, either to the player's amount or to newAmount.
    void OnCurrencyChanged(double waitTime, bool playSound, std::optional<int> newAmount = {});
    // Displays `value` immediately. Don't use this to leave out goods that are still flying to the bar: call Hold() for them.
    void HardSetCurrency(int value, bool stopCounting = false);
    void ShowAtOnce();   // displays the player's amount, except for goods on hold, without counting up
    void UpdateInternalCurrencyAmount();
    // While the token is held, this bar leaves out `amount`. Other bars still include it.
    [[nodiscard]] CommandLibrary::Token Hold(int amount) { return onHold.Hold(amount); }
    int GetOnHold() const;
    bool IsCounting() const { return countingUp && countingUp->Any(); }
    // True if the bar is counting up, or about to do so.
    bool IsOrWillBeCounting() const { return IsCounting() || GetArrivedAmount() > displayedNumber; }
    void EmitParticles(int amount) { addParticles->Emit(amount); }
    void EmitHeartParticles(int amount) {
        if (addHeartParticles) addHeartParticles->Emit(amount);
    }

    void PlayIntroAnimation();
    void PlayOutroAnimation();
    void PlayWiggleAnimation(int amountNecessaryForPurchase);   // does nothing if the player has enough
    void OnEndWiggleAnimation() { isAnimating = false; }
    bool IsAnimating() const { return isAnimating; }            // true during the wiggle animation

    GoodType GetGoodType() const { return type; }
    Engine::Transform& GetArrivalPlace() const { return addParticles->GetTransform(); }   // position of the bar's icon

    static inline Engine::Event<> goldTapped;   // called when the player taps a gold bar

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void OnStart() override;
    void OnEnable() override;
    void OnUpdate() override;
    void OnDisable() override { isAnimating = false; }

private:
    using CommandDelegate = CommandLibrary::CommandDelegate;

    void OnCurrencyButtonTriggered();
    CommandDelegate CountUp(bool playSound);
    CommandDelegate CountSteps(int target, bool playSound);
    // True if won coins fly to this bar. Then the code that moves them updates the bar when they arrive.
    bool IsTargetOfFlyingCoins() const { return !startWithResourceListeners; }
    int GetArrivedAmount() const;   // the player's amount without goods that are still flying to a bar
    void StartWithLastSeenNumber();
    void StoreAmount(int newAmount);
    void ShowPayment(int spent);
    void ShowNumber(int number);
    void ResetAddedText();
    void ActivateAddedText(int amount);

    static inline std::map<GoodType, int> lastSeenNumbers;   // for each good, the last amount that any bar has displayed

    Engine::Handle<Engine::Text> currencyTextField, addedText;
    GoodType type = GoodType::Gold;
    Engine::Handle<UI::Button> button;                                        // may be null
    Engine::Handle<Engine::ParticleEmitter> addParticles, addHeartParticles;  // addHeartParticles may be null
    bool startWithResourceListeners = true;
    Engine::Handle<Engine::Animator> animatorController;                      // may be null

    int ownedAmount = 0;       // what the player has, including goods on hold
    int displayedNumber = 0;
    CommandLibrary::PendingAmount onHold;
    std::optional<CommandLibrary::CommandQueue> countingUp;   // counts up; empty if the bar is idle
    Engine::Vector3 baseAddedPos = {0, 0, 0};
    Engine::RunningRoutine addedTextRoutine;
    bool isAnimating = false;
};

}  // namespace Corvex
