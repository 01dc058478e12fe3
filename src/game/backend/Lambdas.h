#pragma once

#include <string>
#include <vector>

#include "engine/core/Json.h"

namespace Corvex {

// The path of each backend function.
struct Lambdas {
    std::string AskFriends, BuyWithVC;
    std::string ClubsApiClaimGiftBox, ClubsApiCreateClub, ClubsApiFetchSuitableClubs, ClubsApiFlagChatMessage,
        ClubsApiGetPrivateClubProfile, ClubsApiGetPublicClubProfile, ClubsApiGetPublicClubProfiles,
        ClubsApiHandleDonationRequest, ClubsApiHandleInviteRequest, ClubsApiHandleWeeklyContribution, ClubsApiJoinClub,
        ClubsApiKickUser, ClubsApiLeaveClub, ClubsApiPromoteUser, ClubsApiPushChatMessage, ClubsApiRequestDonation,
        ClubsApiRequestInvite, ClubsApiSearchClubs, ClubsApiUpdateClub, ClubsApiUpdateClubPinnedMessage;
    std::string GetConfiguration, GetFriendsProgress, GetHallOfFame, GetInbox, GetLeaderboardRanking, GetLevelRanking,
        GetRanking;
    std::string OnlineLogger, RedeemGiftCodes, SendHeart, SendSNSToken, SetPredictions, SyncUser, ThirdPartyLogin;

    // The format of the JSON document from which the paths are read.
    struct Table {
        struct Entry {
            std::string FunctionName, FunctionPath;
        };
        std::vector<Entry> Lambda;
    };
    static Lambdas CreateFromJson(const Engine::Json& data);   // throws if a function is missing
    void CheckValidation() const;
};

}  // namespace Corvex
