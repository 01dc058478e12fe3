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

// Shows the score's multiplier and, as a ring that drains, how long it still holds. The board's counter decides both.
//
// The ring and the button have a queue each: a new match drops the ring's old movement at once, but each change of the
// multiplier is seen.
class ComboCounterView : public Engine::Component {
public:
    using Boosts = std::vector<BoostTypes>;   // of the level

    static inline Engine::Event<> comboAnimationEnded;   // the combo is over, or the level

    void ResetComboCounter(std::optional<Boosts> newBoosts = {});   // with them, a level starts
    void UpdateComboCounter(const ComboCounterResult& result, bool includeSound, float volume);
    void SetOneMultiplierBack();
    void ClearAssets() { comboButtonsSprites.clear(); }

    void PlayPossibleAnimation(std::function<void()> callback);   // of a lucky streak, if the level has one
    void BoostAnimationIncrease(int multiplier);                  // called by that animation

    bool isPaused = false;           // all of it stands still
    bool isFallDownPaused = false;   // the ring stays full

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void OnUpdate() override;

private:
    bool HasLuckyStreak() const;
    int GetFloor() const { return HasLuckyStreak() ? 4 : 1; }
    Engine::SpriteRef GetButton(int multiplier) const;
    void ShowMultiplier(int multiplier);
    void SetFill(float fill);
    void OnExpired(int multiplier);
    void EnqueueComboButtonEffect(int newMultiplier, double delay);

    Engine::Handle<Engine::Image> comboGraphic;   // the ring …
    Engine::Handle<Engine::Image> glowLine;       // … and the glow at its moving edge
    Engine::Handle<Engine::Image> comboEffect;    // turns behind the button from x2 on
    Engine::Handle<Engine::Text> comboText;
    std::vector<Engine::SpriteRef> comboButtonsSprites;
    Engine::Handle<Engine::Transform> comboButtonParent;
    Engine::Handle<Engine::Image> comboButton1, comboButton2;   // the second fades in over the first
    Engine::Handle<Engine::Animator> comboBoostAnimator;

    Boosts boosts;
    std::optional<CommandLibrary::CommandQueue> queue;   // of the ring: none before the first match
    CommandLibrary::CommandQueue queuePersistent;        // of the button
    int lastMultiplier = 1;
};

}  // namespace Corvex::Zuzivaz
