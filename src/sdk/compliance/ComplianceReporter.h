#pragma once

#include "sdk/compliance/ComplianceService.h"

namespace Vantor::ComplianceSdk {

// Sends analytics events about the player's privacy choices, as long as `service` exists. Does nothing if the game has
// no analytics.
class ComplianceReporter {
public:
    static void ReportChanges(ComplianceService& service);
};

}  // namespace Vantor::ComplianceSdk
