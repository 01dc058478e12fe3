#include "game/popups/rewards/InterfaceCurrency.h"

#include "engine/core/Clock.h"
#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/audio/AudioController.h"
#include "game/foundation/commands/Commands.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/foundation/logging/Assert.h"
#include "game/popups/rewards/AddedLabel.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserConsumables.h"

namespace Corvex {

using CommandLibrary::CommandDelegate;
using CommandLibrary::CommandQueue;
using CommandLibrary::Commands;
using Engine::Vector3;

REGISTER_COMPONENT(InterfaceCurrency)

namespace {

constexpr std::string_view wiggleState = "CurrencyBarWiggle";
// Seconds before a bar counts up. Until then, the player is still looking at the place where the gold came from.
constexpr double countDelay = 1.5;
constexpr double stepDuration = 0.1;
constexpr int particlesOfChange = 35;

// Counting up takes longer for larger differences: `seconds` for a difference less than `below`.
struct CountUpTime {
    int below;
    double seconds;
};
constexpr CountUpTime countUpTimes[] = {{51, 1}, {201, 1.5}, {1001, 2}, {4001, 2.5}};
constexpr double maxCountUpSeconds = 3;

int GetStepCount(int difference) {
    const auto time = std::ranges::find_if(countUpTimes, [=](const auto& entry) { return difference < entry.below; });
    const double seconds = time == std::end(countUpTimes) ? maxCountUpSeconds : time->seconds;
    return std::min(difference, static_cast<int>(std::lround(seconds / stepDuration)));
}

// Plays the sound only once per frame, because several bars may count the same coins.
void PlayCoin() {
    static double lastPlayedAt = -1;
    const double now = Engine::Clock::GetTime();
    if (lastPlayedAt == now) return;
    lastPlayedAt = now;
    AudioController::GetInstance().PlayAudio(SoundEffectType::AddCoin);
}

}  // namespace

void InterfaceCurrency::Describe(Engine::Fields& fields) {
    AUTHORED(fields, currencyTextField, addedText, type, button, addParticles, addHeartParticles,
             startWithResourceListeners);
}

// Some bars are also a button, which opens the shop, and some have animations.
void InterfaceCurrency::OnCreate() {
    ASSERT_PRESENT(currencyTextField, addedText, addParticles);
    baseAddedPos = addedText->GetTransform().GetLocalPosition();
    addedText->SetAlpha(0);
    if (button) {
        button->tag = UI::ButtonTag::MenuBar;   // works even while the player moves to another page
        button->clicked.Add(this, &InterfaceCurrency::OnCurrencyButtonTriggered);
    }
    animatorController = GetComponent<Engine::Animator>();
    if (!animatorController) return;
    animatorController->stateExited.Add(*this, [this](std::string_view state) {
        if (state == wiggleState) OnEndWiggleAnimation();
    });
}

// Gold bars follow the player's gold, unless other code updates them, for example when coins arrive there.
void InterfaceCurrency::OnStart() {
    if (UpdatesItself() && type == GoodType::Gold) {
        GetPlayer().GetConsumables().GoldChanged().Add(
            *this, [this](Setting<>&) { OnCurrencyChanged(countDelay, /*playSound=*/true); });
    }
    ShowAtOnce();
}

// A bar that appears starts with the number that the player last saw on any bar. If it was counting up before, it counts on.
// `currency` is what the player has, and `textCurrency` is the displayed number. Bars that don't update themselves wait for the
// code that lets coins fly to them.
void InterfaceCurrency::OnEnable() {
    ResetAddedText();
    GetTransform().SetLocalScale({1, 1, 1});   // the bar is still enlarged if it was disabled while it counted up
    UpdateInternalCurrencyAmount();
    if (UpdatesItself()) {
        // Goods that will fly to this bar count as unseen, even if another bar has already shown them.
        if (onHold.GetCount() > 0) seen[type] = std::min(seen[type], GetArrived());
        const int lastSeenNumber = std::min(seen[type], currency);
        ShowNumber(std::max(textCurrency, lastSeenNumber));   // never lowers the bar's own number: only payments do that
    }
    const bool wasCounting = queue.has_value();
    if (wasCounting) return OnCurrencyChanged(countDelay, /*playSound=*/true);
    ShowAtOnce();
}

void InterfaceCurrency::OnUpdate() {
    const bool haveGoodsArrived = !queue && GetArrived() > textCurrency;
    if (haveGoodsArrived) OnCurrencyChanged(0, /*playSound=*/true, currency);
    if (const auto running = queue) running->Update(Engine::Clock::GetDelta());   // a copy, because commands may reset `queue`
}

int InterfaceCurrency::GetOnHold() const { return GetPlayer().GetConsumables().GetHiddenAmount(type) + onHold.GetCount(); }
int InterfaceCurrency::GetArrived() const { return std::max(currency - GetOnHold(), 0); }

void InterfaceCurrency::UpdateInternalCurrencyAmount() {
    const auto* setting = GetPlayer().GetConsumables().GetGoodSetting(type);
    StoreAmount(setting ? setting->GetValue() : 0);
}

// Stores the player's new amount. The displayed number, textCurrency, falls by what the player has spent, but not below their new
// amount without goods on hold. If they haven't spent anything, it doesn't fall, even if it includes goods that are now on hold.
void InterfaceCurrency::StoreAmount(int newAmount) {
    const int spent = std::max(currency - newAmount, 0);
    currency = newAmount;
    const int lowestNumber = std::min(textCurrency, GetArrived());   // the number can't rise here, because it has to count up
    const int newNumber = std::max(textCurrency - spent, lowestNumber);
    ShowNumber(newNumber);
    // Other bars start with the last number that the player has seen. If this bar is visible, that is its number after the payment.
    const bool isPaymentSeen = spent > 0 && GetObject().IsActive();
    seen[type] = std::min(seen[type], isPaymentSeen ? newNumber : newAmount);
}

void InterfaceCurrency::ShowAtOnce() {
    UpdateInternalCurrencyAmount();
    ShowNumber(std::max(textCurrency, GetArrived()));
    queue.reset();
}

void InterfaceCurrency::HardSetCurrency(int value, bool stopRunningQueue) {
    currency = value;
    ShowNumber(value);
    if (stopRunningQueue) queue.reset();
}

// Shows that the player's amount has changed. After a payment, the number falls at once. After a win, it counts up after waitTime
// seconds, but leaves out goods that are still flying to a counter.
void InterfaceCurrency::OnCurrencyChanged(double waitTime, bool playSound, std::optional<int> forceSetCurrency) {
    // Both functions also lower the displayed number if the player has paid.
    if (forceSetCurrency) {
        StoreAmount(*forceSetCurrency);
    } else {
        UpdateInternalCurrencyAmount();
    }
    GetTransform().SetLocalScale({1, 1, 1});   // the bar is still enlarged if its last animation was interrupted
    const bool mustCountUp = GetArrived() > textCurrency;
    if (!mustCountUp) return queue.reset();
    queue = CommandQueue();
    queue->Enqueue(Commands::WaitForSecondsIfAny(waitTime), Commands::Defer([=, this] { return CountSteps(playSound); }));
}

// Counts up to the player's amount. Adds the same number of coins in each step. At the end, shows the exact amount, because the
// division may leave a remainder. Most bars update themselves, and skip the counting if the player has already seen the amount on
// another bar. The others only count when coins arrive there, and the player expects to see that.
CommandDelegate InterfaceCurrency::CountSteps(bool playSound) {
    const int arrived = GetArrived(), difference = arrived - textCurrency;
    const bool hasOtherBarCounted = UpdatesItself() && arrived <= seen[type];   // `seen` is the last amount on any bar
    if (difference <= 0 || hasOtherBarCounted) {
        return Commands::Do([=, this] {
            ShowNumber(std::max(textCurrency, arrived));
            queue.reset();
        });
    }
    // Coins have flown to this bar. Records the amount now, before the bar has counted up, so that no other bar counts the same
    // coins.
    if (!UpdatesItself()) seen[type] = std::max(seen[type], arrived);
    ActivateAddedText(difference);
    const int steps = GetStepCount(difference);

    const auto addCoins = [this, coins = difference / steps] { ShowNumber(textCurrency + coins); };
    return Commands::Sequence(
        Commands::Repeat(steps, playSound ? Commands::Do(PlayCoin) : Commands::None(), Commands::Do(addCoins),
                         // The bar throbs: it grows and shrinks a little in each step. Together, both take stepDuration.
                         Commands::ScaleTo(*this, 1.07f, 0.03), Commands::ScaleTo(*this, 1.04f, 0.07)),
        Commands::Do([this, arrived] { ShowNumber(arrived); }), Commands::ScaleTo(*this, 1, 0.3),
        Commands::Do([this] { queue.reset(); }));
}

void InterfaceCurrency::ShowNumber(int number) {
    textCurrency = number;
    if (GetObject().IsActive()) seen[type] = std::max(seen[type], number);
    currencyTextField->SetText(fmt::to_string(number));
}

// Hides the label that tells how much was added, and ends its animation.
void InterfaceCurrency::ResetAddedText() {
    addedTextRoutine.Stop();
    addedText->GetTransform().SetLocalPosition(baseAddedPos);
    addedText->GetTransform().SetLocalScale({1, 1, 1});
    addedText->SetAlpha(0);
}

// Shows, for example, "+ 25" next to the bar, together with a burst of coins.
void InterfaceCurrency::ActivateAddedText(int amount) {
    ResetAddedText();
    addedText->SetText(fmt::format("+ {}", amount));
    addedTextRoutine = Commands::RunOn(
        ShowAddedLabel(addedText, baseAddedPos, [this] { EmitParticles(particlesOfChange); }), *this);
}

void InterfaceCurrency::PlayIntroAnimation() {
    // Starts in this frame, so that the bar never flashes at its final position.
    if (animatorController) animatorController->Play("SlideIntro");
}

void InterfaceCurrency::PlayOutroAnimation() {
    if (animatorController && IsActiveAndEnabled()) animatorController->SetTrigger("SlideOutro");
}

// Shakes the bar if the player can't afford something.
void InterfaceCurrency::PlayWiggleAnimation(int amountNecessaryForPurchase) {
    if (!animatorController || !IsActiveAndEnabled() || currency >= amountNecessaryForPurchase) return;
    if (animatorController->GetClipLength(wiggleState) <= 0) return;   // without this clip, isAnimating would stay true
    isAnimating = true;
    animatorController->SetTrigger("Wiggle");
}

void InterfaceCurrency::OnCurrencyButtonTriggered() {
    if (type == GoodType::Gold) goldTapped();
}

}  // namespace Corvex
