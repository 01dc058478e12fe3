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
    const auto time = std::ranges::find_if(countUpTimes, [=](const auto& each) { return difference < each.below; });
    const double seconds = time == std::end(countUpTimes) ? maxCountUpSeconds : time->seconds;
    return std::min(difference, static_cast<int>(std::lround(seconds / stepDuration)));
}

// Plays the sound only once per frame, because several bars may count the same coins.
void PlayCoin() {
    static double heardAt = -1;
    const double now = Engine::Clock::GetTime();
    if (std::exchange(heardAt, now) != now) AudioController::GetInstance().PlayAudio(SoundEffectType::AddCoin);
}

}  // namespace

void InterfaceCurrency::Describe(Engine::Fields& fields) {
    AUTHORED(fields, currencyTextField, addedText, type, button, addParticles, addHeartParticles,
             startWithResourceListeners);
}

void InterfaceCurrency::OnCreate() {
    ASSERT_PRESENT(currencyTextField, addedText, addParticles);
    baseAddedPos = addedText->GetTransform().GetLocalPosition();
    addedText->SetAlpha(0);
    if (button) {
        button->tag = UI::ButtonTag::MenuBar;
        button->clicked.Add(this, &InterfaceCurrency::OnCurrencyButtonTriggered);
    }
    animatorController = GetComponent<Engine::Animator>();
    if (!animatorController) return;
    animatorController->stateExited.Add(*this, [this](std::string_view state) {
        if (state == wiggleState) OnEndWiggleAnimation();
    });
}

void InterfaceCurrency::OnStart() {
    if (startWithResourceListeners && type == GoodType::Gold) {
        GetPlayer().GetConsumables().GoldChanged().Add(
            *this, [this](Setting<>&) { OnCurrencyChanged(countDelay, true); });
    }
    ShowAtOnce();
}

void InterfaceCurrency::OnEnable() {
    ResetAddedText();
    GetTransform().SetLocalScale({1, 1, 1});   // the bar is still enlarged if it was disabled while it counted up
    UpdateInternalCurrencyAmount();
    if (startWithResourceListeners) {
        // Goods that will fly to this bar count as unseen, even if another bar has already shown them.
        if (onHold.GetCount() > 0) seen[type] = std::min(seen[type], GetArrived());
        Write(std::max(textCurrency, std::min(seen[type], currency)));
    }
    if (queue) return OnCurrencyChanged(countDelay, true);
    ShowAtOnce();
}

void InterfaceCurrency::OnUpdate() {
    if (!queue && GetArrived() > textCurrency) OnCurrencyChanged(0, true, currency);
    if (const auto running = queue) running->Update(Engine::Clock::GetDelta());
}

int InterfaceCurrency::GetOnHold() const { return GetPlayer().GetConsumables().GetGoodOnHold(type) + onHold.GetCount(); }
int InterfaceCurrency::GetArrived() const { return std::max(currency - GetOnHold(), 0); }

void InterfaceCurrency::UpdateInternalCurrencyAmount() {
    const auto* setting = GetPlayer().GetConsumables().GetGoodSetting(type);
    Follow(setting ? setting->GetValue() : 0);
}

// Stores the player's new amount. The displayed number only falls by the amount that the player has spent. The number
// doesn't fall when goods are put on hold, even if it already includes these goods.
void InterfaceCurrency::Follow(int amount) {
    const int spent = std::max(currency - amount, 0);
    currency = amount;
    Write(std::max(textCurrency - spent, std::min(textCurrency, GetArrived())));
    seen[type] = std::min(seen[type], spent > 0 && GetObject().IsActive() ? textCurrency : amount);
}

void InterfaceCurrency::ShowAtOnce() {
    UpdateInternalCurrencyAmount();
    Write(std::max(textCurrency, GetArrived()));
    queue.reset();
}

void InterfaceCurrency::HardSetCurrency(int value, bool stopRunningQueue) {
    currency = value;
    Write(value);
    if (stopRunningQueue) queue.reset();
}

void InterfaceCurrency::OnCurrencyChanged(double waitTime, bool playSound, std::optional<int> forceSetCurrency) {
    if (forceSetCurrency) {
        Follow(*forceSetCurrency);
    } else {
        UpdateInternalCurrencyAmount();
    }
    GetTransform().SetLocalScale({1, 1, 1});   // the bar is still enlarged if its last animation was interrupted
    if (GetArrived() <= textCurrency) return queue.reset();
    queue = CommandQueue();
    queue->Enqueue(Commands::WaitForSecondsSafe(waitTime), Commands::Defer([=, this] { return CountSteps(playSound); }));
}

// Adds the same number of coins in each step. At the end, writes the exact amount, because the division may leave a remainder.
CommandDelegate InterfaceCurrency::CountSteps(bool playSound) {
    const int arrived = GetArrived(), difference = arrived - textCurrency;
    const bool isSeen = startWithResourceListeners && arrived <= seen[type];   // another bar has already counted up to this amount
    if (difference <= 0 || isSeen) {
        return Commands::Do([=, this] {
            Write(std::max(textCurrency, arrived));
            queue.reset();
        });
    }
    // Other bars needn't count up these coins again, because the player has seen them fly to this bar.
    if (!startWithResourceListeners) seen[type] = std::max(seen[type], arrived);
    ActivateAddedText(difference);
    const int steps = GetStepCount(difference);

    const auto addCoins = [this, coins = difference / steps] { Write(textCurrency + coins); };
    return Commands::Sequence(
        Commands::Repeat(steps, playSound ? Commands::Do(PlayCoin) : Commands::None(),
                         Commands::Do(addCoins), Commands::ScaleTo(*this, 1.07f, 0.03),
                         Commands::ScaleTo(*this, 1.04f, 0.07)),
        Commands::Do([this, arrived] { Write(arrived); }), Commands::ScaleTo(*this, 1, 0.3),
        Commands::Do([this] { queue.reset(); }));
}

void InterfaceCurrency::Write(int amount) {
    textCurrency = amount;
    if (GetObject().IsActive()) seen[type] = std::max(seen[type], amount);
    currencyTextField->SetText(fmt::to_string(amount));
}

void InterfaceCurrency::ResetAddedText() {
    addedTextRoutine.Stop();
    Engine::Transform& place = addedText->GetTransform();
    place.SetLocalPosition(baseAddedPos);
    place.SetLocalScale({1, 1, 1});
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
