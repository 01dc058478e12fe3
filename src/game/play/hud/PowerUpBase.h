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

// State of a power-up's button. Several flags can be set at the same time.
enum class PowerUpState {
    None = 0,
    Locked = 1,   // can only be used in later levels
    UsableInLevel = 2,
    Depleted = 4,        // the player has none left
    BlockedByFTUE = 8,   // blocked by a tutorial, and shown with a lock
    BlockedByCooldown = 16,
    BlockedByFTUEWithoutLock = 32,   // blocked by a tutorial, but shown as usual
    NothingToUndo = 64               // the power-up is undo, and there is no match to undo
};

constexpr PowerUpState operator|(PowerUpState a, PowerUpState b) {
    return static_cast<PowerUpState>(static_cast<int>(a) | static_cast<int>(b));
}
constexpr PowerUpState operator&(PowerUpState a, PowerUpState b) {
    return static_cast<PowerUpState>(static_cast<int>(a) & static_cast<int>(b));
}
constexpr PowerUpState operator~(PowerUpState a) { return static_cast<PowerUpState>(~static_cast<int>(a)); }

// The button of a power-up. It shows how many the player has, whether the power-up can be used now, and the price.
// PowerUpManager decides what happens when the player taps the button.
class PowerUpBase : public Engine::Component {
public:
    virtual SpecialType GetType() const = 0;
    GoodType GetGoodType() const;
    int GetIntroductionLevel() const;   // first level in which the power-up can be used
    virtual bool IsSoldInDialog() const { return false; }   // true if the power-up is sold in a dialog of its own
    // Whether the button is animated while few matches are left. If this returns true, the start of a level also waits for the
    // tutorial about this power-up.
    virtual bool CallsForAttention() const { return true; }

    // --- Level
    virtual void Init(const LevelData& level);
    void InitContinueMode();
    void Reset();
    virtual void SetActivated(bool active);
    void UsePowerUp();
    void SetActiveFTUEBlock(bool active, bool withLock);
    void EnableFTUEMode();   // a tutorial lets the player use the power-up for free
    bool IsFTUEMode() const { return isFTUEMode; }
    void Cooldown(double seconds);

    PowerUpState GetState() const { return state; }
    void SetState(PowerUpState newState);
    bool Has(PowerUpState anyOf) const { return (state & anyOf) != PowerUpState::None; }
    bool IsPadlocked() const { return Has(PowerUpState::Locked | PowerUpState::BlockedByFTUE); }   // the button shows a lock
    int GetAmount() const;        // how many the player owns
    void SetAmount(int amount);   // only changes the displayed amount
    void ShowStock();             // displays how many the player owns, except those that are still flying to the button

    // --- Shop. The price may rise with each purchase in the same level.
    int GetBoughtCount() const { return boughtCount; }
    void SetBoughtCount(int count);
    std::string GetCurrentProductId() const;
    std::optional<Bundle> GetBundle() const;
    const Product* GetProduct() const;
    void UpdatePrice();
    // The offer that the button displays. Empty if the button shows no price.
    const std::optional<GoldOffer>& GetOffer() const { return offer; }
    static bool IsBoosterSaleRunning();   // a sale of all power-ups

    // --- Animations
    void Highlight(bool isHighlighted);
    void Beat();
    void Freeze(bool freeze);
    void Wobble(int repeat, std::function<void()> onComplete);
    void StopWobble();
    void RestartSuperAnimation();   // does nothing unless the player has the super version of the power-up

    // Text keys of the messages that explain why the power-up can't be used.
    std::string GetLocStringNotUsed() const;
    std::string GetLocStringNotPossible() const;

    int continueUseCount = 0;   // how often the player has used this power-up to continue the current level

protected:
    void OnCreate() override;
    void OnUpdate() override;
    void OnDisable() override;

    void UpdateAmountCircleGO();

    Engine::Handle<PowerUpLook> look;   // component of the same object

private:
    std::string GetBaseProductId() const;
    void UpdateFrames();
    void ShowSale(bool show);
    bool IsCheaperThanUsual() const;
    bool IsSuper() const;
    CommandLibrary::CommandEnumerator PlayWobble(int repeat, std::function<void()> onComplete);

    PowerUpState state = PowerUpState::None;
    PowerUpState beforeFTUE = PowerUpState::None;
    int boughtCount = 0, hiddenAmount = 0;
    std::optional<GoldOffer> offer;
    bool isFTUEMode = false;
    Engine::Vector3 startSize = {1, 1, 1};
    Engine::RunningRoutine wobbleRoutine;
};

}  // namespace Zuzivaz
}  // namespace Corvex
