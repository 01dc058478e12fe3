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

constexpr double AmountIncreaseTimeIntervel = 0.05;
constexpr int countUpSteps = 10;
constexpr float ShadowAlpha = 0.7f;

std::optional<Engine::Color> ReadShadowColor(const std::string& text) {
    Engine::Color color;
    Engine::FieldSource source;
    source.text = text;
    if (text.empty() || !Engine::FieldText<Engine::Color>::Read(source, color)) return {};
    return color.WithAlpha(ShadowAlpha);
}

}  // namespace

void RewardItemCreator::Describe(Engine::Fields& fields) {
    AUTHORED(fields, icon, amountText, rewardBox, brandRewardBox, boxShadow, canvasGroup);
}

void RewardItemCreator::OnCreate() {
    ASSERT_PRESENT(icon, amountText);
}

void RewardItemCreator::Reset() {
    icon->GetObject().SetActive(false);
    amountText->GetObject().GetParent()->SetActive(false);
    if (rewardBox) rewardBox->SetActive(false);
    if (brandRewardBox) brandRewardBox->SetActive(false);
}

void RewardItemCreator::CreateReward(GoodType newType, int amount, const Look& look) {
    Reset();
    type = newType;
    icon->Show(type);
    icon->SetGlow(look.showGlow);
    if (const auto color = ReadShadowColor(look.shadowColor)) icon->SetShadowColor(*color);
    icon->GetObject().SetActive(true);

    const bool isTime = GoodAssets::IsDurationItem(type);
    amountText->GetObject().GetParent()->SetActive(amount > (isTime ? 0 : 1) || look.alwaysShowAmount);
    UpdateAmount(amount, isTime ? "" : look.preText, isTime);
}

void RewardItemCreator::UpdateAmount(int value, const std::string& preText, bool isTime) {
    const auto last = std::exchange(lastAmount, value);
    if (last && *last >= 0 && *last < value && GetObject().IsActive()) {
        Commands::RunOn(PlayAmountIncrease(GetCountUp(*last, value, preText, isTime)), *this);
    } else {
        amountText->SetText(Write(value, preText, isTime));
    }
}

std::string RewardItemCreator::Write(int value, const std::string& preText, bool isTime) {
    return isTime ? InterfaceReward::FormatDuration(std::chrono::minutes(value)) : fmt::format("{}{}", preText, value);
}

std::vector<std::pair<GoodType, int>> RewardItemCreator::Sort(const std::map<GoodType, int>& goods) {
    std::vector<std::pair<GoodType, int>> sorted(goods.begin(), goods.end());
    const auto getRank = [](const auto& good) {
        return good.first == GoodType::Gold ? 0 : good.first == GoodType::UnlimitedHeart ? 1 : 2;
    };
    std::ranges::stable_sort(sorted, {}, getRank);
    return sorted;
}

std::vector<std::string> RewardItemCreator::GetCountUp(int from, int to, const std::string& preText, bool isTime) {
    std::vector<std::string> texts;
    for (int i = 0; i <= countUpSteps; ++i) {
        const double value = from + (static_cast<double>(to) - from) * i / countUpSteps;
        texts.push_back(Write(static_cast<int>(std::nearbyint(value)), preText, isTime));
    }
    return texts;
}

CommandEnumerator RewardItemCreator::PlayAmountIncrease(std::vector<std::string> texts) {
    for (std::string& text : texts) {
        amountText->SetText(std::move(text));
        co_yield Commands::WaitForSeconds(AmountIncreaseTimeIntervel);
    }
}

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
