#pragma once

#include <cstdint>
#include <stdexcept>
#include <string>

namespace Corvex {

// Describes a backend call that has failed because there was no answer, or because the answer couldn't be read.
class CloudFrontException : public std::runtime_error {
public:
    static constexpr const char* timeoutMessage = "Request timeout (external)";

    CloudFrontException(const std::string& message, std::int64_t responseCode, std::string responseText)
        : runtime_error(message), responseCode(responseCode), responseText(std::move(responseText)) {}

    std::int64_t responseCode;   // the HTTP status; 0 if there was no answer
    std::string responseText;    // the answer, if there was one
};

}  // namespace Corvex
