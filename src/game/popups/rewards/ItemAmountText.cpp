#include "game/popups/rewards/ItemAmountText.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/foundation/commands/Commands.h"
#include "game/foundation/extensions/Translation.h"
#include "game/foundation/logging/Assert.h"
#include "game/popups/rewards/InterfaceReward.h"

namespace Corvex {

using CommandLibrary::Commands;
using CommandLibrary::Ease;

REGISTER_COMPONENT(ItemAmountText)

namespace {

constexpr double fadeDuration = 0.3;

}  // namespace

void ItemAmountText::Describe(Engine::Fields& fields) {
    LIST_FIELDS(fields, amountText, canvasGroup);
}

void ItemAmountText::OnCreate() {
    ASSERT_PRESENT(amountText, canvasGroup);
}

// Returns, for example, "x3", "90m" or "25".
std::string ItemAmountText::Format(int amount, Kind kind) {
    switch (kind) {
        case Kind::Count: return fmt::format("x{}", amount);
        case Kind::Minutes: return InterfaceReward::FormatDuration(std::chrono::minutes(amount));
        case Kind::Gold: return fmt::to_string(amount);
        case Kind::AdditionalGold: return Translate("pu_rewards_bonus", amount);
    }
    return {};
}

// Shows the amount of a reward next to its icon, for example "x3". After about `duration` seconds, the text fades out again,
// because the icon then flies away. With `stayVisible`, or if `duration` is 0, the text stays until Hide() is called.
void ItemAmountText::Show(int amount, Kind kind, double duration, bool stayVisible) {
    amountText->SetText(Format(amount, kind));
    const auto fadeTo = [this](float alpha) {
        return Commands::AlphaTo(canvasGroup, alpha, fadeDuration, Ease::InOutSin());
    };
    const bool mustFadeOut = duration > 0 && !stayVisible;
    if (!mustFadeOut) {
        Commands::RunOn(fadeTo(1), *this);
        return;
    }
    const double fadesOutAfter = duration + 0.1;   // slightly later than the reward beside the text flies away
    Commands::RunOn(Commands::Sequence(fadeTo(1), Commands::WaitForSecondsIfAny(fadesOutAfter - fadeDuration), fadeTo(0),
                                       Commands::Do([this] { GetObject().Destroy(); })),
                    *this);
}

void ItemAmountText::Hide(double delay, double duration) {
    if (canvasGroup->alpha < 1) return;   // already fading out
    Commands::RunOn(Commands::Sequence(Commands::WaitForSecondsIfAny(delay),
                                       Commands::AlphaTo(canvasGroup, 0, duration, Ease::InOutSin())),
                    *this);
}

}  // namespace Corvex
