#pragma once

#include <functional>
#include <optional>
#include <string>

#include "engine/scene/Component.h"
#include "game/foundation/commands/CommandDelegate.h"
#include "game/store/purchases/GoldOffer.h"
#include "game/words/GoodType.h"
#include "game/words/TileTypes.h"

namespace Corvex {

struct Product;

namespace Zuzivaz {

class LevelData;
class PowerUpLook;

// What a button of the bar knows about itself.
enum class PowerUpState {
    None = 0,
    Locked = 1,                     // the player will get to know it in a later level
    UsableInLevel = 2,
    Depleted = 4,                   // there are none left
    BlockedByFTUE = 8,              // by a tutorial, with a lock …
    BlockedByCooldown = 16,
    BlockedByFTUEWithoutUI = 32,    // … or without one
    EnableButNotReadyToUse = 64     // there is nothing to undo yet
};

constexpr PowerUpState operator|(PowerUpState a, PowerUpState b) {
    return static_cast<PowerUpState>(static_cast<int>(a) | static_cast<int>(b));
}
constexpr PowerUpState operator&(PowerUpState a, PowerUpState b) {
    return static_cast<PowerUpState>(static_cast<int>(a) & static_cast<int>(b));
}
constexpr PowerUpState operator~(PowerUpState a) { return static_cast<PowerUpState>(~static_cast<int>(a)); }

// A button for one kind of power-up: how many the player has, whether one can be used now, and what the next one costs.
// The bar decides what a tap does.
class PowerUpBase : public Engine::Component {
public:
    virtual SpecialType GetType() const = 0;
    GoodType GetGoodType() const;
    int GetIntroductionLevel() const;   // the first in which it can be used
    virtual bool HasSubMenu() const { return false; }   // it is sold in a dialog of its own
    virtual bool CallsForAttention() const { return true; }   // while few matches are left; and a level waits for its lesson

    // A level, or the offer to go on with one that was lost
    virtual void Init(const LevelData& level);
    void InitContinueMode();
    void Reset();
    virtual void SetActivated(bool active);
    void UsePowerUp();
    void SetActiveFTUEBlock(bool active, bool withUI);
    void EnableFTUEMode();              // a tutorial gives one for free
    bool IsFTUEMode() const { return isFTUEMode; }
    void Cooldown(double seconds);

    PowerUpState GetState() const { return state; }
    void SetState(PowerUpState newState);
    bool Has(PowerUpState anyOf) const { return (state & anyOf) != PowerUpState::None; }
    bool IsPadlocked() const { return Has(PowerUpState::Locked | PowerUpState::BlockedByFTUE); }   // and calls for no attention
    int GetAmount() const;              // in stock
    void SetAmount(int amount);         // shown
    void ShowStock();                   // without what is on hold

    // Shop. Each purchase within a level may be dearer than the one before.
    int GetBoughtCount() const { return boughtCount; }
    void SetBoughtCount(int count);
    std::string GetCurrentProductId() const;
    std::optional<Bundle> GetBundle() const;
    const Product* GetProduct() const;
    void UpdatePrice();
    const std::optional<GoldOffer>& GetOffer() const { return offer; }   // as its button shows it; none where none does
    static bool UseBoosterSale();       // a sale of all of them is on

    // Motion
    void Highlight(bool isHighlighted);
    void Beat();
    void Freeze(bool freeze);
    void Wobble(int repeat, std::function<void()> onComplete);
    void StopWobble();
    void RestartSuperAnimation();       // if the player has its super version

    std::string GetLocStringNotUsed() const;       // keys of texts
    std::string GetLocStringNotPossible() const;

    int continueUseCount = 0;           // in this level, by whoever offers to go on
    bool canShowAmountGO = true;

protected:
    void OnCreate() override;
    void OnUpdate() override;
    void OnDisable() override;

    void UpdateAmountCircleGO();

    Engine::Handle<PowerUpLook> look;   // on the same object

private:
    std::string GetBaseProductId() const;
    void ShowSale(bool show);
    bool IsSuper() const;
    CommandLibrary::CommandEnumerator PlayWobble(int repeat, std::function<void()> onComplete);

    PowerUpState state = PowerUpState::None;
    PowerUpState beforeFTUE = PowerUpState::None;
    int boughtCount = 0, onHold = 0;
    std::optional<GoldOffer> offer;
    bool isFTUEMode = false;
    Engine::Vector3 startSize = {1, 1, 1};
    Engine::RunningRoutine wobbleRoutine;
};

}  // namespace Zuzivaz
}  // namespace Corvex
