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

void BPRewardButtonUI::InitUI(int newLevel, bool isGolden, int currentLevel, Zuzivaz::PopupBattlePassPage* newPage) {
    if (newPage) page = newPage;
    if (!BattlePassManager::GetBPConfig()) return;
    level = newLevel;
    isGoldenButton = isGolden;
    ShowReward();

    const bool isLocked = isGolden && !GetPass().IsGolden();
    const auto getState = [&](bool isTaken) {
        if (isLocked) return ButtonState::Locked;
        if (currentLevel < level) return ButtonState::None;
        return isTaken ? ButtonState::Claimed : ButtonState::UnClaimed;
    };
    rewardButtonState->Show(getState(IsCollected()));
    if (!brandItemRoot) return;
    brandItemRoot->SetActive(IsLastLevel() && GetPass().GetBrandReward());
    if (brandItemRoot->IsActiveSelf()) brandRewardButtonState->Show(getState(GetPass().HasCollectedBrandReward()));
}

// Shows the reward's goods, which a new configuration can change. Does nothing if they are the same as before.
void BPRewardButtonUI::ShowReward() {
    const auto getGoods = [](const std::optional<Bundle>& reward) { return reward ? reward->goods : Goods(); };
    const bool hasBrand = brandItemRoot && IsLastLevel();
    const std::pair now(getGoods(GetPass().GetBundleAtLevel(level, isGoldenButton)),
                        getGoods(hasBrand ? GetPass().GetBrandReward() : std::nullopt));
    if (std::exchange(shownGoods, now) == now) return;
    const auto show = [](RewardItemCreator& item, const Goods& goods, bool isBrand) {
        item.GetObject().SetActive(!goods.empty());
        if (goods.empty()) return;
        if (goods.size() > 1) return item.CreateBox(isBrand, GetShadowColor());
        const auto [type, amount] = *goods.begin();
        item.CreateReward(type, amount, {.alwaysShowAmount = true, .preText = "x", .shadowColor = GetShadowColor()});
    };
    show(*itemCreator, now.first, false);
    if (hasBrand) show(*brandItemCreator, now.second, true);
    ShowDecoration();
}

// Some skins swap the decorations of the free and the golden side in every other stage.
void BPRewardButtonUI::ShowDecoration() const {
    if (!decorationImageFront || !BattlePassManager::GetInstance()->HasAddressableKey(UnderButtonImgSwitchable)) return;
    const bool isFree = isGoldenButton != (level % 2 == 1);
    decorationImageFront->SetSprite(isFree ? UnderButtonImgFree : UnderButtonImgGold);
    decorationImageBack->SetSprite(isFree ? UnderButtonImgFreeBack : UnderButtonImgGoldBack);
}

void BPRewardButtonUI::SetState(ButtonState newState) {
    rewardButtonState->Show(newState);
    if (brandItemRoot && IsLastLevel()) {
        brandRewardButtonState->Show(newState == ButtonState::UnClaimed ? ButtonState::None : newState);
    }
}

void BPRewardButtonUI::SetProgress(float share) const {
    for (const auto& image : progressImg) image->SetFillAmount(share);
}

// --- Claiming the reward

void BPRewardButtonUI::OnClickReceive(bool isBrand) {
    if (isBrand ? GetPass().HasCollectedBrandReward() : IsCollected()) return;
    const auto& place = (isBrand ? brandButton : button)->GetObject();
    if (!BattlePassManager::GetInstance()->ReceiveReward(level, isGoldenButton, isBrand, place)) return;
    Commands::RunOn(ShowReceived(isBrand), *page);
}

CommandEnumerator BPRewardButtonUI::ShowReceived(bool isBrand) {
    const auto hold = page->HoldInput();
    InitUI(level, isGoldenButton, BattlePassManager::GetInstance()->GetCurrentLevel());
    PlayClaimedAnimation(isBrand);
    co_yield Commands::WaitWhile([self = Engine::Handle(this)] {
        return (self && self->isPlayingAnimation) || Popup::PopupManager::GetInstance().GetPopup<Zuzivaz::PopupRewardsFly>();
    });
    co_yield Commands::WaitForSeconds(0.3);
}

// --- Animations

void BPRewardButtonUI::Play(const char* state, bool withBrand) {
    isPlayingAnimation = true;
    rewardAnimator->Play(state);
    if (withBrand && brandRewardAnimator && IsLastLevel()) brandRewardAnimator->Play(state);
}

// Fallback, in case the animation doesn't call OnAnimationFinish().
void BPRewardButtonUI::EndAnimationLater() {
    Commands::RunOn(Commands::Delayed(UnlockAnimationDuration, [this] { isPlayingAnimation = false; }), *this);
}

void BPRewardButtonUI::PlayClaimedAnimation(bool isBrand) {
    if (!GetObject().IsActive()) return;
    isPlayingAnimation = true;
    (isBrand && brandRewardAnimator ? brandRewardAnimator : rewardAnimator)->Play("RewardClaimed");
    EndAnimationLater();
}

void BPRewardButtonUI::PlayShineAnimation() {
    if (isPlayingAnimation || !GetObject().IsActive()) return;
    rewardAnimator->Play("RewardShine");
    if (brandRewardAnimator && IsLastLevel()) brandRewardAnimator->Play("RewardShine");
}

void BPRewardButtonUI::PlayLockerUnlockAnimation() {
    if (!isGoldenButton || !GetObject().IsActive()) return;
    InitUI(level, isGoldenButton, BattlePassManager::GetInstance()->GetCurrentLevel());
    Play("RewardLockerUnlock", true);
    EndAnimationLater();
    Commands::RunOn(HoldPage(), *page);
    if (level <= BattlePassManager::GetInstance()->GetCurrentLevel()) Commands::RunOn(PlayFillProgressBarAnimation(), *this);
}

CommandEnumerator BPRewardButtonUI::HoldPage() {
    const auto hold = page->HoldInput();
    co_yield Commands::WaitWhile([this] { return isPlayingAnimation; });
}

void BPRewardButtonUI::PlayRewardUnlockAnimation() {
    if (!GetObject().IsActive()) return;
    Play("RewardUnlock", true);
    EndAnimationLater();
}

CommandDelegate BPRewardButtonUI::PlayFillProgressBarAnimation() const {
    return Commands::Duration([this](double share) { SetProgress(static_cast<float>(share)); }, fillDuration);
}

void BPRewardButtonUI::ShowingParticle() {
    if (page) page->SetTopCanvas(true);
}
void BPRewardButtonUI::ParticleFinish() {
    if (page) page->SetTopCanvas(false);
}

}  // namespace Corvex
