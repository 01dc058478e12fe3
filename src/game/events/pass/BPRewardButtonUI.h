#pragma once

#include <map>
#include <optional>
#include <vector>

#include "engine/animation/Animator.h"
#include "engine/ui/Button.h"
#include "game/events/pass/BPRewardButtonState.h"
#include "game/events/pass/BattlePassAddressableImg.h"
#include "game/popups/rewards/RewardItemCreator.h"

namespace Corvex {

namespace Zuzivaz {
class PopupBattlePassPage;
}

// One reward of a stage. That of the last stage for ticket holders has a second one beside it, the brand reward.
class BPRewardButtonUI : public Engine::Component {
public:
    using ButtonState = BPRewardButtonState::ButtonState;

    static constexpr double UnlockAnimationDuration = 4.2;

    void InitUI(int newLevel, bool isGolden, int currentLevel, Zuzivaz::PopupBattlePassPage* newPage = nullptr);
    void SetState(ButtonState newState);
    void SetProgress(float share) const;

    int GetLevel() const { return level; }
    bool IsLastLevel() const;
    bool IsCollected() const;
    bool IsPlayingAnimation() const { return isPlayingAnimation; }
    const Engine::Handle<Engine::Button>& GetButton() const { return button; }

    void PlayClaimedAnimation(bool isBrand);
    void PlayShineAnimation();
    void PlayLockerUnlockAnimation();
    void PlayRewardUnlockAnimation();
    CommandLibrary::CommandDelegate PlayFillProgressBarAnimation() const;

    // Called by its animations.
    void OnAnimationFinish() { isPlayingAnimation = false; }
    void ShowingParticle();
    void ParticleFinish();

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void OnDisable() override { isPlayingAnimation = false; }

private:
    using Goods = std::map<GoodType, int>;

    void OnClickReceive(bool isBrand);
    CommandLibrary::CommandEnumerator ShowReceived(bool isBrand);
    void ShowReward();
    void ShowDecoration() const;
    void Play(const char* state, bool withBrand);
    void EndAnimationLater();
    CommandLibrary::CommandEnumerator HoldPage();   // until it is over

    Engine::Handle<Engine::Button> button, brandButton;   // the second is missing where no brand reward can be
    Engine::Handle<RewardItemCreator> itemCreator, brandItemCreator;
    Engine::Handle<BPRewardButtonState> rewardButtonState, brandRewardButtonState;
    Engine::Handle<Engine::SceneObject> brandItemRoot;
    std::vector<Engine::Handle<Engine::Image>> progressImg;
    Engine::Handle<BattlePassAddressableImg> decorationImageFront, decorationImageBack;
    Engine::Handle<Engine::Animator> rewardAnimator, brandRewardAnimator;

    Engine::Handle<Zuzivaz::PopupBattlePassPage> page;
    int level = -1;                 // -1: not filled yet
    bool isGoldenButton = false;
    std::optional<std::pair<Goods, Goods>> shownGoods;   // and those of the brand reward
    bool isPlayingAnimation = false;
};

}  // namespace Corvex
