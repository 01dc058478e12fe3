#pragma once

#include <cstdint>

namespace Corvex {

// The "identifier" of an error. Identifiers below 100 are errors of the game itself. All others come from the backend.
enum class ErrorCodes : std::int32_t {
    genericPairsError = 0, internetIsUnreachable, thirdPartyLoginUnsuccessful, addressableDownloadFailed,
    facebookIsUnreachable, noAdsAvailable, configurationNotReceived, lambdaIsAlreadyRunning, serverNotSeenThisSession,
    notLoggedIntoFacebook, facebookIdIsNull,

    genericInsufficientFundsError = 100,
    genericAssertionError = 200,
    genericAccountError = 300,
    invalidGiftCodes = 506,
    genericUpdateVersionError = 600, newerVersionSaved,
    genericPutProgressError = 700, progressModifiedByADifferentId, forceGetInProgress,
    genericSpinNotRedeemableError = 800,

    genericClubError = 900, clubIdsNotAnArray, clubIdsMustHaveOneClubId, clubNotFound, clubNameIsNotString,
    clubNameMustHaveThreeChars, unreachedLevel, cantJoinFullClub, cantJoinInviteOnlyClub, cantRequestInviteClubFull,
    invitePending, inviteRejected, permissionDenied, invalidInviteId, inviteAlreadyHandled, invalidAction,
    recentDonationRequestMade, invalidDonationId, donationRequesterLeft, donationExpired, cantContributeToOwnRequest,
    donationCompleted, alreadyContributedToDonation, historyIndexNaN, messageNotAString, messageFoulmouthed,
    invalidMessageId, onlyUserMessagesCanBeFlagged, cantFlagOwnMessages, messageAlreadyFlagged, maxLengthExceeded,
    maxInviteRequestsExceeded, noWeeklyStats, invalidWeeklyStatId, weeklyStatRequesterLeft, weeklyStatExpired,
    cantContributeToOwnWeeklyStat, alreadyContributedToWeeklyStat, clubsUnderMaintenance, clubsUnderMaintenanceUntil,
    clubBundleIsInvalid, noGiftBoxes, invalidGiftBoxId, expiredGiftBoxId, cantClaimOwnGiftBox, notAllowedToClaimGiftBox,
    giftBoxAlreadyClaimed, invitedUserInsideAClub, memberNotFound, bannedUser,

    genericCachingError = 1000, invalidCachingParams, invalidS3, unknownCacheType,
    genericRankingError = 1200, rankingTypeIsNotSupported,
    genericPostgressError = 1300, postgresParameterInvalid,
    genericEnvironmentError = 1400, invalidEnvironmentError,
    genericMissingBodyError = 1500,
    genericInternalFacebookError = 1600, facebookFriendNotFound,
    genericTournamentError = 1700, tournamentEndAlreadyRan, tournamentNoParticipants, ranksWithoutGhostsIsEmpty,
    genericPurchaseError = 1800, userHasNotEnoughCurrency, nullPrice, profanityFilterError = nullPrice
};

}  // namespace Corvex
