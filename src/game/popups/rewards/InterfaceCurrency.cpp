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
    LIST_FIELDS(fields, currencyTextField, addedText, type, button, addParticles, addHeartParticles, startWithResourceListeners);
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

// This class is a number on the screen that shows how much gold the player has. (It could also show other goods, but no screen
// needs that.) It usually follows each change. But if won coins fly to it, the number only changes when they arrive: the code that
// moves them calls OnCurrencyChanged().
void InterfaceCurrency::OnStart() {
    const bool followsChanges = type == GoodType::Gold && !IsTargetOfFlyingCoins();
    if (followsChanges) {
        GetPlayer().GetConsumables().GoldChanged().Add(
            *this, [this](Setting<>&) { OnCurrencyChanged(countDelay, /*playSound=*/true); });
    }
    ShowAtOnce();
}

// Called when this display of the player's gold (or of another good) appears. Usually, it shows the present amount at once. But if
// it disappeared while its number was counting up, it counts up again, from the number that the player saw last.
void InterfaceCurrency::OnEnable() {
    ResetAddedText();                          // for example "+ 25"
    GetTransform().SetLocalScale({1, 1, 1});   // the display grows while it counts up
    UpdateInternalCurrencyAmount();            // stores how much the player has now
    if (!IsTargetOfFlyingCoins()) StartWithLastSeenNumber();   // otherwise, the code that moves the coins sets the first number
    const bool wasCountingUp = countingUp.has_value();
    if (wasCountingUp) {
        OnCurrencyChanged(countDelay, /*playSound=*/true);
    } else {
        ShowAtOnce();
    }
}

// Several screens display the player's gold. When a display appears, it starts with the number that the player last saw on any of
// them, so that the number doesn't jump.
void InterfaceCurrency::StartWithLastSeenNumber() {
    int& lastSeen = lastSeenNumbers[type];
    // But if gold will soon fly to this display, it must not include this gold yet. For example, the player has 100 gold, and has
    // already seen this number elsewhere. If 30 of it will fly here, this display starts with 70.
    const bool willGoodsFlyHere = onHold.GetCount() > 0;
    if (willGoodsFlyHere) lastSeen = std::min(lastSeen, GetArrivedAmount());
    const int firstNumber = std::min(lastSeen, ownedAmount);   // never more than the player has
    ShowNumber(std::max(displayedNumber, firstNumber));        // only payments lower the number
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

// Stores how much gold (or another good) the player has now. After a payment, the displayed number falls at once. But if the player
// has won something, the number stays the same for now, and counts up later.
void InterfaceCurrency::StoreAmount(int newAmount) {
    const int spent = ownedAmount - newAmount;
    ownedAmount = newAmount;
    if (spent > 0) return ShowPayment(spent);
    // This doesn't change the display. But if the player can see it, ShowNumber() also stores the number in `lastSeenNumbers`, with
    // which other displays start.
    ShowNumber(displayedNumber);
    // The stored number can be too high. For example, another display has shown 100, and was removed before the player paid 20.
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

// Called when the player has won or spent gold, for example, and the displayed number has to change. After a payment, it falls at
// once. After a win, it counts up after `waitTime` seconds. `newAmount` is what the player has now. If it is empty, it is read from
// the player's saved data.
void InterfaceCurrency::OnCurrencyChanged(double waitTime, bool playSound, std::optional<int> newAmount) {
    if (newAmount) {
        StoreAmount(*newAmount);   // also lowers the displayed number after a payment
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

// Lets the displayed number rise to what the player has now, for example of gold. Several screens display this amount. If the
// player has already seen it on another display, this one shows it at once, without counting.
CommandDelegate InterfaceCurrency::CountUp(bool playSound) {
    const int target = GetArrivedAmount();
    const bool isSeenElsewhere = target <= lastSeenNumbers[type];
    const bool canSkipCounting = isSeenElsewhere && !IsTargetOfFlyingCoins();   // coins that have flown here are always counted
    if (target <= displayedNumber || canSkipCounting) {
        return Commands::Do([=, this] {
            ShowNumber(std::max(displayedNumber, target));   // only payments lower the number
            countingUp.reset();
        });
    }
    // From now on, the target counts as seen, so that no other display counts the same coins.
    if (IsTargetOfFlyingCoins()) lastSeenNumbers[type] = std::max(lastSeenNumbers[type], target);
    ActivateAddedText(target - displayedNumber);   // shows, for example, "+ 25"
    return CountSteps(target, playSound);
}

// Lets the displayed number rise to `target` in steps of the same size. The larger the difference, the more steps.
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
