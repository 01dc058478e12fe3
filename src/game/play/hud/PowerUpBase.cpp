#include "game/play/hud/PowerUpBase.h"

#include <algorithm>

#include "engine/scene/ComponentTypes.h"
#include "game/board/content/LevelContext.h"
#include "game/board/content/LevelData.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/config/GameConfigurationWrapper.h"
#include "game/events/microevents/ActiveMicroEvents.h"
#include "game/foundation/commands/Commands.h"
#include "game/foundation/extensions/StringExtensions.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/foundation/logging/Assert.h"
#include "game/play/hud/PowerUpLook.h"
#include "game/state/events/BoosterSaleSetting.h"
#include "game/state/events/BoostersQuickSalesSetting.h"
#include "game/state/events/SuperBoosterSetting.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserConsumables.h"
#include "game/state/trees/UserProgress.h"
#include "game/tutorials/FTUEManager.h"
#include "game/widgets/motion/Movers.h"

namespace Corvex::Zuzivaz {

using Assertions::Assert;
using CommandLibrary::Commands;
using enum PowerUpState;

// Checks that the template has all parts that every power-up needs.
void PowerUpBase::OnCreate() {
    look = GetComponent<PowerUpLook>();
    Assert::IsNotNull(look->amountCircleGO, "amountCircleGO != null");
    Assert::IsNotNull(look->amountText, "amountText != null");
    Assert::IsNotNull(look->powerUpIcon, "powerUpIcon != null");
    Assert::IsNotNull(look->lockIcon, "lockIcon != null");
    Assert::IsNotNull(look->plusImage, "plusImage != null");
    startSize = GetTransform().GetLocalScale();
}

// Stops all animations of the button. That also ends its cooldown.
void PowerUpBase::OnDisable() {
    StopAllRoutines();
    if (DataFramework::IsNotNull()) SetState(state & ~BlockedByCooldown);
    GetTransform().SetLocalScale(startSize);
}

// --- Type

GoodType PowerUpBase::GetGoodType() const { return *UserConsumables::GetPowerUpGoodType(GetType()); }

int PowerUpBase::GetIntroductionLevel() const {
    const WorldLevelIndex levelOfTutorial = FTUEManager::GetInstance()->GetGoodFtueIndex(GetGoodType());
    return GetConfiguration().GetAbsoluteLevelIndex(levelOfTutorial) + 1;   // level numbers start at 1
}

std::string PowerUpBase::GetLocStringNotUsed() const {
    return fmt::format("powerUp{}_notInLevel", Engine::ToName(GetType()));
}

std::string PowerUpBase::GetLocStringNotPossible() const {
    return fmt::format("powerUp{}_notPossible", Engine::ToName(GetType()));
}

// --- Level

// Called at the start of a level. Each power-up is introduced in a certain level. Until then, its button shows a lock, and the
// number of that level.
void PowerUpBase::Init(const LevelData& level) {
    // Levels of the tile set event have no number of their own. For them, it matters how far the player has come on the map.
    const bool isOfTileSet = level.levelContext == typeid(TileSetLevelContext);
    const int levelNumber =
        isOfTileSet ? GetPlayer().GetProgress().GetCurrentLevelNumber() : level.absoluteLevelNumber;
    const bool isIntroducedLater = levelNumber < GetIntroductionLevel();
    SetState(isIntroducedLater ? Locked : UsableInLevel);
    ShowStock();   // the number of these power-ups that the player has
    look->unlockLevelText->SetText(PowerUpLook::DescribeUnlockLevel(GetIntroductionLevel()));
}

void PowerUpBase::InitContinueMode() {
    SetState(UsableInLevel);
    SetAmount(GetAmount());
}

// Power-ups such as the bomb and the hint have buttons below the board. Called for each of them at the start of a level. Resets
// everything that was only meant for the last level.
void PowerUpBase::Reset() {
    SetBoughtCount(0);      // each purchase in a level raises the price, so it returns to normal now
    continueUseCount = 0;   // how often the player has continued a lost level with this power-up
    StopAllRoutines();      // animations of the button
    SetActivated(false);
    // An event can turn bombs into super bombs for a while, which have a picture of their own. This is false for other power-ups.
    const bool showsSuperBomb = IsSuper() && !IsPadlocked();
    look->SetSuper(showsSuperBomb);
}

void PowerUpBase::SetActivated(bool active) {
    if (active) StopWobble();
}

void PowerUpBase::UsePowerUp() {
    isFTUEMode = false;
    UpdateAmountCircleGO();
}

// Blocks the power-up while a tutorial ("FTUE") is about something else, with or without a padlock on the button. Call this with
// `active` when the tutorial begins, and without it when the tutorial ends.
void PowerUpBase::SetActiveFTUEBlock(bool active, bool withLock) {
    if (!active) return SetState(beforeFTUE);
    beforeFTUE = state & ~BlockedByCooldown;   // doesn't restore a cooldown, because it may end during the tutorial
    SetState(withLock ? BlockedByFTUE : BlockedByFTUEWithoutLock);
}

// Called by the tutorial about this power-up. The player can use it once for free, even if it is locked.
void PowerUpBase::EnableFTUEMode() {
    isFTUEMode = true;
    SetState((state & ~Locked) | UsableInLevel);
    PowerUpLook::Show(look->buyFrameGO, false);   // while the power-up is free, the button doesn't offer to sell it
    PowerUpLook::Show(look->sale, false);
}

void PowerUpBase::Cooldown(double seconds) {
    SetState(state | BlockedByCooldown);
    Commands::RunOn(Commands::Delayed(seconds, [this] { SetState(state & ~BlockedByCooldown); }), *this);
}

// --- Appearance

// Updates all parts of the button that depend on its state. A padlock replaces the picture of the power-up if it is introduced in a
// later level, or if a tutorial blocks it.
void PowerUpBase::SetState(PowerUpState newState) {
    state = newState;
    const bool hasPadlock = IsPadlocked();
    PowerUpLook::Show(look->unusableIcon, !Has(UsableInLevel));   // no template contains this picture at the moment
    UpdateAmountCircleGO();
    look->amountText->SetEnabled(!Has(Depleted));
    PowerUpLook::Show(look->plusImage, Has(Depleted) && !hasPadlock);
    PowerUpLook::Show(look->lockIcon, hasPadlock);
    PowerUpLook::Show(look->powerUpIcon, !hasPadlock);
    // Tutorials ("FTUE") can block a power-up with or without a padlock. The player can't buy it then, so the button shows no sale.
    const bool isBlockedByTutorial = Has(BlockedByFTUE | BlockedByFTUEWithoutLock);
    ShowSale(Has(UsableInLevel) && !Has(Locked) && !isBlockedByTutorial);
}

int PowerUpBase::GetAmount() const {
    return GetPlayer().GetConsumables().GetPowerUpAmount(GetType());
}

// Shows how many of these power-ups the player has. If they have none, the button shows a plus sign, and a tap offers to buy one.
void PowerUpBase::SetAmount(int amount) {
    constexpr int highestNumber = 99;   // larger amounts are written as "99+"
    // If the player can't own more than a certain number, the button shows this maximum, too, for example "3/10".
    const int maximum = GetConfiguration().GetAmountCapForPowerUp(GetType());   // 0 if there is none
    look->amountText->SetText(Extension::StringExtensions::ToAmountText(amount, maximum, highestNumber));
    const bool hasNone = amount < 1;
    SetState(hasNone ? state | Depleted : state & ~Depleted);
}

void PowerUpBase::ShowStock() {
    hiddenAmount = GetPlayer().GetConsumables().GetHiddenAmount(GetGoodType());
    SetAmount(std::max(GetAmount() - hiddenAmount, 0));
}

void PowerUpBase::OnUpdate() {
    if (hiddenAmount != GetPlayer().GetConsumables().GetHiddenAmount(GetGoodType())) ShowStock();
}

// The button of a power-up has a small circle at its corner. The circle is red, and contains the number of these power-ups that the
// player has. If they have none, it is green, and contains a plus sign: a tap on the button offers to buy one.
void PowerUpBase::UpdateAmountCircleGO() {
    const bool isFree = isFTUEMode;   // a tutorial lets the player try the power-up for free, so the number doesn't matter
    const bool isUsable = Has(UsableInLevel) && !IsPadlocked();
    PowerUpLook::Show(look->amountCircleGO, isUsable && !isFree);
    const bool hasNone = Has(Depleted);
    look->roundBackgroundImage->SetSprite(hasNone ? look->greenCircleSprite : look->redCircleSprite);
    UpdateFrames();   // a frame around the button can tell players who have none how to get one for free
}

// Two frames around the button can draw attention to offers: `freeFrameGO` while the player can get a power-up for watching a
// video, and `buyFrameGO` while the dialog that sells the power-up is open. No template contains them at the moment.
void PowerUpBase::UpdateFrames() {
    const bool areVideosOffered = !IsBoosterSaleRunning();   // during a sale, a tap on the button opens a popup without videos
    const bool needsPowerUp = Has(Depleted) && Has(UsableInLevel);
    PowerUpLook::Show(look->freeFrameGO, needsPowerUp && areVideosOffered);
    PowerUpLook::Show(look->buyFrameGO, false);   // ToggleBuyDialog() shows it when it opens the dialog
}

// Events can make power-ups cheaper for a while. The button then shows a badge with a percent sign. Pass false to hide it, because
// the player can't buy the power-up now.
void PowerUpBase::ShowSale(bool show) {
    if (look->sale) look->sale->SetActive(show && IsCheaperThanUsual());
}

// Returns true if a quick sale or a "micro event" makes this power-up cheaper. Both are events.
bool PowerUpBase::IsCheaperThanUsual() const {
    const bool isInQuickSale = GetPlayer().GetProgress().GetEvent<BoostersQuickSalesSetting>().IsSaleActive(GetType());
    const Product* productInQuickSale = isInQuickSale ? GetProduct() : nullptr;
    const bool hasDiscount = productInQuickSale && productInQuickSale->price.discountedGold > 0;
    const float priceFactorOfMicroEvents = ActiveMicroEvents::GetPriceFactor(GetGoodType());
    return hasDiscount || priceFactorOfMicroEvents < 1;
}

bool PowerUpBase::IsSuper() const {
    return GetType() == SpecialType::Bomb &&
           GetPlayer().GetProgress().GetEvent<SuperBoosterSetting>().IsActivatedForBooster("Bomb");
}

void PowerUpBase::RestartSuperAnimation() {
    if (IsSuper()) look->RestartSuperAnimation();
}

// --- Shop

bool PowerUpBase::IsBoosterSaleRunning() {
    return GetPlayer().GetProgress().GetEvent<BoosterSaleSetting>().IsActive();
}

// Returns the product that the player buys next. Each purchase in a level may be more expensive than the one before.
std::string PowerUpBase::GetCurrentProductId() const {
    const UserInterface& ui = GetConfiguration().ui;
    // The highlight is also sold in the popup before a level, and has the same price here.
    if (GetType() == SpecialType::HighlightBoost) return ui.playPopup.boost1ProductId;
    // Most power-ups have a list of products: one for the first purchase in a level, one for the second, and so on.
    const auto products = ui.powerUpBar.powerUps.find(GetType());
    const bool hasList = products != ui.powerUpBar.powerUps.end();
    return hasList ? products->second.GetProduct(boughtCount) : GetBaseProductId();   // the base product has the usual price
}

std::string PowerUpBase::GetBaseProductId() const {
    const Product* product = GetConfiguration().GetBaseProduct(GetGoodType());
    return product ? product->id : "";
}

// Players can buy power-ups during a level. Returns what they get if they buy one of this kind now, or an empty value if the
// configuration has no such offer.
std::optional<Bundle> PowerUpBase::GetBundle() const {
    // Usually, each purchase in a level costs more than the one before, because it is another product. The price only stays the
    // same during a sale of all power-ups, and for players in an A/B test.
    const auto& experiments = DataFramework::Get<GameConfigBehaviour>()->GetExperimentConfiguration();
    const bool isPriceFixed = experiments.HasBundlePurchasingExperiment() || IsBoosterSaleRunning();
    const std::string productId = isPriceFixed ? GetBaseProductId() : GetCurrentProductId();

    auto bundle = GetConfiguration().GetBundleById(productId);   // the bundle has the same ID as the product
    Assert::IsTrue(bundle.has_value(), "product (" + productId + ") is null");
    if (!bundle) return {};
    const int count = (*bundle)[GetGoodType()];
    Assert::IsTrue(count > 0, fmt::format("bundle.GetGood({}).count > 0", Engine::ToName(GetGoodType())));
    return bundle;
}

// Players can buy power-ups during a level. Returns the product that they would buy now, which contains the price. GetBundle()
// returns what they get for it.
const Product* PowerUpBase::GetProduct() const {
    const auto bundle = GetBundle();
    const Product* product = bundle ? GetConfiguration().GetProductById(bundle->productId) : nullptr;
    ASSERT_PRESENT(product);
    return product;
}

void PowerUpBase::SetBoughtCount(int count) {
    boughtCount = count;
    UpdatePrice();
}

// Updates the price on the button, which events can lower. Most buttons show no price, because their power-ups are sold in a popup.
void PowerUpBase::UpdatePrice() {
    const bool showsPrice = look->costText != nullptr;
    offer = showsPrice ? GoldOffer::Find(GetBundle()) : std::nullopt;
    if (!offer) return;
    // GoldOffer::Find() doesn't know the discounts of events ("micro events"), so ask them for the price.
    offer->price = ActiveMicroEvents::GetPrice(offer->bundle, GetConfiguration().GetProductById(offer->bundle.productId)->price);
    look->costText->SetText(fmt::to_string(offer->price));
}

// --- Animations

void PowerUpBase::Highlight(bool isHighlighted) {
    if (isHighlighted && IsPadlocked()) return;
    if (isHighlighted) StopWobble();
    look->highLightAnimator->SetTrigger(isHighlighted ? "LowMatches" : "Idle");
}

void PowerUpBase::Beat() {
    if (!IsPadlocked()) look->highLightAnimator->SetTrigger("Beat");
}

void PowerUpBase::Freeze(bool freeze) {
    look->highLightAnimator->speed = freeze ? 0 : 1;
    look->rotatingComponent->isFrozen = freeze;
}

void PowerUpBase::Wobble(int repeat, std::function<void()> onComplete) {
    StopWobble();
    if (IsPadlocked() || Has(BlockedByFTUEWithoutLock)) return;
    wobbleRoutine = Commands::RunOn(PlayWobble(repeat, std::move(onComplete)), *this);
}

// Lets the button beat several times, with pauses, to remind the player of it.
CommandLibrary::CommandEnumerator PowerUpBase::PlayWobble(int repeat, std::function<void()> onComplete) {
    for (int i = 0; i < repeat; ++i) {
        co_yield Commands::WaitForSeconds(1.5);
        Beat();
        co_yield Commands::WaitForSeconds(2.3);
    }
    look->highLightAnimator->SetTrigger("Idle");
    wobbleRoutine = {};
    if (onComplete) onComplete();
}

// Ends the beats of the button that PlayWobble() has started.
void PowerUpBase::StopWobble() {
    if (!wobbleRoutine.IsRunning()) return;
    wobbleRoutine.Stop();
    GetTransform().SetLocalScale(startSize);
    look->highLightAnimator->SetTrigger("Idle");
}

}  // namespace Corvex::Zuzivaz
