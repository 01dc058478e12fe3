#include "game/popups/rewards/RewardItemCreator.h"

#include <algorithm>
#include <cmath>

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/foundation/commands/Commands.h"
#include "game/foundation/logging/Assert.h"
#include "game/popups/rewards/InterfaceReward.h"
#include "game/widgets/items/GoodAssets.h"

namespace Corvex {

using CommandLibrary::CommandEnumerator;
using CommandLibrary::Commands;
using CommandLibrary::Ease;

REGISTER_COMPONENT(RewardItemCreator)

namespace {

constexpr double secondsPerCountUpStep = 0.05;
constexpr int countUpSteps = 10;
constexpr float shadowAlpha = 0.7f;

// Converts a text such as "#3a2410" to the colour of a shadow, which is always a little transparent. Returns an empty result if the
// text isn't a colour.
std::optional<Engine::Color> ReadShadowColor(const std::string& text) {
    Engine::Color color;
    Engine::FieldSource source;   // usually a field of a template, which can also contain a colour
    source.text = text;
    if (text.empty() || !Engine::FieldText<Engine::Color>::Read(source, color)) return {};
    return color.WithAlpha(shadowAlpha);
}

}  // namespace

void RewardItemCreator::Describe(Engine::Fields& fields) {
    LIST_FIELDS(fields, icon, amountText, rewardBox, brandRewardBox, boxShadow, canvasGroup);
}

void RewardItemCreator::OnCreate() {
    ASSERT_PRESENT(icon, amountText);
}

// Hides everything that this object can show: the icon of a good with its amount, or one of two closed boxes. The "brand reward" is
// an additional reward of the city pass, and has a box of its own.
void RewardItemCreator::Reset() {
    icon->GetObject().SetActive(false);
    amountText->GetObject().GetParent()->SetActive(false);
    if (rewardBox) rewardBox->SetActive(false);
    if (brandRewardBox) brandRewardBox->SetActive(false);
}

// Shows a good with its amount. Some goods, such as unlimited lives, have a duration in minutes instead.
void RewardItemCreator::CreateReward(GoodType newType, int amount, const Look& look) {
    Reset();
    type = newType;
    icon->Show(type);
    icon->SetGlow(look.showGlow);
    if (const auto color = ReadShadowColor(look.shadowColor)) icon->SetShadowColor(*color);
    icon->GetObject().SetActive(true);

    const bool isTime = GoodAssets::IsDurationItem(type);
    const int minShownAmount = isTime ? 1 : 2;   // a single good needs no number
    amountText->GetObject().GetParent()->SetActive(amount >= minShownAmount || look.alwaysShowAmount);
    UpdateAmount(amount, isTime ? "" : look.preText, isTime);   // for example "x3" with the pre-text "x", but "30m"
}

// Changes the displayed amount. If it grows while the player can see it, it counts up.
void RewardItemCreator::UpdateAmount(int value, const std::string& preText, bool isTime) {
    const auto oldAmount = std::exchange(lastAmount, value);
    const bool isGrowing = oldAmount && *oldAmount < value;
    countUp.Stop();
    if (isGrowing && GetObject().IsActive()) {
        countUp = Commands::RunOn(ShowTextsInTurn(GetCountUp(*oldAmount, value, preText, isTime)), *this);
    } else {
        amountText->SetText(FormatAmount(value, preText, isTime));
    }
}

std::string RewardItemCreator::FormatAmount(int value, const std::string& preText, bool isTime) {
    return isTime ? InterfaceReward::FormatDuration(std::chrono::minutes(value)) : fmt::format("{}{}", preText, value);
}

// Sorts goods for display: gold comes first, then unlimited lives.
std::vector<std::pair<GoodType, int>> RewardItemCreator::Sort(const std::map<GoodType, int>& goods) {
    std::vector<std::pair<GoodType, int>> sorted(goods.begin(), goods.end());
    const auto getPosition = [](const auto& goodAndAmount) {
        switch (goodAndAmount.first) {
            case GoodType::Gold: return 0;
            case GoodType::UnlimitedHeart: return 1;
            default: return 2;
        }
    };
    std::ranges::stable_sort(sorted, {}, getPosition);
    return sorted;
}

// Returns the texts that an amount shows one after another while it counts up.
std::vector<std::string> RewardItemCreator::GetCountUp(int from, int to, const std::string& preText, bool isTime) {
    std::vector<std::string> texts;
    for (int i = 0; i <= countUpSteps; ++i) {
        const double value = from + (static_cast<double>(to) - from) * i / countUpSteps;
        texts.push_back(FormatAmount(static_cast<int>(std::nearbyint(value)), preText, isTime));
    }
    return texts;
}

CommandEnumerator RewardItemCreator::ShowTextsInTurn(std::vector<std::string> texts) {
    for (std::string& text : texts) {
        amountText->SetText(std::move(text));
        co_yield Commands::WaitForSeconds(secondsPerCountUpStep);
    }
}

// Shows a closed box instead of a good, for example for a reward that consists of several goods.
void RewardItemCreator::CreateBox(bool isBrandReward, const std::string& colorHex) {
    Reset();
    if (rewardBox) rewardBox->SetActive(!isBrandReward);
    if (brandRewardBox) brandRewardBox->SetActive(isBrandReward);
    if (const auto color = ReadShadowColor(colorHex); color && boxShadow) boxShadow->SetColor(*color);
}

void RewardItemCreator::FadeIn() {
    if (canvasGroup) Commands::RunOn(Commands::AlphaTo(canvasGroup, 1, 0.3, Ease::InSin()), *this);
}

}  // namespace Corvex
