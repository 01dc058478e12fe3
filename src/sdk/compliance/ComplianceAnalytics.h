#pragma once

namespace Vantor::ComplianceSdk {

class ComplianceService;

// Tells the maker's analytics what a player decides about his data, and keeps them to it.
void ReportToAnalytics(ComplianceService& compliance);

}  // namespace Vantor::ComplianceSdk
