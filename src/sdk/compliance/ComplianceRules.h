#pragma once

#include <vector>

#include "sdk/compliance/ComplianceState.h"

namespace Vantor::ComplianceSdk {

// From which age on somebody is what, by country: vn-settings/age-map.json.
class AgeMap {
public:
    struct Ages {
        std::vector<std::string> countries;   // none: all that no other region names
        bool ageGate = false;
        std::optional<int> adult, teen;
    };
    struct Regions {
        std::vector<Ages> regions;
    };

    AgeMap() = default;                       // there is no age gate anywhere
    explicit AgeMap(const Regions& regions);  // throws if a country is in two regions

    Ages ForCountry(const std::string& code) const;
    static AgeClass Classify(const Ages& ages, int age);

private:
    Ages defaultAges;
    std::map<std::string, Ages> byCountry;
};

// What players may do, by their age and their choices: vn-settings/permissions.json. What it doesn't say is conditional.
class Permissions {
public:
    struct Rule {
        std::map<AgeClass, PermissionValue> ageGate;
        std::map<ComplianceOption, PermissionValue> compliance;   // without that choice
    };
    using Rules = std::map<PermissionName, Rule>;

    Permissions() = default;
    explicit Permissions(Rules rules);        // logs each permission that they forget

    PermissionValue Get(PermissionName name, AgeClass ageClass, const ComplianceState::Choices& choices) const;
    bool IsPermittedUnderAge(PermissionName name, const ComplianceState& state) const;

private:
    Rules rules;
};

}  // namespace Vantor::ComplianceSdk
