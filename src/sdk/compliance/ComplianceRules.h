#pragma once

#include <vector>

#include "sdk/compliance/ComplianceState.h"

namespace Vantor::ComplianceSdk {

// The minimum ages of teens and adults in each country, from vn-settings/age-map.json.
class AgeMap {
public:
    struct Ages {
        std::vector<std::string> countries;   // if empty: all countries that aren't in another region
        bool ageGate = false;
        std::optional<int> adult, teen;
    };
    struct Regions {
        std::vector<Ages> regions;
    };

    AgeMap() = default;                       // has no age gate in any country
    explicit AgeMap(const Regions& regions);  // throws if a country is in two regions

    Ages ForCountry(const std::string& code) const;
    static AgeClass Classify(const Ages& ages, int age);

private:
    Ages defaultAges;
    std::map<std::string, Ages> byCountry;
};

// What players may do, depending on their age and their choices. The rules come from vn-settings/permissions.json.
// Permissions without a rule are Conditional.
class Permissions {
public:
    struct Rule {
        std::map<AgeClass, PermissionValue> ageGate;
        std::map<ComplianceOption, PermissionValue> compliance;   // applies if the player has opted out
    };
    using Rules = std::map<PermissionName, Rule>;

    Permissions() = default;
    explicit Permissions(Rules rules);        // logs an error for each missing permission

    PermissionValue Get(PermissionName name, AgeClass ageClass, const ComplianceState::Choices& choices) const;
    bool IsPermittedForAge(PermissionName name, const ComplianceState& state) const;

private:
    Rules rules;
};

}  // namespace Vantor::ComplianceSdk
