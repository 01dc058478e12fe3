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

}  // namespace

void BPRewardButtonUI::Describe(Engine::Fields& fields) {
    AUTHORED(fields, button, brandButton, itemCreator, brandItemCreator, rewardButtonState, brandRewardButtonState, brandItemRoot,
             progressImg, decorationImageFront, decorationImageBack, rewardAnimator, brandRewardAnimator);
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

// Shows the reward of stage `newLevel`. Golden rewards are locked until the player has the golden ticket. `reachedLevel` is the
// last stage that looks reached. The player may have come further, if the page hasn't animated that yet. `newPage` is only needed
// in the first call.
void BPRewardButtonUI::UpdateUI(int newLevel, bool isOnGoldenSide, int reachedLevel, Zuzivaz::PopupBattlePassPage* newPage) {
    if (newPage) page = newPage;
    if (!BattlePassManager::GetBPConfig()) return;
    level = newLevel;
    isGoldenButton = isOnGoldenSide;
    ShowReward();

    const bool isLocked = isOnGoldenSide && !GetPass().IsGolden();
    const auto getState = [&](bool isClaimed) {
        if (isLocked) return ButtonState::Locked;
        if (reachedLevel < level) return ButtonState::None;
        return isClaimed ? ButtonState::Claimed : ButtonState::Claimable;
    };
    rewardButtonState->Show(getState(IsCollected()));
    if (!brandItemRoot) return;
    brandItemRoot->SetActive(IsLastLevel() && GetPass().GetBrandReward());   // a second reward, next to the last golden one
    if (brandItemRoot->IsActiveSelf()) brandRewardButtonState->Show(getState(GetPass().HasCollectedBrandReward()));
}

// Shows the reward's goods, which a new configuration can change. Does nothing if they are the same as before. The last stage has a
// second golden reward next to the usual one, the brand reward.
void BPRewardButtonUI::ShowReward() {
    const auto getGoods = [](const std::optional<Bundle>& reward) { return reward ? reward->goods : Goods(); };
    const bool hasBrand = brandItemRoot && IsLastLevel();
    const std::pair newGoods(getGoods(GetPass().GetBundleAtLevel(level, isGoldenButton)),
                             getGoods(hasBrand ? GetPass().GetBrandReward() : std::nullopt));
    if (shownGoods == newGoods) return;
    shownGoods = newGoods;
    const auto show = [](RewardItemCreator& item, const Goods& goods, bool isBrandReward) {
        item.GetObject().SetActive(!goods.empty());
        if (goods.empty()) return;
        if (goods.size() > 1) return item.CreateBox(isBrandReward, GetShadowColor());
        const auto [type, amount] = *goods.begin();
        item.CreateReward(type, amount, {.alwaysShowAmount = true, .preText = "x", .shadowColor = GetShadowColor()});
    };
    const auto& [usualGoods, brandGoods] = newGoods;
    show(*itemCreator, usualGoods, /*isBrandReward=*/false);
    if (hasBrand) show(*brandItemCreator, brandGoods, /*isBrandReward=*/true);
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

// Shows the given state, without checking the player's progress.
void BPRewardButtonUI::SetState(ButtonState newState) {
    rewardButtonState->Show(newState);
    if (brandItemRoot && IsLastLevel()) {   // the last stage has a second reward, the brand reward
        // The player may already have claimed the brand reward. So it never looks claimable here.
        brandRewardButtonState->Show(newState == ButtonState::Claimable ? ButtonState::None : newState);
    }
}

void BPRewardButtonUI::SetProgress(float share) const {
    for (const auto& image : progressImg) image->SetFillAmount(share);
}

// --- Claiming the reward

// Claims the reward, or the second golden reward next to it (the "brand reward"), which only the last stage has. If the player
// can't have the reward yet, ReceiveReward() returns false, and shows the contents of a gift box or offers the golden ticket.
void BPRewardButtonUI::OnClickReceive(bool isBrandReward) {
    const bool isClaimed = isBrandReward ? GetPass().HasCollectedBrandReward() : IsCollected();
    if (isClaimed) return;
    const auto& tappedButton = (isBrandReward ? brandButton : button)->GetObject();
    const bool isGranted = BattlePassManager::GetInstance()->ReceiveReward(level, isGoldenButton, isBrandReward, tappedButton);
    if (isGranted) Commands::RunOn(ShowAsClaimed(isBrandReward), *page);
}

// Shows that the player has claimed the reward. Blocks the page until the card's animation and the reward's flight have ended.
// `isBrandReward` is true for the second golden reward, which only the last stage has.
CommandEnumerator BPRewardButtonUI::ShowAsClaimed(bool isBrandReward) {
    const auto inputBlock = page->HoldInput();
    UpdateUI(level, isGoldenButton, BattlePassManager::GetInstance()->GetCurrentLevel());
    PlayClaimedAnimation(isBrandReward);
    co_yield Commands::WaitWhile([self = Engine::Handle(this)] {
        return (self && self->isPlayingAnimation) || Popup::PopupManager::GetInstance().GetPopup<Zuzivaz::PopupRewardsFly>();
    });
    co_yield Commands::WaitForSeconds(0.3);   // a short pause before the player can tap the page again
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
