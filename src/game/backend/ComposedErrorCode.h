#pragma once

#include <cstdint>
#include <optional>
#include <string>

#include "engine/core/JsonRecord.h"
#include "game/backend/CloudFrontException.h"
#include "game/backend/ErrorCodes.h"

namespace Corvex {

enum class LambdaErrorType { Unknown, Error, Exception };

// Why the backend didn't do something: it has refused, which is an error that somebody names, or no answer came that makes
// sense, which is an exception. The player reads it, and can tell the support desk.
class ComposedErrorCode {
public:
    explicit ComposedErrorCode(std::int64_t errorCode, LambdaErrorType errorType = LambdaErrorType::Error)
        : errorType(errorType), errorCode(errorCode) {}
    explicit ComposedErrorCode(ErrorCodes errorCode) : ComposedErrorCode(static_cast<std::int64_t>(errorCode)) {}
    explicit ComposedErrorCode(const Engine::Json& error);
    explicit ComposedErrorCode(const CloudFrontException& exception);

    static ComposedErrorCode GetConfigNotRecievedError() {
        return ComposedErrorCode(ErrorCodes::configurationNotRecieved);
    }

    bool Is(ErrorCodes code) const {
        return errorType == LambdaErrorType::Error && errorCode == static_cast<std::int64_t>(code);
    }

    std::string Localize(bool useLongDescription) const;
    std::optional<std::string> GetDetailedDescription() const;   // the key of a text for this very error
    std::string ToString() const;                                // "1-903"

    LambdaErrorType errorType;
    std::int64_t errorCode;
    Engine::Json originJsonData;                             // the error as it came: {"identifier": 903, "message": …}
    std::optional<CloudFrontException> originCFException;    // or why nothing came
};

}  // namespace Corvex
