#pragma once

#include <optional>

#include "engine/animation/Animator.h"
#include "engine/graphics/Image.h"
#include "engine/text/Text.h"
#include "game/config/records/Bundle.h"
#include "game/play/popups/entry/BoosterKind.h"
#include "game/play/popups/entry/InterfaceSelectButton.h"

namespace Corvex::Zuzivaz {

// The slot of one booster before a level. It shows what the player has of it, and whether he takes it along; who opens it
// decides what a tap does.
class InterfaceBoost : public Engine::Component {
public:
    enum class BoostUIState { Locked, Empty, Idle, UnlimitedUsageInTime, Selected, SelectedByClover, SelectedWithAds };

    void SetEnabled(bool enable);   // or it shows its lock
    void ResetUI();                 // nothing is chosen
    void ResetAfterPlay();
    void SetSelected(bool selected, bool selectedWithAds);
    void SetSelectedByLuckyStreak(bool selected);
    void SetAmountAndUnlimitedTime(int newAmount, double newUnlimitedTimeLeft);
    void UpdateContent();
    void ShowGift() { boosterAdAnimator->SetTrigger("Play"); }   // a "+1", before the checkmark

    const BoosterKind& GetKind() const { return *kind; }
    BoostUIState GetState() const;
    bool IsLocked() const { return isLocked; }
    bool IsUnlimitedTime() const { return unlimitedTimeLeft > 0; }
    bool IsSelected() const { return selection->IsSelected(); }
    bool IsSelectedByLuckyStreak() const { return selectedByLuckyStreak; }
    int GetAmount() const { return amount; }
    InterfaceSelectButton& GetSelection() const { return *selection; }
    Engine::SpriteRef GetBoosterIcon() const;

    std::optional<Bundle> bundle;   // that sells it

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void OnEnable() override;
    void OnUpdate() override;

private:
    Engine::Handle<InterfaceSelectButton> selection;
    std::string type;                                   // the kind's name
    Engine::Handle<Engine::SceneObject> lockGO, timeBarGo, movingBackground;   // which goes with a video
    Engine::Handle<Engine::Image> buttonImage, boosterImage, circleImage, circleContentImage;
    Engine::Handle<Engine::Text> unlockLevelText, circleAmountText, timeLeftText;
    Engine::SpriteRef boosterIcon, superBoosterIcon;    // the latter may be missing
    Engine::Handle<Engine::Animator> boosterAdAnimator;

    const BoosterKind* kind = nullptr;
    int amount = 0, onHold = 0;
    double unlimitedTimeLeft = 0;   // seconds
    bool isLocked = false;
    bool selectedByLuckyStreak = false;
};

}  // namespace Corvex::Zuzivaz
