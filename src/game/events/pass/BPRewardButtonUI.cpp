#include "game/events/pass/BPRewardButtonUI.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/events/BattlePassManager.h"
#include "game/events/pass/PopupBattlePassPage.h"
#include "game/foundation/commands/Commands.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/popups/framework/PopupManager.h"
#include "game/popups/rewards/PopupRewardsFly.h"
#include "game/state/events/BattlePassSetting.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserProgress.h"

namespace Corvex {

using CommandLibrary::CommandDelegate;
using CommandLibrary::CommandEnumerator;
using CommandLibrary::Commands;
using enum BattlePassAddressableImgType;

REGISTER_COMPONENT(BPRewardButtonUI)

namespace {

BattlePassSetting& GetPass() { return GetPlayer().GetProgress().GetEvent<BattlePassSetting>(); }
const std::string& GetShadowColor() { return BattlePassManager::GetBPConfig()->itemShadowColorHex; }

constexpr double fillDuration = 0.5;
constexpr double pauseAfterClaim = 0.3;   // before the player can tap the page again

// Shows what the player gets: a single good, or a gift box with several goods. Shows nothing if there is no reward. The brand
// reward is the second one in the last stage of the city pass, and has its own box.
void ShowGoods(RewardItemCreator& item, const std::map<GoodType, int>& goods, bool isBrandReward) {
    item.GetObject().SetActive(!goods.empty());
    if (goods.empty()) return;
    if (goods.size() > 1) return item.CreateBox(isBrandReward, GetShadowColor());
    const auto [type, amount] = *goods.begin();
    item.CreateReward(type, amount, {.alwaysShowAmount = true, .preText = "x", .shadowColor = GetShadowColor()});
}

}  // namespace

void BPRewardButtonUI::Describe(Engine::Fields& fields) {
    LIST_FIELDS(fields, button, brandButton, itemCreator, brandItemCreator, rewardButtonState, brandRewardButtonState,
                brandItemRoot, progressImg, decorationImageFront, decorationImageBack, rewardAnimator, brandRewardAnimator);
}

void BPRewardButtonUI::OnCreate() {
    button->clicked.Add(*this, [this] { OnClickReceive(false); });
    if (brandButton) brandButton->clicked.Add(*this, [this] { OnClickReceive(true); });
    BattlePassManager::GetInstance()->onGoldenActivePopupClose.Add(this, &BPRewardButtonUI::PlayLockerUnlockAnimation);
}

bool BPRewardButtonUI::IsLastLevel() const { return level == BattlePassManager::GetInstance()->GetBPMaxLevel(); }

bool BPRewardButtonUI::IsCollected() const {
    return isGoldenButton ? GetPass().IsPaidRewardCollected(level) : GetPass().IsFreeRewardCollected(level);
}

// --- Showing the reward

// Each stage of the city pass has a free reward, and a golden one for players who have bought the golden ticket. Shows one of them.
// `reachedLevel` is the stage up to which the page shows the player's progress. The player may already be further, because the page
// animates new progress later. `newPage` is the page that shows the reward. Only the first call needs it.
void BPRewardButtonUI::UpdateUI(int newLevel, bool isOnGoldenSide, int reachedLevel, Zuzivaz::PopupBattlePassPage* newPage) {
    if (newPage) page = newPage;
    if (!BattlePassManager::GetBPConfig()) return;   // no city pass is running
    level = newLevel;
    isGoldenButton = isOnGoldenSide;
    ShowReward();

    const bool needsTicket = isOnGoldenSide && !GetPass().IsGolden();
    const auto getState = [&](bool isClaimed) {
        if (needsTicket) return ButtonState::Locked;
        if (reachedLevel < level) return ButtonState::None;
        return isClaimed ? ButtonState::Claimed : ButtonState::Claimable;
    };
    rewardButtonState->Show(getState(IsCollected()));
    if (!brandItemRoot) return;
    // The last stage can have a second golden reward, the brand reward.
    brandItemRoot->SetActive(IsLastLevel() && GetPass().GetBrandReward());
    if (brandItemRoot->IsActiveSelf()) brandRewardButtonState->Show(getState(GetPass().HasCollectedBrandReward()));
}

// Shows what the player gets in this stage of the city pass. The last stage has a second golden reward, the brand reward.
void BPRewardButtonUI::ShowReward() {
    const auto getGoods = [](const std::optional<Bundle>& reward) { return reward ? reward->goods : Goods(); };
    const bool hasBrand = brandItemRoot && IsLastLevel();
    const Goods usualGoods = getGoods(GetPass().GetBundleAtLevel(level, isGoldenButton));
    const Goods brandGoods = getGoods(hasBrand ? GetPass().GetBrandReward() : std::nullopt);
    const std::pair newGoods(usualGoods, brandGoods);
    if (shownGoods == newGoods) return;   // don't create the same pictures again
    shownGoods = newGoods;
    ShowGoods(*itemCreator, usualGoods, /*isBrandReward=*/false);
    if (hasBrand) ShowGoods(*brandItemCreator, brandGoods, /*isBrandReward=*/true);
    ShowDecoration();
}

// With some skins of the city pass, the decorations below the free and the golden rewards change sides from stage to stage.
void BPRewardButtonUI::ShowDecoration() const {
    if (!decorationImageFront || !BattlePassManager::GetInstance()->HasAddressableKey(UnderButtonImgSwitchable)) return;
    const bool areSidesSwapped = level % 2 == 0;
    const bool looksGolden = isGoldenButton != areSidesSwapped;
    decorationImageFront->SetSprite(looksGolden ? UnderButtonImgGold : UnderButtonImgFree);
    decorationImageBack->SetSprite(looksGolden ? UnderButtonImgGoldBack : UnderButtonImgFreeBack);
}

// Shows a reward of the city pass as locked, claimable or claimed, whatever the player's progress is. UpdateUI() shows the real
// state.
void BPRewardButtonUI::SetState(ButtonState newState) {
    rewardButtonState->Show(newState);
    const bool hasBrandReward = brandItemRoot && IsLastLevel();   // a second reward, which only the last stage has
    if (!hasBrandReward) return;
    // Don't show the brand reward as claimable. The player claims the two rewards separately, so they may already have it.
    brandRewardButtonState->Show(newState == ButtonState::Claimable ? ButtonState::None : newState);
}

void BPRewardButtonUI::SetProgress(float share) const {
    for (const auto& image : progressImg) image->SetFillAmount(share);
}

// --- Claiming the reward

// Called when the player taps a reward of the city pass. Gives them the reward if they have reached it. The last stage has two
// golden rewards. `isBrandReward` is true if the player has tapped the second one.
void BPRewardButtonUI::OnClickReceive(bool isBrandReward) {
    const bool isClaimed = isBrandReward ? GetPass().HasCollectedBrandReward() : IsCollected();
    if (isClaimed) return;
    const auto& tappedButton = (isBrandReward ? brandButton : button)->GetObject();   // the reward flies from there to its counter
    // ReceiveReward() returns false if the player can't have the reward yet. In that case, it tells them what they would get, or
    // offers them the golden ticket.
    const bool isGranted = BattlePassManager::GetInstance()->ReceiveReward(level, isGoldenButton, isBrandReward, tappedButton);
    if (isGranted) Commands::RunOn(ShowAsClaimed(isBrandReward), *page);
}

// Called when the player has claimed a reward of the city pass. The page doesn't accept taps until the animation has ended and the
// reward has flown to its counter. `isBrandReward` is true for the second golden reward, which only the last stage has.
CommandEnumerator BPRewardButtonUI::ShowAsClaimed(bool isBrandReward) {
    const auto inputBlock = page->HoldInput();   // until the end of this function
    UpdateUI(level, isGoldenButton, BattlePassManager::GetInstance()->GetCurrentLevel());
    PlayClaimedAnimation(isBrandReward);
    co_yield Commands::WaitWhile([self = Engine::Handle(this)] {
        const bool isAnimating = self && self->isPlayingAnimation;
        return isAnimating || Popup::PopupManager::GetInstance().GetPopup<Zuzivaz::PopupRewardsFly>();
    });
    co_yield Commands::WaitForSeconds(pauseAfterClaim);
}

// --- Animations

// Plays an animation of the reward. The last stage has a second golden reward next to it, the "brand reward", which plays the same
// animation.
void BPRewardButtonUI::Play(const char* animation) {
    isPlayingAnimation = true;
    rewardAnimator->Play(animation);
    if (brandRewardAnimator && IsLastLevel()) brandRewardAnimator->Play(animation);
}

// Ends `isPlayingAnimation` after UnlockAnimationDuration, in case the animation doesn't call OnAnimationFinish().
void BPRewardButtonUI::EndAnimationLater() {
    Commands::RunOn(Commands::Delayed(UnlockAnimationDuration, [this] { isPlayingAnimation = false; }), *this);
}

// Shows that the player has claimed the reward. `isBrandReward` is true for the second golden reward, which only the last stage
// has.
void BPRewardButtonUI::PlayClaimedAnimation(bool isBrandReward) {
    if (!GetObject().IsActive()) return;
    isPlayingAnimation = true;
    const bool hasOwnAnimator = isBrandReward && brandRewardAnimator;
    const auto& claimedAnimator = hasOwnAnimator ? brandRewardAnimator : rewardAnimator;
    claimedAnimator->Play("RewardClaimed");
    EndAnimationLater();
}

void BPRewardButtonUI::PlayShineAnimation() {
    if (isPlayingAnimation || !GetObject().IsActive()) return;
    rewardAnimator->Play("RewardShine");
    if (brandRewardAnimator && IsLastLevel()) brandRewardAnimator->Play("RewardShine");
}

// Called when the player has bought the golden ticket: opens the lock of a golden reward. If the player has reached its stage, the
// light also moves from the path to the reward.
void BPRewardButtonUI::PlayLockerUnlockAnimation() {
    if (!isGoldenButton || !GetObject().IsActive()) return;
    UpdateUI(level, isGoldenButton, BattlePassManager::GetInstance()->GetCurrentLevel());
    Play("RewardLockerUnlock");
    EndAnimationLater();
    Commands::RunOn(BlockPageDuringAnimation(), *page);
    if (level <= BattlePassManager::GetInstance()->GetCurrentLevel()) Commands::RunOn(LetLightReachReward(), *this);
}

CommandEnumerator BPRewardButtonUI::BlockPageDuringAnimation() {
    const auto inputBlock = page->HoldInput();
    co_yield Commands::WaitWhile([this] { return isPlayingAnimation; });
}

void BPRewardButtonUI::PlayRewardUnlockAnimation() {
    if (!GetObject().IsActive()) return;
    Play("RewardUnlock");
    EndAnimationLater();
}

// The path through the stages is lit as far as the player has come. Lets the light move from there to the reward.
CommandDelegate BPRewardButtonUI::LetLightReachReward() const {
    return Commands::Duration([this](double share) { SetProgress(static_cast<float>(share)); }, fillDuration);
}

// While the reward's particles fly, the top of the page is drawn above them.
void BPRewardButtonUI::ShowingParticle() {
    if (page) page->SetTopCanvas(true);
}
void BPRewardButtonUI::ParticleFinish() {
    if (page) page->SetTopCanvas(false);
}

}  // namespace Corvex
