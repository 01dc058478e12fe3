#include "game/events/offers/PopupLadderOffer.h"

#include <algorithm>
#include <cmath>

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "engine/ui/Layout.h"
#include "game/audio/AudioController.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/config/GameConfigurationWrapper.h"
#include "game/content/OfferAddressables.h"
#include "game/events/offers/SkinnableText.h"
#include "game/foundation/commands/Commands.h"
#include "game/foundation/logging/Assert.h"
#include "game/popups/framework/PopupFastForward.h"
#include "game/popups/framework/PopupManager.h"
#include "game/words/SoundEffectType.h"

namespace Corvex::Zuzivaz {

using CommandLibrary::CommandDelegate;
using CommandLibrary::CommandEnumerator;
using CommandLibrary::Commands;
using CommandLibrary::Ease;
using Offers::LadderOfferGroup;
using Offers::PageLadderOfferGroup;
using Popup::PopupManager;

REGISTER_COMPONENT(PopupLadderOffer)
REGISTER_COMPONENT(PopupPageLadderOffer)
REGISTER_COMPONENT(PopupLadderOfferComplete)

namespace {

constexpr double atOnce = 1 / 60.0, secondsToStep = 2 / 3.0, secondsAtTheEnd = 0.8333;
constexpr double secondsFromEnd = 4 / 3.0, secondsFromFarEnd = 8 / 3.0;   // for scrolling back from the last step
constexpr int manySteps = 20;                                             // from this number of locked steps on, scroll for longer
constexpr double lastPanelDelay = 0.3, lastPanelDuration = 0.45;   // the last panel of a page moves up later than the others

constexpr float marginAbove = 24, frameHeight = 1194, panelHeight = 196;

bool IsForSale(const StockedBundleSetting& step) {
    return step.stock.GetValue() > 0 && step.isUnlocked.GetValue() && !step.isCovered.GetValue();
}

}  // namespace

// --- PopupLadderOffer

void PopupLadderOffer::Describe(Engine::Fields& fields) {
    PopupBaseOffer::Describe(fields);
    LIST_FIELDS(fields, scrollView, beyondImage, backgroundImage, scrollViewMaskImage, foregroundImage, keyFullImage);
}

// Called when the popup opens. It shows a ladder: a list of things that the player can only buy one after another.
void PopupLadderOffer::UpdatePopup(const PopupData& newData) {
    PopupBaseOffer::UpdatePopup(newData);   // fills the list
    // The player can't scroll during the animation after a purchase. Scrolling may still be off if this was interrupted last time.
    scrollView->isVertical = true;
    SetScroll(0);   // to the top of the list
}

void PopupLadderOffer::OnEnable() {
    PopupBaseOffer::OnEnable();
    Commands::RunOn(ScrollToCurrentStep(), *this);
}

// Loads the pictures of the offer's skin. `beyondImage` shows a blurred copy of the background, where the screen is wider or taller
// than the background itself.
void PopupLadderOffer::LoadAddressableAssets() {
    const auto skin = GetContent<LadderOfferAddressable>();
    ShowSkinPicture(beyondImage, skin->GetLadderOfferBackground());
    ShowSkinPicture(backgroundImage, skin->GetLadderOfferBackground());
    ShowSkinPicture(scrollViewMaskImage, skin->GetLadderOfferScrollViewMask());
    ShowSkinPicture(foregroundImage, skin->GetLadderOfferForeground());
    ShowSkinPicture(keyFullImage, skin->GetLadderOfferKeyFull());   // a key beside the title
}

// A ladder is an offer with several steps, which the player buys one after another. Called when its popup opens: scrolls to the
// step that the player has reached. Sometimes it first shows the last step for a moment, to remind them what they can get there.
CommandEnumerator PopupLadderOffer::ScrollToCurrentStep() {
    offerGroupAnchor->GetComponent<Engine::LayoutGroup>()->Rebuild();   // the steps need their final positions
    if (!ShouldShowLastStep()) {
        co_yield ScrollToGroup(atOnce, FindCurrentGroup());
        co_return;
    }
    data->offerSetting->GetLastScrollReminder().SetValue(Engine::Clock::GetUnixMilliseconds());
    scrollView->isVertical = false;   // the player can't scroll during the animation
    co_yield ScrollToGroup(atOnce, GetOfferGroups().back());
    PlayScrollTiersSound(static_cast<int>(GetOfferGroups().size()));
    co_yield Commands::WaitForSeconds(secondsAtTheEnd);
    const auto lockedSteps =
        std::ranges::count_if(GetOfferGroups(), [](const auto& group) { return !group->GetStocked().isUnlocked.GetValue(); });
    co_yield ScrollToGroup(lockedSteps < manySteps ? secondsFromEnd : secondsFromFarEnd, FindCurrentGroup());
    scrollView->isVertical = true;
}

// Returns true if the popup should remind the player what they can get on the last step of the ladder. All ladders do that when the
// player first opens them. Some do it again each time when the configured pause is over.
bool PopupLadderOffer::ShouldShowLastStep() const {
    const std::chrono::milliseconds lastReminder(data->offerSetting->GetLastScrollReminder().GetValue());   // since 1970
    const bool isFirstVisit = lastReminder.count() < 0;
    if (isFirstVisit) return true;
    if (!data->offer->scrollReminderCooldown) return false;
    const std::chrono::milliseconds pause(*data->offer->scrollReminderCooldown);
    // If the device's clock was wrong, the last reminder can seem to be in the future, and more time than `pause` seems to be left.
    // HasPassed() returns true in that case, too.
    return Deadline(Engine::UtcTime(lastReminder + pause), /*maxDuration=*/pause).HasPassed();
}

// Returns the step that the player has reached: the last one that is unlocked.
PopupLadderOffer::Group PopupLadderOffer::FindCurrentGroup() const {
    const auto& groups = GetOfferGroups();
    const auto lastUnlocked = std::find_if(groups.rbegin(), groups.rend(),
                                           [](const auto& group) { return group->GetStocked().isUnlocked.GetValue(); });
    return lastUnlocked == groups.rend() ? nullptr : *lastUnlocked;
}

void PopupLadderOffer::SetScroll(float y) { offerGroupAnchor->SetAnchoredPosition({offerGroupAnchor->GetAnchoredPosition().x, y}); }

// Scrolls until the group is at the top of the view, or until the list ends. If it is already there, this takes no time: otherwise,
// nothing would happen for a moment after the player has tapped the button of a step.
CommandDelegate PopupLadderOffer::ScrollToGroup(double time, const Group& group) {
    if (!group) return Commands::None();
    const Engine::Transform& list = *offerGroupAnchor;
    const Engine::Transform& step = group->GetTransform();
    const float topOfStep = list.InverseTransformPoint(step.TransformPoint({0, step.GetRect().GetMax().y, 0})).y;
    const float wantedScroll = list.GetRect().GetMax().y - topOfStep - marginAbove;
    const float maxScroll = std::max(0.0f, list.GetSize().y - scrollView->GetTransform().GetSize().y);
    const float goal = std::clamp(wantedScroll, 0.0f, maxScroll);
    const bool isAlreadyThere = std::abs(goal - offerGroupAnchor->GetAnchoredPosition().y) < 1;
    if (isAlreadyThere) return Commands::None();
    const CommandLibrary::Ref<float> scroll([this] { return offerGroupAnchor->GetAnchoredPosition().y; },
                                            [this](float y) { SetScroll(y); });
    return Commands::ChangeTo(scroll, goal, time, Ease::InOutSin());
}

// Called when the view scrolls through all steps of the ladder. The sound depends on how long the ladder is.
void PopupLadderOffer::PlayScrollTiersSound(int stepCount) {
    auto sound = SoundEffectType::LadderOfferScrollTiersHigh;
    if (stepCount <= 7) sound = SoundEffectType::LadderOfferScrollTiersMedium;
    if (stepCount <= 3) sound = SoundEffectType::LadderOfferScrollTiersLow;
    AudioController::GetInstance().PlayAudio(sound);
}

// A ladder is an offer with several steps, which the player buys one after another. Called when they have bought a step. They can
// buy some steps several times, and get a key each time. The last key opens the lock below the step, and the next step is for sale.
CommandEnumerator PopupLadderOffer::ShowPurchase(Bundle bundle) {
    const Showing showing(*this);   // enables the buttons at the end
    const CommandLibrary::Token fastForward = OfferFastForward(*this);   // taps speed up the animation
    scrollView->isVertical = false;   // the player can't scroll during the animation
    const bool isLastKey = data->offerSetting->GetBundles()[bundle.id].stock.GetValue() < 1;   // the step is sold out
    auto& boughtStep = dynamic_cast<LadderOfferGroup&>(*FindGroup(bundle.id));
    co_yield ScrollToGroup(secondsToStep, boughtStep);
    co_yield ShowGift({.goods = bundle, .giftType = GiftType::IAP});
    boughtStep.ShowKeyInLock();
    if (isLastKey) co_yield boughtStep.OpenLock();
    const auto& steps = GetOfferGroups();
    const auto nextStep = std::ranges::find_if(steps, [](const auto& step) { return IsForSale(step->GetStocked()); });
    if (isLastKey && nextStep != steps.end()) {
        CommandDelegate scrollToNextStep = ScrollToGroup(secondsToStep, *nextStep);   // runs during the animation of Unlock()
        co_yield dynamic_cast<LadderOfferGroup&>(**nextStep).Unlock(std::move(scrollToNextStep));
    }

    const bool hasBoughtAllSteps = data->offerSetting->IsSoldOut();
    if (hasBoughtAllSteps) {
        co_yield ShowLadderReward();
        co_return ClosePopup();
    }
    RebuildView();   // creates all steps again, as they are now
    scrollView->isVertical = true;
}

// Opens a popup that congratulates the player on buying all steps of the ladder, and shows their reward. Ends when it has closed.
CommandEnumerator PopupLadderOffer::ShowLadderReward() {
    PopupLadderOfferCompleteData completed;
    completed.offer = data->offer;
    completed.content = content;   // the offer's own pictures, which the other popup shows as well
    completed.onSeen = [this] { Close(); };   // this popup disappears together with the other one
    return PopupManager::GetInstance().ShowPopupAndWait<PopupLadderOfferComplete>(completed);
}

// --- PopupPageLadderOffer

void PopupPageLadderOffer::Describe(Engine::Fields& fields) {
    PopupBaseOffer::Describe(fields);
    LIST_FIELDS(fields, frame, pageAnimator, panels, headerImage);
}

void PopupPageLadderOffer::UpdatePopup(const PopupData& newData) {
    PopupBaseOffer::UpdatePopup(newData);
    RefreshPanels();
    // Center the frame. If its height changes later, its upper edge stays where it is.
    frame->SetAnchoredPosition({0, frame->GetSize().y / 2});
}

void PopupPageLadderOffer::LoadAddressableAssets() {
    ShowSkinPicture(headerImage, GetContent<PageLadderOfferAddressable>()->GetLadderOfferHeader());
}

// The page has a panel for the current step, and one for each of the next three. All other steps are hidden.
void PopupPageLadderOffer::RefreshPanels() {
    pageAnimator->Rewind();   // after a purchase, the panels have moved up
    const auto& groups = GetOfferGroups();
    const auto currentStep = std::ranges::find_if(groups, [](const auto& group) { return IsForSale(group->GetStocked()); });
    frame->SetHeight(GetNeededFrameHeight());
    for (auto group = groups.begin(); group != groups.end(); ++group) {
        const auto panelIndex = group - currentStep;   // negative for steps before the current one
        const bool isOnPage = panelIndex >= 0 && panelIndex < std::ssize(panels);
        (*group)->GetObject().SetActive(isOnPage);
        if (!isOnPage) continue;
        (*group)->GetTransform().SetParent(panels[panelIndex].Get(), /*keepWorldPlace=*/false);
        (*group)->GetTransform().SetAnchoredPosition({0, 0});
    }
}

// The frame gets smaller when there are fewer steps left than panels.
float PopupPageLadderOffer::GetNeededFrameHeight() const {
    const auto hasStock = [](const auto& group) { return group->GetStocked().stock.GetValue() > 0; };
    const auto stepsLeft = std::ranges::count_if(GetOfferGroups(), hasStock);
    const auto emptyPanels = std::max(std::ssize(panels) - stepsLeft, std::ptrdiff_t(0));
    return frameHeight - panelHeight * static_cast<float>(emptyPanels);
}

Engine::Handle<PageLadderOfferGroup> PopupPageLadderOffer::FindCurrentGroup() const {
    const auto& groups = GetOfferGroups();
    const auto currentStep = std::ranges::find_if(groups, [](const auto& group) { return IsForSale(group->GetStocked()); });
    return currentStep == groups.end() ? nullptr : dynamic_cast<PageLadderOfferGroup*>(currentStep->Get());
}

// Called when the player has bought a step of the offer. Each step has a panel, and the steps are for sale one after another. When
// the player can't buy this step again, its panel disappears, the panels below it move up, and the next step is unlocked.
CommandEnumerator PopupPageLadderOffer::ShowPurchase(Bundle bundle) {
    const Showing showing(*this);   // enables the buttons at the end
    const CommandLibrary::Token fastForward = OfferFastForward(*this);   // taps speed up the animation
    const bool isWholeOfferSoldOut = data->offerSetting->IsSoldOut();
    co_yield ShowGift({.goods = bundle, .giftType = GiftType::IAP}, isWholeOfferSoldOut ? this : nullptr);
    if (isWholeOfferSoldOut) co_return ClosePopup();
    const bool canBuyStepAgain = data->offerSetting->GetBundles()[bundle.id].stock.GetValue() > 0;
    if (canBuyStepAgain) co_return;
    pageAnimator->SetTrigger("Buy");   // moves the panels up
    // The frame around the panels gets smaller if there are fewer steps left than panels. That happens while the last panel moves.
    const CommandLibrary::Ref<float> height([this] { return frame->GetSize().y; }, [this](float y) { frame->SetHeight(y); });
    co_yield Commands::Delayed(lastPanelDelay,
                               Commands::ChangeTo(height, GetNeededFrameHeight(), lastPanelDuration, Ease::InOutSin()));
    RefreshPanels();
    if (const auto nextStep = FindCurrentGroup()) nextStep->Unlock();
}

// --- PopupLadderOfferComplete

void PopupLadderOfferComplete::Describe(Engine::Fields& fields) {
    PopupBase::Describe(fields);
    LIST_FIELDS(fields, noRewardGO, rewardGO, defaultComposition, bundleGroupAnchor, collectButton, beyondImage, backgroundImage,
                foregroundImage, celebrationImage);
}

void PopupLadderOfferComplete::OnCreate() {
    PopupBase::OnCreate();
    collectButton->clicked.Add(this, &PopupLadderOfferComplete::OnCollectButtonClicked);
}

// Shows the reward for buying everything on a ladder. The player already has it. Not all ladders have a reward.
void PopupLadderOfferComplete::UpdatePopup(const PopupData& newData) {
    PopupBase::UpdatePopup(newData);
    const auto data = Expect<PopupLadderOfferCompleteData>(newData);
    if (!data) throw std::runtime_error("The popup for completed ladders was opened without an offer");
    const std::string& rewardId = data->offer->completionBundleId;
    const auto reward = rewardId.empty() ? std::nullopt : GetConfiguration().GetBundleById(rewardId);
    Assertions::Assert::IsTrue(reward || rewardId.empty(), "The reward of a ladder is an unknown bundle " + rewardId);
    // Always show the goods in the configuration, never random ones, because GrantLadderReward() has granted these.
    rewardBundle = reward ? reward->CopyWithoutRandomizer() : Bundle();
    const bool hasReward = rewardBundle.GetNumberOfDifferentGoods() > 0;
    noRewardGO->SetActive(!hasReward);
    rewardGO->SetActive(hasReward);
    collectButton->SetInteractable(true);
    if (bundleGroup) bundleGroup->GetObject().DestroyImmediately();
    if (hasReward) bundleGroup = &defaultComposition->Show(rewardBundle, *bundleGroupAnchor);
    if (const auto skin = std::dynamic_pointer_cast<const LadderOfferAddressable>(data->content)) {
        ShowSkinPicture(beyondImage, skin->GetLadderOfferBackground());   // a blurred copy around the background
        ShowSkinPicture(backgroundImage, skin->GetLadderOfferBackground());
        ShowSkinPicture(foregroundImage, skin->GetLadderOfferForeground());
        ShowSkinPicture(celebrationImage, skin->GetLadderOfferCelebration());
    }
}

// Shows the reward for buying everything on a ladder. The player already has it. Then closes the popup.
void PopupLadderOfferComplete::OnCollectButtonClicked() {
    collectButton->SetInteractable(false);
    const auto close = [this] { ClosePopup(); };
    auto gift = PopupBaseOffer::ShowGift({.goods = rewardBundle, .giftType = GiftType::RandomColoredGift}, this);
    Commands::RunOn(Commands::Sequence(std::move(gift), Commands::Do(close)), *this);
}

}  // namespace Corvex::Zuzivaz
