#pragma once

#include <optional>

#include "engine/animation/Animator.h"
#include "engine/graphics/Image.h"
#include "engine/text/Text.h"
#include "game/config/records/Bundle.h"
#include "game/play/popups/entry/BoosterKind.h"
#include "game/play/popups/entry/InterfaceSelectButton.h"

namespace Corvex::Zuzivaz {

// The slot of a booster in the popup before a level. It shows how many the player has, and whether the booster is selected.
// PreLevelBoosters decides what happens when the player taps the slot.
class InterfaceBoost : public Engine::Component {
public:
    enum class BoostUIState { Locked, Empty, Idle, UnlimitedUsageInTime, Selected, SelectedByClover, SelectedWithAds };

    void SetEnabled(bool enable);   // if `enable` is false, the slot shows a lock
    void ResetUI();                 // deselects the booster
    void ResetAfterPlay();
    void Select(bool isFromVideo = false);
    void Deselect();
    void SetSelectedByLuckyStreak(bool selected);
    void SetAmountAndUnlimitedTime(int newAmount, double newUnlimitedTimeLeft);
    void UpdateContent();
    void ShowGift() { boosterAdAnimator->SetTrigger("Play"); }   // shows "+1" before the check mark

    const BoosterKind& GetKind() const { return *kind; }
    BoostUIState GetState() const;
    bool IsLocked() const { return isLocked; }
    bool IsUnlimitedTime() const { return unlimitedTimeLeft > 0; }
    bool IsSelected() const { return selection->IsSelected(); }
    bool IsSelectedByLuckyStreak() const { return selectedByLuckyStreak; }
    int GetAmount() const { return amount; }
    InterfaceSelectButton& GetSelection() const { return *selection; }
    Engine::SpriteRef GetBoosterIcon() const;

    std::optional<Bundle> bundle;   // what the player buys if they have run out of this booster

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void OnEnable() override;

private:
    std::string GetAmountText() const;

    Engine::Handle<InterfaceSelectButton> selection;
    std::string type;   // BoosterKind::name
    // movingBackground is only visible if the booster comes from a video.
    Engine::Handle<Engine::SceneObject> lockGO, timeBarGo, movingBackground;
    Engine::Handle<Engine::Image> buttonImage, boosterImage, circleImage, circleContentImage;
    Engine::Handle<Engine::Text> unlockLevelText, circleAmountText, timeLeftText;
    Engine::SpriteRef boosterIcon, superBoosterIcon;   // superBoosterIcon may be null
    Engine::Handle<Engine::Animator> boosterAdAnimator;

    const BoosterKind* kind = nullptr;
    int amount = 0;
    double unlimitedTimeLeft = 0;   // seconds
    bool isLocked = false;
    bool selectedByLuckyStreak = false;
};

}  // namespace Corvex::Zuzivaz
