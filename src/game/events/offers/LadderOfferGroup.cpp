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
constexpr float widthOfButton = 250, widthOfWideButton = 340;

// Lengths of the animations.
constexpr double completeSeconds = 3.3333, uncoverSeconds = 3.2, unlockSeconds = 1.9167, shakeSeconds = 1.5;
constexpr double curtainSeconds = 1.2833;   // seconds from the start of the "Uncover" animation until the curtain has fallen

}  // namespace

void LadderOfferGroup::TierAssets::Describe(Engine::Fields& fields) {
    AUTHORED(fields, panel, frame, completion, curtain, curtainIcon);
}

void LadderOfferGroup::Describe(Engine::Fields& fields) {
    BaseOfferGroup::Describe(fields);
    AUTHORED(fields, coveredGO, uncoveredGO, locksGO, unlockedPanelGO, lockedPriceGO, nextTierGO, tierText, unlockPanelText,
             lockedPriceText, panelImage, frameImage, soldImage, curtainImage, curtainIconImage, lockedPanelImage, keyTemplate,
             keysParent, keyItemSprite, keyFullSprite, keyEmptySprite, lockedPanelSprite, freeLockedPanelSprite, tierAssets,
             animator);
}

bool LadderOfferGroup::IsLast() const { return GetStocked().index.GetValue() + 1 == sale.setting->GetBundles().GetCount(); }

void LadderOfferGroup::SetContent(const Sale& newSale, const Bundle& newBundle, const BundleLayouts& newLayouts) {
    const StockedBundleSetting& stocked = newSale.setting->GetBundles()[newBundle.id];
    isCovered = stocked.isCovered.GetValue() && stocked.index.GetValue() != 0;
    isUnlocked = stocked.isUnlocked.GetValue();
    stock = stocked.stock.GetValue();
    buyButton->GetTransform().SetWidth(newSale.offer->useWideActiveButton ? widthOfWideButton : widthOfButton);
    BaseOfferGroup::SetContent(newSale, newBundle, newLayouts);

    coveredGO->SetActive(isCovered);
    uncoveredGO->SetActive(!isCovered);
    nextTierGO->SetActive(!IsLast());
    if (heightWithArrows == 0) heightWithArrows = GetTransform().GetSize().y;
    GetTransform().SetHeight(heightWithArrows - (IsLast() ? arrowHeight : 0));
    ShowTierArt();
    tierText->SetText(Translate("ladderOffer_tier", stocked.index.GetValue() + 1));
    unlockPanelText->SetText(Translate("ladderOffer_tierComplete", stocked.index.GetValue() + 2));
}

// Frame types without a panel or a completion picture use the picture of the first frame type.
void LadderOfferGroup::ShowTierArt() {
    const auto type = static_cast<std::size_t>(std::max(GetStocked().frameType.GetValue(), 0));
    const TierAssets& first = tierAssets.front();
    const TierAssets& own = type < tierAssets.size() ? tierAssets[type] : first;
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

void LadderOfferGroup::UpdateBuyButton() {
    BaseOfferGroup::UpdateBuyButton();
    buyButton->GetObject().SetActive(isUnlocked && !isCovered && stock > 0);
    lockedPriceGO->SetActive(!isUnlocked);
    lockedPriceText->SetText(priceText->GetText());
    lockedPanelImage->SetSprite(IsFree() && freeLockedPanelSprite ? freeLockedPanelSprite : lockedPanelSprite);
}

void LadderOfferGroup::UpdateStockView() {
    BaseOfferGroup::UpdateStockView();
    locksGO->SetActive(!IsSoldOut());
    unlockedPanelGO->SetActive(IsSoldOut());
    ShowKeys();
    if (usedBenefitLabel) usedBenefitLabel->labelObject->SetActive(!IsSoldOut() && !isCovered);
}

void LadderOfferGroup::ShowKeys() {
    for (const auto& key : std::exchange(offerKeys, {})) key->GetObject().DestroyImmediately();
    const int all = GetStocked().totalStock.GetValue();
    for (int i = 0; i < all; ++i) {
        auto& key = offerKeys.emplace_back(&SceneObject::Instantiate(keyTemplate, keysParent.Get()));
        key->SetSprite(i < all - stock ? keyFullSprite : keyEmptySprite);
    }
    // Scale the keys down if there are too many for the lock.
    const float width = keysParent->GetComponent<Engine::LayoutGroup>()->GetPreferredSize().x;
    keysParent->SetLocalScale(Engine::Vector3(std::min(keysParent->GetSize().x / std::max(width, 1.0f), 1.0f)));
}

void LadderOfferGroup::FillNextKey() {
    const auto next = std::ranges::find_if(offerKeys, [&](const auto& key) { return key->GetSprite() != keyFullSprite; });
    if (next == offerKeys.end()) return;
    (*next)->SetSprite(keyFullSprite);
    AudioController::GetInstance().PlayAudio(SoundEffectType::LadderOfferKeyArrives);
}

CommandEnumerator LadderOfferGroup::Complete() {
    isMoving = true;
    idleLockQueue = CommandLibrary::CommandQueue();
    animator->SetTrigger("Complete");
    co_yield Commands::Parallel(Commands::WaitForSeconds(completeSeconds),
                                Commands::Delayed(0.9, Commands::PlayAudio(SoundEffectType::LadderOfferKeytoLock)),
                                Commands::Delayed(1.4, Commands::PlayAudio(SoundEffectType::LadderOfferLockOpen)),
                                usedBenefitLabel ? Commands::SwitchState(usedBenefitLabel->labelObject, true) : Commands::None());
    isMoving = false;
}

CommandEnumerator LadderOfferGroup::Unlock(CommandDelegate scroll) {
    isMoving = true;
    idleLockQueue = CommandLibrary::CommandQueue();
    uncoveredGO->SetActive(true);
    animator->SetTrigger(isCovered ? "Uncover" : "Unlock");
    buyButton->GetObject().SetActive(true);
    const bool popsLabel = usedBenefitLabel && !usedBenefitLabel->labelObject->IsActiveSelf();
    co_yield Commands::Parallel(
        Commands::PlayAudio(SoundEffectType::LadderOfferTierUnlocked), Commands::SwitchState(lockedPriceGO, true),
        Commands::WaitForSeconds(isCovered ? uncoverSeconds : unlockSeconds),
        Commands::Delayed(isCovered ? curtainSeconds : 0,
                          Commands::Sequence(std::move(scroll), popsLabel ? Commands::SwitchState(usedBenefitLabel->labelObject)
                                                                          : Commands::None())));
    isMoving = false;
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
