#pragma once

#include "sdk/compliance/ComplianceService.h"

namespace Vantor::ComplianceSdk {

// Tells the maker's collector what a player decides about his data, as long as the service lives. A game without analytics
// tells nobody.
class ComplianceReporter {
public:
    static void Follow(ComplianceService& service);
};

}  // namespace Vantor::ComplianceSdk
