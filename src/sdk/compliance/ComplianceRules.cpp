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

// `ages` says from which ages players in a country count as teens and adults. Missing ages are the same as in most countries.
void FillInAges(AgeMap::Ages& ages, const AgeMap::Ages& defaultAges) {
    if (ages.ageGate) {
        if (!ages.adult) ages.adult = defaultAges.adult;
        if (!ages.teen) ages.teen = defaultAges.teen;
    } else {   // players there aren't asked for their age
        ages.adult = ages.teen = std::nullopt;
    }
}

}  // namespace

// Creates a table that says from which ages players count as teens and adults in their country. Each region is a list of countries
// with the same ages. One region can have no countries: it applies to all countries that aren't in a list.
AgeMap::AgeMap(const Regions& regions) {
    bool hasDefault = false;
    for (const Ages& ages : regions.regions) {
        const bool isDefault = ages.countries.empty();
        if (isDefault && hasDefault) {
            throw std::invalid_argument("More than one default section detected (no countries specified) in age-mapper.json!");
        }
        if (isDefault) {
            hasDefault = true;
            defaultAges = ages;
        }
        for (auto& code : ages.countries) {
            const bool isNew = byCountry.emplace(code, ages).second;
            if (isNew) continue;
            throw std::invalid_argument("Country code '" + code +
                                        " is defined in two or more regions in the age-mapper.json file.");
        }
    }
    for (auto& [code, ages] : byCountry) FillInAges(ages, defaultAges);   // regions can leave out ages that are the default
}

AgeMap::Ages AgeMap::ForCountry(const std::string& code) const {
    const auto found = byCountry.find(code);
    return found == byCountry.end() ? defaultAges : found->second;
}

// Returns whether a player counts as an adult, a teen or a child in their country. `ages` has the ages from which that country sees
// players as adults and as teens. If `adult` or `teen` is missing, no player there belongs to that class.
AgeClass AgeMap::Classify(const Ages& ages, int age) {
    if (!ages.ageGate) return AgeClass::UnknownAge;   // the game doesn't ask players in this country for their age
    if (ages.adult && age >= *ages.adult) return AgeClass::Adult;
    if (ages.teen && age >= *ages.teen) return AgeClass::Teen;
    return AgeClass::Child;
}

Permissions::Permissions(Rules newRules) : rules(std::move(newRules)) {
    for (const auto& [name, text] : Engine::GetEnumNames<PermissionName>()) {
        if (!rules.contains(name)) log.Error(fmt::format("Age Gate Permissions missing an entry for {}", text));
    }
}

// Tells whether the game may offer something to the player, such as the chat. This depends on their age, and can also depend on
// their privacy choices, for example whether the game may share their data. If the rules don't mention a case, the result is
// Conditional: the caller decides.
PermissionValue Permissions::Get(PermissionName name, AgeClass ageClass, const ComplianceState::Choices& choices) const {
    const auto found = rules.find(name);
    if (found == rules.end()) return PermissionValue::Conditional;
    const Rule& rule = found->second;
    for (auto& [option, choice] : choices) {
        const bool isRefused = choice != PermissionValue::Permitted;
        const bool isRestrictedWithoutIt = Find(rule.compliance, option) == PermissionValue::Restricted;
        if (isRefused && isRestrictedWithoutIt) return PermissionValue::Restricted;
    }
    return Find(rule.ageGate, ageClass);
}

// Tells whether the player may do something at their age. Teens may also do what children may do. Players of unknown age count as
// adults.
bool Permissions::IsPermittedForAge(PermissionName name, const ComplianceState& state) const {
    const auto isPermitted = [&](AgeClass ageClass) {
        return Get(name, ageClass, state.choices) == PermissionValue::Permitted;
    };
    if (!state.IsUnderAge()) return isPermitted(AgeClass::Adult);
    return (state.ageClass == AgeClass::Teen && isPermitted(AgeClass::Teen)) || isPermitted(AgeClass::Child);
}

}  // namespace Vantor::ComplianceSdk
