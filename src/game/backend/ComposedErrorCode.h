#pragma once

#include <cstdint>
#include <optional>
#include <string>

namespace Corvex {

enum class LambdaErrorType { Unknown, Error, Exception };

// What the player reads, and can tell the support desk, when the backend couldn't do something.
class ComposedErrorCode {
public:
    struct FailedRequest {
        std::string message;
        std::int64_t responseCode = 0;
        std::string responseText;
    };

    explicit ComposedErrorCode(std::int64_t errorCode, LambdaErrorType errorType = LambdaErrorType::Error)
        : errorType(errorType), errorCode(errorCode) {}

    std::string Localize(bool useLongDescription) const;
    std::string ToString() const;   // "1-903"

    LambdaErrorType errorType;
    std::int64_t errorCode;
    std::string originJsonData;                      // the error as it came, if it did
    std::optional<FailedRequest> originCFException;  // or why nothing came
};

}  // namespace Corvex
