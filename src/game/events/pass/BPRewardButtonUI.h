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

// A reward of a stage. For players with a golden ticket, the last stage has a second reward next to it: the brand reward.
class BPRewardButtonUI : public Engine::Component {
public:
    using ButtonState = BPRewardButtonState::ButtonState;

    static constexpr double UnlockAnimationDuration = 4.2;

    void UpdateUI(int newLevel, bool isOnGoldenSide, int reachedLevel, Zuzivaz::PopupBattlePassPage* newPage = nullptr);
    void SetState(ButtonState newState);
    void SetProgress(float share) const;

    int GetLevel() const { return level; }
    bool IsLastLevel() const;
    bool IsCollected() const;
    bool IsPlayingAnimation() const { return isPlayingAnimation; }
    const Engine::Handle<Engine::Button>& GetButton() const { return button; }

    void PlayClaimedAnimation(bool isBrandReward);
    void PlayShineAnimation();
    void PlayLockerUnlockAnimation();
    void PlayRewardUnlockAnimation();
    CommandLibrary::CommandDelegate LetLightReachReward() const;

    // Called by the animations.
    void OnAnimationFinish() { isPlayingAnimation = false; }
    void ShowingParticle();
    void ParticleFinish();

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void OnDisable() override { isPlayingAnimation = false; }

private:
    using Goods = std::map<GoodType, int>;

    void OnClickReceive(bool isBrandReward);
    CommandLibrary::CommandEnumerator ShowAsClaimed(bool isBrandReward);
    void ShowReward();
    void ShowDecoration() const;
    void Play(const char* animation);
    void EndAnimationLater();
    CommandLibrary::CommandEnumerator BlockPageDuringAnimation();

    Engine::Handle<Engine::Button> button, brandButton;   // brandButton is null if there can't be a brand reward
    Engine::Handle<RewardItemCreator> itemCreator, brandItemCreator;
    Engine::Handle<BPRewardButtonState> rewardButtonState, brandRewardButtonState;
    Engine::Handle<Engine::SceneObject> brandItemRoot;
    std::vector<Engine::Handle<Engine::Image>> progressImg;
    Engine::Handle<BattlePassAddressableImg> decorationImageFront, decorationImageBack;
    Engine::Handle<Engine::Animator> rewardAnimator, brandRewardAnimator;

    Engine::Handle<Zuzivaz::PopupBattlePassPage> page;
    int level = -1;   // -1 before UpdateUI()
    bool isGoldenButton = false;
    std::optional<std::pair<Goods, Goods>> shownGoods;   // goods of the reward, and of the brand reward
    bool isPlayingAnimation = false;
};

}  // namespace Corvex
