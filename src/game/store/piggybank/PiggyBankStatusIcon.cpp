#include "game/store/piggybank/PiggyBankStatusIcon.h"

#include <algorithm>

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/foundation/commands/Commands.h"
#include "game/foundation/logging/Assert.h"
#include "game/state/events/PiggySaleSetting.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserProgress.h"

namespace Corvex {

using CommandLibrary::CommandEnumerator;
using CommandLibrary::Commands;
using CommandLibrary::Ease;

REGISTER_COMPONENT(PiggyBankStatusIcon)

namespace {

constexpr double coinsToAddFadeDuration = 0.3, fillDuration = 1, fullSymbolDuration = 0.3;
constexpr float maxSurfaceHeight = 85, pictureHeight = 90;

}  // namespace

void PiggyBankStatusIcon::Describe(Engine::Fields& fields) {
    LIST_FIELDS(fields, goldenHoverMaskTransform, goldenHoverTransform, goldenFilling, bankIsFullSymbol, particleEffect,
                piggyBankIcon, piggyBankSaleIcon, percentageIcon, currentCoinContainer, coinsText, coinsToAddText, bankIsFullText,
                timerText, coinsToAddCG, shinyAnimator);
}

void PiggyBankStatusIcon::OnCreate() {
    ASSERT_PRESENT(goldenHoverMaskTransform, goldenHoverTransform, goldenFilling, bankIsFullSymbol, particleEffect, piggyBankIcon,
                   piggyBankSaleIcon, percentageIcon, currentCoinContainer, coinsText, coinsToAddText, bankIsFullText, timerText,
                   coinsToAddCG, shinyAnimator);
}

// Resets what ShowProgress() changes. Its animation stops if the icon disappears, for example because the player leaves the won
// level.
void PiggyBankStatusIcon::OnEnable() {
    particleEffect->SetActive(false);
    coinsToAddCG->alpha = 0;
    coinsText->GetTransform().SetLocalScale(Engine::Vector3(1));
}

// --- Showing the amount of gold

// Shows the amount of gold without an animation. If `showMaxNotifications` is true, and the bank is full, a text and a sign say so.
// On the map (`isInMap`), a sale replaces the amount.
void PiggyBankStatusIcon::ForceUpdate(int coins, int maxCoins, bool showMaxNotifications, bool isInMap) {
    SetFilling(maxCoins > 0 ? static_cast<float>(coins) / static_cast<float>(maxCoins) : 0);
    SetFullMode(coins == maxCoins && showMaxNotifications);
    SetCoins(coins);
    ShowSale(isInMap && GetPlayer().GetProgress().GetEvent<PiggySaleSetting>().GetCurrentSale());
}

// Shows how much gold is in the piggy bank, from 0 (empty) to 1 (full). Unless it is empty or full, the surface of the gold gleams.
void PiggyBankStatusIcon::SetFilling(float share) {
    const bool isFull = share == 1, isEmpty = share <= 0;
    goldenFilling->SetFillAmount(share);
    // This invisible object is as high as the gold. The gleam is at its upper edge, so it rises together with the gold. If the bank
    // is full, the gold covers the whole picture, and there is no gleam.
    goldenHoverMaskTransform->SetHeight(isFull ? pictureHeight : share * maxSurfaceHeight);
    const auto& gleam = goldenHoverTransform;
    gleam->GetObject().SetActive(!isEmpty && !isFull);
}

void PiggyBankStatusIcon::SetCoins(int coins) { coinsText->SetText(fmt::format("{:03}", coins)); }

// If the piggy bank is full, a text and a sign say so, and it shines.
void PiggyBankStatusIcon::SetFullMode(bool isOn) {
    maxSymbolsShown = isOn;
    bankIsFullSymbol->SetActive(isOn);
    bankIsFullText->GetObject().SetActive(isOn);   // replaces the amount
    coinsText->SetAlpha(isOn ? 0 : 1);
    shinyAnimator->GetObject().SetActive(isOn);
}

// During a sale, the icon shows another picture and how much time is left, instead of the amount of gold.
void PiggyBankStatusIcon::ShowSale(bool isOnSale) {
    piggyBankIcon->SetActive(!isOnSale);
    currentCoinContainer->SetActive(!isOnSale);
    timerText->GetObject().SetActive(isOnSale);
    piggyBankSaleIcon->SetActive(isOnSale);
    percentageIcon->SetActive(isOnSale);
    bankIsFullSymbol->SetActive(maxSymbolsShown && !isOnSale);
    bankIsFullText->GetObject().SetActive(maxSymbolsShown && !isOnSale);
    if (isOnSale) timerText->SetText(GetPlayer().GetProgress().GetEvent<PiggySaleSetting>().GetTimeLeft());
}

// --- Animating new gold

// Shows how new gold fills the piggy bank. `newCoins` can be more than fits in.
CommandEnumerator PiggyBankStatusIcon::ShowProgress(int oldCoins, int newCoins, int maxCoins) {
    coinsToAddText->SetText(fmt::format("+{}", newCoins - oldCoins));
    particleEffect->SetActive(true);
    co_yield Commands::AlphaTo(coinsToAddCG, 1, coinsToAddFadeDuration, Ease::InOutSin());
    const float oldFilling = goldenFilling->GetFillAmount();
    const float newFilling = static_cast<float>(std::min(newCoins, maxCoins)) / static_cast<float>(std::max(maxCoins, 1));
    const auto fill = [=, this](double progress) { SetFilling(std::lerp(oldFilling, newFilling, static_cast<float>(progress))); };
    co_yield Commands::Parallel(Commands::Duration(fill, fillDuration, Ease::InOutSin()), CountUp(oldCoins, newCoins, maxCoins));
    co_yield Commands::AlphaTo(coinsToAddCG, 0, coinsToAddFadeDuration, Ease::InOutSin());
    particleEffect->SetActive(false);
}

// The number grows and shrinks for each new coin. When the piggy bank is full, the number stays the same, and the signs for a full
// bank appear.
CommandEnumerator PiggyBankStatusIcon::CountUp(int oldCoins, int newCoins, int maxCoins) {
    const int addedCoins = newCoins - oldCoins;
    const double secondsPerStep = fillDuration / 2 / std::max(addedCoins, 1);   // there are two steps for each coin
    int displayedCoins = oldCoins;
    for (int i = 0; i < addedCoins; ++i) {
        co_yield Commands::ScaleTo(coinsText, 1.25f, secondsPerStep, Ease::InSin());
        if (displayedCoins < maxCoins) {
            ++displayedCoins;
            SetCoins(displayedCoins);
        }
        if (displayedCoins >= maxCoins && !maxSymbolsShown) Commands::RunOn(ShowFullSymbols(), *this);
        co_yield Commands::ScaleTo(coinsText, 1, secondsPerStep, Ease::OutSin());
    }
}

// The text and the sign for a full piggy bank appear, grow, and shrink again.
CommandEnumerator PiggyBankStatusIcon::ShowFullSymbols() {
    SetFullMode(true);
    for (const float scale : {1.25f, 1.0f}) {
        co_yield Commands::Parallel(Commands::ScaleTo(bankIsFullText, scale, fullSymbolDuration / 2, Ease::InOutSin()),
                                    Commands::ScaleTo(bankIsFullSymbol, scale, fullSymbolDuration / 2, Ease::InOutSin()));
    }
}

}  // namespace Corvex
