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
constexpr float maskHeight = 85, fullMaskHeight = 90;

}  // namespace

void PiggyBankStatusIcon::Describe(Engine::Fields& fields) {
    AUTHORED(fields, goldenHoverMaskTransform, goldenHoverTransform, goldenFilling, bankIsFullSymbol, particleEffect,
             piggyBankIcon, piggyBankSaleIcon, percentageIcon, currentCoinContainer, coinsText, coinsToAddText,
             bankIsFullText, timerText, coinsToAddCG, shinyAnimator);
}

void PiggyBankStatusIcon::OnCreate() {
    ASSERT_PRESENT(goldenHoverMaskTransform, goldenHoverTransform, goldenFilling, bankIsFullSymbol, particleEffect, piggyBankIcon,
                   piggyBankSaleIcon, percentageIcon, currentCoinContainer, coinsText, coinsToAddText, bankIsFullText, timerText,
                   coinsToAddCG, shinyAnimator);
    particleEffect->SetActive(false);
    coinsToAddCG->alpha = 0;
}

// --- Showing the amount of gold

void PiggyBankStatusIcon::ForceUpdate(int coins, int maxCoins, bool showMaxNotifications, bool isInMap) {
    SetFilling(maxCoins > 0 ? static_cast<float>(coins) / static_cast<float>(maxCoins) : 0);
    SetFullMode(coins == maxCoins && showMaxNotifications);
    SetCoins(coins);
    ShowSale(isInMap && GetPlayer().GetProgress().GetEvent<PiggySaleSetting>().GetCurrentSale());
}

void PiggyBankStatusIcon::SetFilling(float share) {
    const float height = share == 1 ? fullMaskHeight : share * maskHeight;
    goldenHoverMaskTransform->SetHeight(height);
    goldenHoverTransform->GetObject().SetActive(share > 0 && share < 1);
    goldenFilling->SetFillAmount(share);
}

void PiggyBankStatusIcon::SetCoins(int coins) { coinsText->SetText(fmt::format("{:03}", coins)); }

void PiggyBankStatusIcon::SetFullMode(bool isOn) {
    maxSymbolsShown = isOn;
    bankIsFullSymbol->SetActive(isOn);
    bankIsFullText->GetObject().SetActive(isOn);   // replaces the amount
    coinsText->SetAlpha(isOn ? 0 : 1);
    shinyAnimator->GetObject().SetActive(isOn);
}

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

CommandEnumerator PiggyBankStatusIcon::ShowProgress(int from, int to, int maxCoins) {
    coinsToAddText->SetText(fmt::format("+{}", std::abs(to - from)));
    particleEffect->SetActive(true);
    co_yield Commands::AlphaTo(coinsToAddCG, 1, coinsToAddFadeDuration, Ease::InOutSin());
    const float before = goldenFilling->GetFillAmount();
    const float target = static_cast<float>(std::min(to, maxCoins)) / static_cast<float>(std::max(maxCoins, 1));
    const auto fill = [=, this](double share) { SetFilling(std::lerp(before, target, static_cast<float>(share))); };
    co_yield Commands::Parallel(Commands::Duration(fill, fillDuration, Ease::InOutSin()), CountUp(from, to, maxCoins));
    co_yield Commands::AlphaTo(coinsToAddCG, 0, coinsToAddFadeDuration, Ease::InOutSin());
    particleEffect->SetActive(false);
}

CommandEnumerator PiggyBankStatusIcon::CountUp(int from, int to, int maxCoins) {
    const int count = std::abs(to - from);
    const double pace = fillDuration / 2 / std::max(count, 1);
    int shown = from;
    for (int i = 0; i < count; ++i) {
        co_yield Commands::ScaleTo(coinsText, 1.25f, pace, Ease::InSin());
        if (shown < maxCoins) SetCoins(++shown);
        if (shown >= maxCoins && !maxSymbolsShown) Commands::RunOn(ShowFullSymbols(), *this);
        co_yield Commands::ScaleTo(coinsText, 1, pace, Ease::OutSin());
    }
}

CommandEnumerator PiggyBankStatusIcon::ShowFullSymbols() {
    SetFullMode(true);
    for (const float scale : {1.25f, 1.0f}) {
        co_yield Commands::Parallel(Commands::ScaleTo(bankIsFullText, scale, fullSymbolDuration / 2, Ease::InOutSin()),
                                    Commands::ScaleTo(bankIsFullSymbol, scale, fullSymbolDuration / 2, Ease::InOutSin()));
    }
}

}  // namespace Corvex
