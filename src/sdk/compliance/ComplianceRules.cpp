#include "sdk/compliance/ComplianceRules.h"

#include <algorithm>
#include <stdexcept>

#include "engine/core/Enum.h"
#include "sdk/common/logging/Logger.h"

namespace Vantor::ComplianceSdk {
namespace {

const CommonSdk::Logger& log = CommonSdk::LoggerManager::GetLogger("Vantor.ComplianceSdk.Permissions");

template <class Map, class Key>
PermissionValue Find(const Map& values, const Key& key) {
    const auto found = values.find(key);
    return found == values.end() ? PermissionValue::Conditional : found->second;
}

}  // namespace

AgeMap::AgeMap(const Regions& regions) {
    bool hasDefault = false;
    for (const Ages& ages : regions.regions) {
        if (ages.countries.empty()) {
            if (std::exchange(hasDefault, true)) {
                throw std::invalid_argument(
                    "More than one default section detected (no countries specified) in age-mapper.json!");
            }
            defaultAges = ages;
        }
        for (auto& code : ages.countries) {
            if (byCountry.emplace(code, ages).second) continue;
            throw std::invalid_argument("Country code '" + code +
                                        " is defined in two or more regions in the age-mapper.json file.");
        }
    }
    for (auto& [code, ages] : byCountry) {
        if (!ages.ageGate) {
            ages.adult = ages.teen = std::nullopt;
        } else {
            if (!ages.adult) ages.adult = defaultAges.adult;
            if (!ages.teen) ages.teen = defaultAges.teen;
        }
    }
}

AgeMap::Ages AgeMap::ForCountry(const std::string& code) const {
    const auto found = byCountry.find(code);
    return found == byCountry.end() ? defaultAges : found->second;
}

AgeClass AgeMap::Classify(const Ages& ages, int age) {
    if (!ages.ageGate) return AgeClass::UnknownAge;
    if (ages.adult && age >= *ages.adult) return AgeClass::Adult;
    if (ages.teen && age >= *ages.teen) return AgeClass::Teen;
    return AgeClass::Child;
}

Permissions::Permissions(Rules newRules) : rules(std::move(newRules)) {
    for (const auto& [name, text] : Engine::GetEnumNames<PermissionName>()) {
        if (!rules.contains(name)) log.Error(fmt::format("Age Gate Permissions missing an entry for {}", text));
    }
}

PermissionValue Permissions::Get(PermissionName name, AgeClass ageClass, const ComplianceState::Choices& choices) const {
    const auto rule = rules.find(name);
    if (rule == rules.end()) return PermissionValue::Conditional;
    const bool isRefused = std::ranges::any_of(choices, [&](auto& choice) {
        return choice.second != PermissionValue::Permitted &&
               Find(rule->second.compliance, choice.first) == PermissionValue::Restricted;
    });
    return isRefused ? PermissionValue::Restricted : Find(rule->second.ageGate, ageClass);
}

bool Permissions::IsPermittedUnderAge(PermissionName name, const ComplianceState& state) const {
    const auto isPermitted = [&](AgeClass ageClass) {
        return Get(name, ageClass, state.choices) == PermissionValue::Permitted;
    };
    if (!state.IsUnderAge()) return isPermitted(AgeClass::Adult);
    return (state.ageClass == AgeClass::Teen && isPermitted(AgeClass::Teen)) || isPermitted(AgeClass::Child);
}

}  // namespace Vantor::ComplianceSdk
