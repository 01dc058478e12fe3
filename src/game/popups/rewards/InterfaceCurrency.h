#pragma once

#include <map>
#include <optional>

#include "engine/animation/Animator.h"
#include "engine/graphics/Particles.h"
#include "engine/text/Text.h"
#include "game/foundation/commands/CommandQueue.h"
#include "game/foundation/commands/OnHold.h"
#include "game/widgets/buttons/Button.h"
#include "game/words/GoodType.h"

namespace Corvex {

// The currency bar: how much of one good the player has. It only shows: the player's goods have changed before.
//
// What he sees of his gold, on whichever bar, falls only when he pays. Beside a won level's gifts he sees all that he has, since
// he may spend it there; every other bar begins with what he saw last. What none has shown yet counts up, coin by coin, once it
// has flown here; all else lands with its sparkle alone.
//
// A gold bar follows the player's gold by itself. Where coins fly to it, it is authored with startWithResourceListeners
// off, and whoever lets them fly calls OnCurrencyChanged as they arrive.
class InterfaceCurrency : public Engine::Component {
public:
    // Counts up to what the player has, or to the amount that is forced, after so many seconds.
    void OnCurrencyChanged(double waitTime, bool playSound, std::optional<int> forceSetCurrency = {});
    void HardSetCurrency(int value, bool stopRunningQueue = false);   // at once; what flies to it is held instead
    void ShowAtOnce();   // what he has
    void UpdateInternalCurrencyAmount();
    [[nodiscard]] CommandLibrary::Token Hold(int amount) { return onHold.Hold(amount); }   // for this bar: others show it already
    int GetOnHold() const;
    bool IsCounting() const { return queue && queue->Any(); }
    bool IsBehind() const { return IsCounting() || GetArrived() > textCurrency; }   // or will count in a moment
    void EmitParticles(int amount) { addParticles->Emit(amount); }
    void EmitHeartParticles(int amount) {
        if (addHeartParticles) addHeartParticles->Emit(amount);
    }

    void PlayIntroAnimation();
    void PlayOutroAnimation();
    void PlayWiggleAnimation(int amountNecessaryForPurchase);   // if the player has less
    void OnEndWiggleAnimation() { isAnimating = false; }
    bool IsAnimating() const { return isAnimating; }            // it wiggles

    GoodType GetGoodType() const { return type; }
    Engine::Transform& GetArrivalPlace() const { return addParticles->GetTransform(); }   // its coin

    static inline Engine::Event<> goldTapped;   // the player wants to buy some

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
    CommandDelegate CountSteps(bool playSound);
    int GetArrived() const;   // without what is on hold
    void Follow(int amount);
    void Write(int amount);
    void ResetAddedText();
    void ActivateAddedText(int amount);

    static inline std::map<GoodType, int> seen;   // what he saw last, on whichever bar

    Engine::Handle<Engine::Text> currencyTextField, addedText;
    GoodType type = GoodType::Gold;
    Engine::Handle<UI::Button> button;                                        // may be missing
    Engine::Handle<Engine::ParticleEmitter> addParticles, addHeartParticles;  // the latter may be missing
    bool startWithResourceListeners = true;
    Engine::Handle<Engine::Animator> animatorController;                      // may be missing

    int currency = 0;       // what the player has
    int textCurrency = 0;   // what is shown
    CommandLibrary::OnHold onHold;
    std::optional<CommandLibrary::CommandQueue> queue;   // a change on its way
    Engine::Vector3 baseAddedPos = {0, 0, 0};
    Engine::RunningRoutine addedTextRoutine;
    bool isAnimating = false;
};

}  // namespace Corvex
