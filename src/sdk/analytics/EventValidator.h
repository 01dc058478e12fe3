#pragma once

#include <string>

namespace Vantor::AnalyticsSdk {

// For development: lets a web service check each event that is sent, and logs the problems that it finds.
class EventValidator {
public:
    static constexpr const char* logCategory = "Vantor.AnalyticsSdk.engine.Validator.EventValidator";

    static void Init(const std::string& endpoint);   // starts the checks; the endpoint is for example "https://host"
};

}  // namespace Vantor::AnalyticsSdk
