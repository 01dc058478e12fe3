#pragma once

#include <functional>
#include <optional>
#include <vector>

#include "engine/animation/Animator.h"
#include "engine/graphics/Image.h"
#include "engine/text/Text.h"
#include "game/foundation/commands/CommandQueue.h"
#include "game/words/BoostTypes.h"

namespace Corvex::Zuzivaz {

struct ComboCounterResult;

// Shows the multiplier of the score, and a ring that drains until the multiplier is lost. ComboCounterModel decides both.
//
// The ring and the button with the multiplier have separate queues. A new match stops the ring's current animation at once,
// but the button shows every change of the multiplier, one after another.
class ComboCounterView : public Engine::Component {
public:
    using Boosts = std::vector<BoostTypes>;   // boosters that are active in the level

    static inline Engine::Event<> comboAnimationEnded;   // raised when the combo is over, and when the counter is reset

    void ResetComboCounter(std::optional<Boosts> newBoosts = {});   // `newBoosts` is only passed at the start of a level
    void UpdateComboCounter(const ComboCounterResult& result, bool includeSound, float volume);
    void SetOneMultiplierBack();
    void ClearAssets() { comboButtonsSprites.clear(); }

    void PlayLuckyStreakAnimation(std::function<void()> callback);   // only calls `callback` if the level has no lucky streak
    void BoostAnimationIncrease(int multiplier);                     // called by the animation of the lucky streak

    bool isPaused = false;           // stops all animations
    bool isFallDownPaused = false;   // keeps the ring from draining

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void OnUpdate() override;

private:
    bool HasLuckyStreak() const;
    int GetLowestMultiplier() const { return HasLuckyStreak() ? 4 : 1; }
    Engine::SpriteRef GetButton(int multiplier) const;
    void ShowMultiplier(int multiplier);
    void SetFill(float fill);
    void OnExpired(int lostMultiplier);
    void AnimateMultiplierChange(int newMultiplier, double delay);

    Engine::Handle<Engine::Image> comboGraphic;   // the ring
    Engine::Handle<Engine::Image> glowLine;       // glow at the moving end of the ring
    Engine::Handle<Engine::Image> comboEffect;    // turns behind the button while the multiplier is above 1
    Engine::Handle<Engine::Text> comboText;
    std::vector<Engine::SpriteRef> comboButtonsSprites;
    Engine::Handle<Engine::Transform> comboButtonParent;
    Engine::Handle<Engine::Image> currentButton, nextButton;   // nextButton fades in over currentButton when the multiplier changes
    Engine::Handle<Engine::Animator> comboBoostAnimator;

    Boosts boosts;
    std::optional<CommandLibrary::CommandQueue> ringQueue;   // empty before the first match
    CommandLibrary::CommandQueue buttonQueue;
    int lastMultiplier = 1;
};

}  // namespace Corvex::Zuzivaz
