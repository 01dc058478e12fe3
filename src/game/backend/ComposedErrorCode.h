#pragma once

#include <cstdint>
#include <optional>
#include <string>

#include "engine/core/JsonRecord.h"
#include "game/backend/CloudFrontException.h"
#include "game/backend/ErrorCodes.h"

namespace Corvex {

enum class LambdaErrorType { Unknown, Error, Exception };

// Describes why a backend call has failed. `Error` means that the backend or the game has refused the call. `Exception`
// means that there was no readable answer. The game shows the code to the player, who can tell it to the support desk.
class ComposedErrorCode {
public:
    explicit ComposedErrorCode(std::int64_t errorCode, LambdaErrorType errorType = LambdaErrorType::Error)
        : errorType(errorType), errorCode(errorCode) {}
    explicit ComposedErrorCode(ErrorCodes errorCode) : ComposedErrorCode(static_cast<std::int64_t>(errorCode)) {}
    explicit ComposedErrorCode(const Engine::Json& error);
    explicit ComposedErrorCode(const CloudFrontException& exception);

    static ComposedErrorCode GetConfigNotReceivedError() {
        return ComposedErrorCode(ErrorCodes::configurationNotReceived);
    }

    bool Is(ErrorCodes code) const {
        return errorType == LambdaErrorType::Error && errorCode == static_cast<std::int64_t>(code);
    }

    std::string Localize(bool useLongDescription) const;
    std::optional<std::string> GetDetailedDescription() const;   // the key of a text about this error, if there is one
    std::string ToString() const;                                // for example "1-903"

    LambdaErrorType errorType;
    std::int64_t errorCode;
    Engine::Json originJsonData;   // the error in the backend's format, such as {"identifier": 903, "message": …}
    std::optional<CloudFrontException> originCFException;   // only set if `errorType` is Exception
};

}  // namespace Corvex
