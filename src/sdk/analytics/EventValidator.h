#pragma once

#include <string>

namespace Vantor::AnalyticsSdk {

// For development: has the maker's service look at each event that is sent, and logs what it finds.
class EventValidator {
public:
    static constexpr const char* logCategory = "Vantor.AnalyticsSdk.engine.Validator.EventValidator";

    static void Init(const std::string& endpoint);   // "https://host": from now on
};

}  // namespace Vantor::AnalyticsSdk
