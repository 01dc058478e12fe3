#include "game/widgets/items/BaseGoodIcon.h"

#include "engine/scene/Fields.h"
#include "game/foundation/extensions/TimeHelper.h"
#include "game/foundation/logging/Assert.h"

namespace Corvex::Zuzivaz {

using TimeUnits = TimeHelper::TimeUnits;

void BaseGoodIcon::Describe(Engine::Fields& fields) {
    AUTHORED(fields, amountText, flipX);
}

void BaseGoodIcon::OnCreate() { Assertions::Assert::IsNotNull(amountText, "amountText"); }

void BaseGoodIcon::SetEnabled(bool enabled) {
    SetIconEnabled(enabled);
    amountText->SetEnabled(enabled);
}

void BaseGoodIcon::Init(int amount, IconType iconType) {
    Init(amount, GoodAssets::GetIcon(iconType), GoodAssets::IsDurationItem(iconType));
}

void BaseGoodIcon::Init(int amount, GoodType goodType) {
    Init(amount, GoodAssets::GetIcon(goodType), GoodAssets::IsDurationItem(goodType));
}

void BaseGoodIcon::Init(int amount, Engine::SpriteRef goodSprite, bool useDuration) {
    SetEnabled(amount >= 1);
    if (amount >= 1) amountText->SetText(useDuration ? WriteDuration(amount) : WriteAmount(amount));
    SetSprite(std::move(goodSprite));
}

std::string BaseGoodIcon::WriteAmount(int count) const {
    return flipX ? fmt::format("{}x", count) : fmt::format("x{}", count);
}

// Uses hours, or minutes if hours would be too inexact. For example, 90 minutes aren't shown as one hour.
std::string BaseGoodIcon::WriteDuration(int minutes) {
    const bool inMinutes = minutes / 60 % 24 < 2 && minutes % 60 >= 2;
    return TimeHelper::GenerateTimeString("", std::chrono::minutes(minutes), "", false, false,
                                          inMinutes ? TimeUnits::Minutes : TimeUnits::None);
}

}  // namespace Corvex::Zuzivaz
