#include "game/analytics/records/AnalyticsValue.h"

#include <algorithm>
#include <clocale>
#include <cstdio>
#include <cstdlib>

#include <fmt/format.h>

namespace Corvex::AnalyticsDataDispatching {
namespace {

// Uses snprintf(), which follows the current locale. fmt would ignore the locale.
std::string Print(const char* format, double value) {
    char text[32];
    std::snprintf(text, sizeof text, format, value);
    return text;
}

}  // namespace

struct AnalyticsValue::Writer {
    std::string operator()(std::monostate) const { return {}; }
    std::string operator()(const std::string& text) const { return text; }
    std::string operator()(bool value) const { return value ? "True" : "False"; }
    std::string operator()(std::int32_t value) const { return fmt::to_string(value); }
    std::string operator()(std::int64_t value) const { return fmt::to_string(value); }
    std::string operator()(float value) const { return Print("%.7G", value); }
    std::string operator()(double value) const { return Print("%.15G", value); }
    std::string operator()(const Decimal& value) const {
        std::string text = fmt::format("{:0{}}", std::abs(value.digits), value.scale + 1);
        if (value.scale > 0) text.insert(text.size() - value.scale, std::localeconv()->decimal_point);
        return value.digits < 0 ? '-' + text : text;
    }
    std::string operator()(const EnumMember& member) const { return Engine::ToName(member.value, member.getNames()); }
    std::string operator()(const vn::analytics::event::UUID& uuid) const { return uuid.ToString(); }
    std::string operator()(const vn::analytics::event::Identifier& identifier) const { return identifier.value; }
};

AnalyticsValue::AnalyticsValue() = default;
AnalyticsValue::AnalyticsValue(const AnalyticsValue&) = default;
AnalyticsValue::AnalyticsValue(AnalyticsValue&&) noexcept = default;
AnalyticsValue& AnalyticsValue::operator=(const AnalyticsValue&) = default;
AnalyticsValue& AnalyticsValue::operator=(AnalyticsValue&&) noexcept = default;
AnalyticsValue::~AnalyticsValue() = default;

std::string AnalyticsValue::ToText() const { return std::visit(Writer(), value); }

}  // namespace Corvex::AnalyticsDataDispatching
