#include "game/backend/ComposedErrorCode.h"

#include <algorithm>
#include <iterator>

#include "game/foundation/extensions/JsonDataExtension.h"
#include "game/foundation/extensions/Translation.h"

namespace Corvex {
namespace {

using Extension::JsonDataExtension;

struct Text {
    ErrorCodes code;
    const char* key;
};
#define TEXT(code) {ErrorCodes::code, "ErrorCodes/" #code}
constexpr Text localizedErrorMessages[] = {
    TEXT(addressableDownloadFailed), TEXT(noAdsAvailable), TEXT(notLoggedIntoFacebook), TEXT(facebookFriendNotFound),

    TEXT(genericClubError), TEXT(clubIdsNotAnArray), TEXT(clubIdsMustHaveOneClubId), TEXT(clubNotFound),
    TEXT(clubNameIsNotString), TEXT(clubNameMustHaveThreeChars), TEXT(unreachedLevel), TEXT(cantJoinFullClub),
    TEXT(cantJoinInviteOnlyClub), TEXT(cantRequestInviteClubFull), TEXT(invitePending), TEXT(inviteRejected),
    TEXT(permissionDenied), TEXT(invalidInviteId), TEXT(inviteAlreadyHandled), TEXT(invalidAction),
    TEXT(recentDonationRequestMade), TEXT(invalidDonationId), TEXT(donationRequesterLeft), TEXT(donationExpired),
    TEXT(cantContributeToOwnRequest), TEXT(donationCompleted), TEXT(alreadyContributedToDonation),
    TEXT(historyIndexNaN), TEXT(messageNotAString), TEXT(messageFoulmouthed), TEXT(invalidMessageId),
    TEXT(onlyUserMessagesCanBeFlagged), TEXT(cantFlagOwnMessages), TEXT(messageAlreadyFlagged),
    TEXT(maxLengthExceeded), TEXT(maxInviteRequestsExceeded), TEXT(invitedUserInsideAClub), TEXT(bannedUser),
};
#undef TEXT

}  // namespace

ComposedErrorCode::ComposedErrorCode(const Engine::Json& error)
    : ComposedErrorCode(JsonDataExtension::GetErrorNumber(error).value_or(0)) {
    originJsonData = error;
}

ComposedErrorCode::ComposedErrorCode(const CloudFrontException& exception)
    : ComposedErrorCode(exception.responseCode, LambdaErrorType::Exception) {
    originCFException = exception;
}

std::string ComposedErrorCode::ToString() const { return fmt::format("{}-{}", static_cast<int>(errorType), errorCode); }

// Returns the key of a text that explains this error to the player. Only some errors have one.
std::optional<std::string> ComposedErrorCode::GetDetailedDescription() const {
    if (errorType != LambdaErrorType::Error) return {};   // otherwise `errorCode` is an HTTP status, which has no text
    const auto found = std::ranges::find(localizedErrorMessages, errorCode,
                                         [](const Text& text) { return static_cast<std::int64_t>(text.code); });
    return found != std::end(localizedErrorMessages) ? std::optional<std::string>(found->key) : std::nullopt;
}

// Returns the text that players see. It ends with the error code, for the support desk.
std::string ComposedErrorCode::Localize(bool useLongDescription) const {
    const std::string key = useLongDescription
                                ? GetDetailedDescription().value_or("generic_server_unreachable_message")
                                : "generic_server_unreachable_title";
    return Translate(key) + "\n<size=75%>\n" + Translate("generic_server_errorCode", ToString());
}

}  // namespace Corvex
