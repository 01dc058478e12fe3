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

// A display of gold changes by itself when the player's gold changes. All others wait until other code updates them, for example
// when coins have flown there.
void InterfaceCurrency::OnStart() {
    if (UpdatesItself() && type == GoodType::Gold) {
        GetPlayer().GetConsumables().GoldChanged().Add(
            *this, [this](Setting<>&) { OnCurrencyChanged(countDelay, /*playSound=*/true); });
    }
    ShowAtOnce();
}

// Shows the player's present amount, without goods that are still flying here. If the display was counting up when it was disabled,
// it counts up again instead.
void InterfaceCurrency::OnEnable() {
    ResetAddedText();
    GetTransform().SetLocalScale({1, 1, 1});   // it is still enlarged if it was disabled while it counted up
    UpdateInternalCurrencyAmount();
    if (UpdatesItself()) StartWithLastSeenNumber();
    const bool wasCountingUp = countingUp.has_value();   // when it was disabled
    if (wasCountingUp) {
        OnCurrencyChanged(countDelay, /*playSound=*/true);
    } else {
        ShowAtOnce();
    }
}

// When the display appears, it starts with the number that the player last saw on any display of this good. But it leaves out goods
// that will fly here, because the player must see how they are added. For example, if the last number was 100 gold, and 30 of it
// will fly here, the display starts with 70.
void InterfaceCurrency::StartWithLastSeenNumber() {
    int& lastSeen = lastSeenNumbers[type];
    const bool willGoodsFlyHere = onHold.GetCount() > 0;
    if (willGoodsFlyHere) lastSeen = std::min(lastSeen, GetArrivedAmount());
    const int firstNumber = std::min(lastSeen, ownedAmount);
    ShowNumber(std::max(displayedNumber, firstNumber));   // never lowers the number that this display already shows
}

void InterfaceCurrency::OnUpdate() {
    const bool haveGoodsArrived = !countingUp && GetArrivedAmount() > displayedNumber;
    if (haveGoodsArrived) OnCurrencyChanged(0, /*playSound=*/true, ownedAmount);
    // `running` is a copy, because the commands may reset `countingUp`.
    if (const auto running = countingUp) running->Update(Engine::Clock::GetDelta());
}

int InterfaceCurrency::GetOnHold() const { return GetPlayer().GetConsumables().GetHiddenAmount(type) + onHold.GetCount(); }
int InterfaceCurrency::GetArrivedAmount() const { return std::max(ownedAmount - GetOnHold(), 0); }

void InterfaceCurrency::UpdateInternalCurrencyAmount() {
    const auto* setting = GetPlayer().GetConsumables().GetGoodSetting(type);
    StoreAmount(setting ? setting->GetValue() : 0);
}

// Stores how much the player has now. If that is more than before, the displayed number stays, because it has to count up later.
void InterfaceCurrency::StoreAmount(int newAmount) {
    const int spent = ownedAmount - newAmount;
    ownedAmount = newAmount;
    if (spent > 0) return ShowPayment(spent);
    ShowNumber(displayedNumber);   // if the display is visible, this records that the player has seen the number
    // The last seen number can be from another display, and from before a payment. Then it is too high.
    lastSeenNumbers[type] = std::min(lastSeenNumbers[type], newAmount);
}

// Lowers the displayed number after a payment, but not below the amount that has arrived here. For example, the player had 100
// gold, of which 30 is still flying here, so the number was 70. If they have paid 20, it falls to 50.
void InterfaceCurrency::ShowPayment(int spent) {
    const int loweredNumber = std::max(displayedNumber - spent, GetArrivedAmount());
    if (loweredNumber < displayedNumber) ShowNumber(loweredNumber);
    // Other displays start with the last number that the player has seen, so it falls, too.
    lastSeenNumbers[type] = GetObject().IsActive() ? displayedNumber : std::min(lastSeenNumbers[type], ownedAmount);
}

void InterfaceCurrency::ShowAtOnce() {
    UpdateInternalCurrencyAmount();
    ShowNumber(std::max(displayedNumber, GetArrivedAmount()));
    countingUp.reset();
}

void InterfaceCurrency::HardSetCurrency(int value, bool stopCounting) {
    ownedAmount = value;
    ShowNumber(value);
    if (stopCounting) countingUp.reset();
}

// Shows that the player's amount has changed: to `newAmount`, or to the saved amount if that is empty. After a payment, the number
// falls immediately. After a win, it counts up after waitTime seconds.
void InterfaceCurrency::OnCurrencyChanged(double waitTime, bool playSound, std::optional<int> newAmount) {
    if (newAmount) {
        StoreAmount(*newAmount);   // lowers the displayed number after a payment
    } else {
        UpdateInternalCurrencyAmount();   // calls StoreAmount() with the saved amount
    }
    GetTransform().SetLocalScale({1, 1, 1});   // the display is still enlarged if its last animation was interrupted
    const bool mustCountUp = GetArrivedAmount() > displayedNumber;   // goods that are still flying here aren't included
    if (mustCountUp) {
        countingUp = CommandQueue();
        countingUp->Enqueue(Commands::WaitForSecondsIfAny(waitTime), Commands::Defer([=, this] { return CountUp(playSound); }));
    } else {
        countingUp.reset();
    }
}

// Lets the displayed number count up to the player's amount. If the player has already seen another display count the same coins,
// this one only shows the result.
CommandDelegate InterfaceCurrency::CountUp(bool playSound) {
    const int target = GetArrivedAmount();
    const bool haveCoinsFlownHere = !UpdatesItself();   // such displays only change when coins have flown there
    const bool hasOtherDisplayCounted = target <= lastSeenNumbers[type] && !haveCoinsFlownHere;
    if (target <= displayedNumber || hasOtherDisplayCounted) {
        return Commands::Do([=, this] {
            ShowNumber(std::max(displayedNumber, target));   // only payments lower the number
            countingUp.reset();
        });
    }
    // Coins that have flown here are only counted here. So all other displays must treat them as seen.
    if (haveCoinsFlownHere) lastSeenNumbers[type] = std::max(lastSeenNumbers[type], target);
    ActivateAddedText(target - displayedNumber);
    return CountSteps(target, playSound);
}

// Lets the displayed number rise to `target` in steps of the same size.
CommandDelegate InterfaceCurrency::CountSteps(int target, bool playSound) {
    const int difference = target - displayedNumber;
    const int steps = GetStepCount(difference);
    const auto addCoins = [this, coins = difference / steps] { ShowNumber(displayedNumber + coins); };
    const auto showExactResult = [this, target] { ShowNumber(target); };   // the division may have left a remainder
    return Commands::Sequence(
        Commands::Repeat(steps, playSound ? Commands::Do(PlayCoin) : Commands::None(), Commands::Do(addCoins),
                         // The display grows and shrinks a little in each step. Together, both take stepDuration.
                         Commands::ScaleTo(*this, 1.07f, 0.03), Commands::ScaleTo(*this, 1.04f, 0.07)),
        Commands::Do(showExactResult), Commands::ScaleTo(*this, 1, 0.3), Commands::Do([this] { countingUp.reset(); }));
}

void InterfaceCurrency::ShowNumber(int number) {
    displayedNumber = number;
    if (GetObject().IsActive()) lastSeenNumbers[type] = std::max(lastSeenNumbers[type], number);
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
    if (!animatorController || !IsActiveAndEnabled() || ownedAmount >= amountNecessaryForPurchase) return;
    if (animatorController->GetClipLength(wiggleState) <= 0) return;   // without this clip, isAnimating would stay true
    isAnimating = true;
    animatorController->SetTrigger("Wiggle");
}

void InterfaceCurrency::OnCurrencyButtonTriggered() {
    if (type == GoodType::Gold) goldTapped();
}

}  // namespace Corvex
