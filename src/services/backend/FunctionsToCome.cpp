#include "services/backend/Backend.h"

// Other players, and what is sold for gold at the backend, are still to come: there are no clubs and no
// ranks, and nothing is for sale. Whoever brings them takes their functions out of here.
namespace Services {
namespace {

using Corvex::ErrorCodes;
using Engine::Json;

template <ErrorCodes code>
Json Refuse(BackendCall&) {
    throw HandledError(code, "There is no such thing yet");
}
Json GiveNone(BackendCall&) { return nullptr; }
Json GiveEmptyList(BackendCall&) { return Json::array(); }

const BackendFunction functions[] = {
    {"BuyWithVC", Refuse<ErrorCodes::genericPurchaseError>},

    {"GetRanking", [](BackendCall&) -> Json { return {{"ownRank", -1}, {"items", Json::array()}}; }},
    {"GetLevelRanking", GiveEmptyList},
    {"GetLeaderboardRanking",
     [](BackendCall& call) -> Json {
         return {{"tournamentType", call.parameters.at("tournamentType")},
                 {"topRanks", Json::array()},
                 {"ownEntry", nullptr}};
     }},
    {"GetHallOfFame", GiveEmptyList},

    {"ClubsApiGetPublicClubProfiles", GiveEmptyList},
    {"ClubsApiSearchClubs", GiveEmptyList},
    {"ClubsApiFetchSuitableClubs", GiveEmptyList},
    {"ClubsApiGetPrivateClubProfile", GiveNone},
    {"ClubsApiGetPublicClubProfile", Refuse<ErrorCodes::clubNotFound>},
    {"ClubsApiJoinClub", Refuse<ErrorCodes::clubNotFound>},
    {"ClubsApiRequestInvite", Refuse<ErrorCodes::clubNotFound>},
    {"ClubsApiCreateClub", Refuse<ErrorCodes::genericClubError>},
    {"ClubsApiUpdateClub", Refuse<ErrorCodes::permissionDenied>},
    {"ClubsApiLeaveClub", Refuse<ErrorCodes::permissionDenied>},
    {"ClubsApiHandleInviteRequest", Refuse<ErrorCodes::permissionDenied>},
    {"ClubsApiKickUser", Refuse<ErrorCodes::permissionDenied>},
    {"ClubsApiPromoteUser", Refuse<ErrorCodes::permissionDenied>},
    {"ClubsApiRequestDonation", Refuse<ErrorCodes::permissionDenied>},
    {"ClubsApiHandleDonationRequest", Refuse<ErrorCodes::permissionDenied>},
    {"ClubsApiHandleWeeklyContribution", Refuse<ErrorCodes::permissionDenied>},
    {"ClubsApiPushChatMessage", Refuse<ErrorCodes::permissionDenied>},
    {"ClubsApiUpdateClubPinnedMessage", Refuse<ErrorCodes::permissionDenied>},
    {"ClubsApiFlagChatMessage", Refuse<ErrorCodes::permissionDenied>},
    {"ClubsApiClaimGiftBox", Refuse<ErrorCodes::permissionDenied>},
};

}  // namespace
}  // namespace Services
