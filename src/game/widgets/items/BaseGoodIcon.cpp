#include "game/widgets/items/BaseGoodIcon.h"

#include "engine/scene/Fields.h"
#include "game/foundation/extensions/TimeHelper.h"
#include "game/foundation/logging/Assert.h"

namespace Corvex::Zuzivaz {

using TimeUnits = TimeHelper::TimeUnits;

void BaseGoodIcon::Describe(Engine::Fields& fields) {
    LIST_FIELDS(fields, amountText, flipX);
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
    if (amount >= 1) amountText->SetText(useDuration ? FormatDuration(amount) : FormatAmount(amount));
    SetSprite(std::move(goodSprite));
}

std::string BaseGoodIcon::FormatAmount(int count) const {
    return flipX ? fmt::format("{}x", count) : fmt::format("x{}", count);
}

// Some goods last for a certain time, for example unlimited lives. Returns a short text with one number, such as "3h" for 3 hours
// and 10 minutes. But "1h" would be too inexact for 90 minutes, so they stay minutes.
std::string BaseGoodIcon::FormatDuration(int minutes) {
    // Only the hours after the last whole day count here. So a day and 30 minutes appear as 1470 minutes, too.
    const int hoursOfDay = minutes / 60 % 24, minutesOfHour = minutes % 60;
    const bool areHoursTooInexact = hoursOfDay < 2 && minutesOfHour >= 2;
    const auto unit = areHoursTooInexact ? TimeUnits::Minutes : TimeUnits::None;   // `None` chooses the largest unit
    return TimeHelper::GenerateTimeString("", std::chrono::minutes(minutes), "", /*useFullWords=*/false, /*addOne=*/false, unit);
}

}  // namespace Corvex::Zuzivaz
