#include "game/events/offers/LadderOfferGroup.h"

#include "engine/core/Clock.h"
#include "engine/core/Random.h"
#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "engine/ui/Layout.h"
#include "game/audio/AudioController.h"
#include "game/foundation/commands/Commands.h"
#include "game/foundation/extensions/Translation.h"
#include "game/words/SoundEffectType.h"

namespace Corvex::Offers {

using CommandLibrary::CommandDelegate;
using CommandLibrary::CommandEnumerator;
using CommandLibrary::Commands;
using Engine::SceneObject;

REGISTER_COMPONENT(LadderOfferGroup)

namespace {

constexpr float arrowHeight = 200;   // room for the arrow between a step and the next one
constexpr float widthOfButton = 311, widthOfWideButton = 480;

// Lengths of the animations.
constexpr double completeSeconds = 3.3333, uncoverSeconds = 3.2, unlockSeconds = 1.9167, shakeSeconds = 1.5;
constexpr double curtainSeconds = 1.2833;   // seconds from the start of the "Uncover" animation until the curtain has fallen
constexpr double keySoundDelay = 0.9, lockSoundDelay = 1.4;   // seconds from the start of the "Complete" animation

}  // namespace

void LadderOfferGroup::TierAssets::Describe(Engine::Fields& fields) {
    LIST_FIELDS(fields, panel, frame, completion, curtain, curtainIcon);
}

void LadderOfferGroup::Describe(Engine::Fields& fields) {
    BaseOfferGroup::Describe(fields);
    LIST_FIELDS(fields, coveredGO, uncoveredGO, locksGO, unlockedPanelGO, lockedPriceGO, nextTierGO, tierText, unlockPanelText,
                lockedPriceText, panelImage, frameImage, soldImage, curtainImage, curtainIconImage, lockedPanelImage, keyTemplate,
                keysParent, keyItemSprite, keyFullSprite, keyEmptySprite, lockedPanelSprite, freeLockedPanelSprite, tierAssets,
                animator);
}

bool LadderOfferGroup::IsLast() const { return GetStocked().index.GetValue() + 1 == sale.setting->GetBundles().GetCount(); }

// Shows a step of a ladder, an offer that sells one bundle after another. Each step is locked until the player has bought the step
// before it. Some steps also have a curtain, which hides their goods until then.
void LadderOfferGroup::SetContent(const Sale& newSale, const Bundle& newBundle, const BundleLayouts& newLayouts) {
    const StockedBundleSetting& stocked = newSale.setting->GetBundles()[newBundle.id];
    const int stepNumber = stocked.index.GetValue() + 1;
    isUnlocked = stocked.isUnlocked.GetValue();
    hasCurtain = stocked.isCovered.GetValue() && !isUnlocked;
    stock = stocked.stock.GetValue();
    buyButton->GetTransform().SetWidth(newSale.offer->useWideActiveButton ? widthOfWideButton : widthOfButton);
    BaseOfferGroup::SetContent(newSale, newBundle, newLayouts);

    coveredGO->SetActive(hasCurtain);
    uncoveredGO->SetActive(!hasCurtain);
    ShowWayToNextStep();
    ShowTierArt();
    tierText->SetText(Translate("ladderOffer_tier", stepNumber));
    unlockPanelText->SetText(Translate("ladderOffer_tierComplete", stepNumber + 1));   // the step that this one unlocks
}

// Below each step, an arrow and a lock lead to the next step. The last step has neither, so it needs less room in the list.
void LadderOfferGroup::ShowWayToNextStep() {
    nextTierGO->SetActive(!IsLast());
    if (heightWithArrows == 0) heightWithArrows = GetTransform().GetSize().y;   // the template's height, before it is changed
    GetTransform().SetHeight(heightWithArrows - (IsLast() ? arrowHeight : 0));
}

// A ladder is an offer with several steps, which the player buys one after another. Shows the pictures of this step. Their style is
// configured, for example bronze, silver or gold.
void LadderOfferGroup::ShowTierArt() {
    const auto style = static_cast<std::size_t>(std::max(GetStocked().frameType.GetValue(), 0));
    const TierAssets& first = tierAssets.front();   // the default style, which also has the pictures that other styles lack
    const TierAssets& own = style < tierAssets.size() ? tierAssets[style] : first;
    const auto show = [](const auto& image, const Engine::SpriteRef& sprite) {
        image->SetSprite(sprite);
        image->SetEnabled(sprite != nullptr);
    };
    show(panelImage, own.panel ? own.panel : first.panel);
    show(soldImage, own.completion ? own.completion : first.completion);
    show(frameImage, own.frame);
    show(curtainImage, own.curtain);
    show(curtainIconImage, own.curtainIcon);
}

std::vector<BundleGroup::ExtraGood> LadderOfferGroup::GetExtraItems() const {
    if (GetStocked().totalStock.GetValue() < 1 || IsLast()) return {};
    return {{keyItemSprite, "x1"}};
}

// While the step is locked, there is no button, but the player sees the price.
void LadderOfferGroup::UpdateBuyButton() {
    BaseOfferGroup::UpdateBuyButton();
    buyButton->GetObject().SetActive(isUnlocked && stock > 0);
    lockedPriceGO->SetActive(!isUnlocked);
    lockedPriceText->SetText(priceText->GetText());
    lockedPanelImage->SetSprite(IsFree() && freeLockedPanelSprite ? freeLockedPanelSprite : lockedPanelSprite);
}

// A ladder is an offer with several steps, which the player buys one after another. Below each step is the lock of the next one.
// When this step is sold out, the next step is unlocked, and a panel that says so replaces the lock.
void LadderOfferGroup::UpdateStockView() {
    BaseOfferGroup::UpdateStockView();
    locksGO->SetActive(!IsSoldOut());
    unlockedPanelGO->SetActive(IsSoldOut());
    ShowKeyholes();
    // The label says how much the player saves. While a curtain hides the goods, the label is hidden, too.
    if (bonusLabel) bonusLabel->labelObject->SetActive(!IsSoldOut() && !hasCurtain);
}

// The lock has a keyhole for each time that the player can buy the step. Shows a key in each keyhole that is already filled.
void LadderOfferGroup::ShowKeyholes() {
    for (const auto& key : std::exchange(offerKeys, {})) key->GetObject().DestroyImmediately();
    const int keyholes = GetStocked().totalStock.GetValue(), filledKeyholes = keyholes - stock;
    for (int i = 0; i < keyholes; ++i) {
        auto& key = offerKeys.emplace_back(&SceneObject::Instantiate(keyTemplate, keysParent.Get()));
        key->SetSprite(i < filledKeyholes ? keyFullSprite : keyEmptySprite);
    }
    // Scale the keys down if there are too many for the lock.
    const float width = keysParent->GetComponent<Engine::LayoutGroup>()->GetPreferredSize().x;
    keysParent->SetLocalScale(Engine::Vector3(std::min(keysParent->GetSize().x / std::max(width, 1.0f), 1.0f)));
}

// Shows that a key has arrived in the lock, after the player has bought the step.
void LadderOfferGroup::ShowKeyInLock() {
    const auto emptyKeyhole = std::ranges::find_if(offerKeys, [&](const auto& key) { return key->GetSprite() != keyFullSprite; });
    if (emptyKeyhole == offerKeys.end()) return;
    (*emptyKeyhole)->SetSprite(keyFullSprite);
    AudioController::GetInstance().PlayAudio(SoundEffectType::LadderOfferKeyArrives);
}

// Opens the lock below the step, when the player has bought the step as often as possible. That unlocks the next step.
CommandEnumerator LadderOfferGroup::OpenLock() {
    isAnimating = true;
    StopShakingLock();
    animator->SetTrigger("Complete");
    CommandDelegate hideLabel = Commands::None();
    if (bonusLabel) hideLabel = Commands::Vanish(bonusLabel->labelObject);
    co_yield Commands::Parallel(Commands::WaitForSeconds(completeSeconds),
                                Commands::Delayed(keySoundDelay, Commands::PlayAudio(SoundEffectType::LadderOfferKeytoLock)),
                                Commands::Delayed(lockSoundDelay, Commands::PlayAudio(SoundEffectType::LadderOfferLockOpen)),
                                std::move(hideLabel));
    isAnimating = false;
}

// Shows that the player can now buy this step. If it is covered, its curtain falls first. Then `scroll` brings the step into view.
CommandEnumerator LadderOfferGroup::Unlock(CommandDelegate scroll) {
    isAnimating = true;
    StopShakingLock();
    uncoveredGO->SetActive(true);
    animator->SetTrigger(hasCurtain ? "Uncover" : "Unlock");
    buyButton->GetObject().SetActive(true);
    // The label that tells how much the player saves was hidden together with the goods.
    const bool isLabelHidden = bonusLabel && !bonusLabel->labelObject->IsActiveSelf();
    CommandDelegate showLabel = Commands::None();
    if (isLabelHidden) showLabel = Commands::Appear(bonusLabel->labelObject);
    co_yield Commands::Parallel(Commands::PlayAudio(SoundEffectType::LadderOfferTierUnlocked),
                                Commands::Vanish(lockedPriceGO),
                                Commands::WaitForSeconds(hasCurtain ? uncoverSeconds : unlockSeconds),
                                Commands::Delayed(hasCurtain ? curtainSeconds : 0,
                                                  Commands::Sequence(std::move(scroll), std::move(showLabel))));
    isAnimating = false;
}

// Shakes the lock every few seconds.
void LadderOfferGroup::OnUpdate() {
    if (!idleLockQueue.Any() && CanShakeLock()) {
        idleLockQueue.Enqueue(Commands::WaitForSeconds(Engine::Random::Range(3.0f, 5.0f)),
                              Commands::Do([this] { animator->SetTrigger("LockShake"); }), Commands::WaitForSeconds(shakeSeconds));
    }
    idleLockQueue.Update(Engine::Clock::GetDelta());
}

}  // namespace Corvex::Offers
