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
constexpr double untilNoticed = 1.5;   // he looks at what has brought it first
constexpr double stepDuration = 0.1;
constexpr int particlesOfChange = 35;

// The more there is to count, the longer it takes.
struct CountUpTime {
    int below;
    double seconds;
};
constexpr CountUpTime countUpTimes[] = {{51, 1}, {201, 1.5}, {1001, 2}, {4001, 2.5}};
constexpr double longestCountUp = 3;

int GetStepCount(int difference) {
    const auto time = std::ranges::find_if(countUpTimes, [=](const auto& each) { return difference < each.below; });
    const double seconds = time == std::end(countUpTimes) ? longestCountUp : time->seconds;
    return std::min(difference, static_cast<int>(std::lround(seconds / stepDuration)));
}

// Bars that lie above each other count the same coins: each is heard once.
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
            *this, [this](Setting<>&) { OnCurrencyChanged(untilNoticed, true); });
    }
    ShowAtOnce();
}

void InterfaceCurrency::OnEnable() {
    ResetAddedText();
    GetTransform().SetLocalScale({1, 1, 1});   // it may have gone while it counted
    UpdateInternalCurrencyAmount();
    if (startWithResourceListeners) Write(std::max(textCurrency, std::min(seen[type], currency)));
    if (queue) return OnCurrencyChanged(untilNoticed, true);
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

// What he spends is taken from what is shown. What flies isn't: it may have been counted before it set out.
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
    GetTransform().SetLocalScale({1, 1, 1});   // it may just have been counting
    if (GetArrived() <= textCurrency) return queue.reset();
    queue = CommandQueue();
    queue->Enqueue(Commands::WaitForSecondsSafe(waitTime), Commands::Defer([=, this] { return CountSteps(playSound); }));
}

// Whole coins each time; the last step makes up for what that leaves out.
CommandDelegate InterfaceCurrency::CountSteps(bool playSound) {
    const int arrived = GetArrived(), difference = arrived - textCurrency;
    const bool isSeen = startWithResourceListeners && arrived <= seen[type];   // another bar has counted it meanwhile
    if (difference <= 0 || isSeen) {
        return Commands::Do([=, this] {
            Write(std::max(textCurrency, arrived));
            queue.reset();
        });
    }
    if (!startWithResourceListeners) seen[type] = std::max(seen[type], arrived);   // it has flown here: no other bar counts it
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

// "+ 25" jumps up beside the coins that burst from the bar, and falls out of view.
void InterfaceCurrency::ActivateAddedText(int amount) {
    ResetAddedText();
    addedText->SetText(fmt::format("+ {}", amount));
    addedTextRoutine = Commands::RunOn(
        ShowAddedLabel(addedText, baseAddedPos, [this] { EmitParticles(particlesOfChange); }), *this);
}

void InterfaceCurrency::PlayIntroAnimation() {
    if (animatorController) animatorController->Play("SlideIntro");   // and isn't seen at rest before
}

void InterfaceCurrency::PlayOutroAnimation() {
    if (animatorController) animatorController->SetTrigger("SlideOutro");
}

void InterfaceCurrency::PlayWiggleAnimation(int amountNecessaryForPurchase) {
    if (!animatorController || currency >= amountNecessaryForPurchase) return;
    if (animatorController->GetClipLength(wiggleState) <= 0) return;   // nobody would say that it has ended
    isAnimating = true;
    animatorController->SetTrigger("Wiggle");
}

void InterfaceCurrency::OnCurrencyButtonTriggered() {
    if (type == GoodType::Gold) goldTapped();
}

}  // namespace Corvex
