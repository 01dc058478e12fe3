#pragma once

#include <cstdint>
#include <stdexcept>
#include <string>

namespace Corvex {

// Why no answer came from the backend, or none that makes sense.
class CloudFrontException : public std::runtime_error {
public:
    CloudFrontException(const std::string& message, std::int64_t responseCode, std::string responseText)
        : runtime_error(message), responseCode(responseCode), responseText(std::move(responseText)) {}

    std::int64_t responseCode;   // the HTTP status, 0 without an answer
    std::string responseText;    // what came
};

}  // namespace Corvex
