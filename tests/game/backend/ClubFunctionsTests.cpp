#include <set>

#include <unicode/locid.h>

#include "game/backend/ClubFunctionsTest.h"
#include "game/config/GameConfigurationWrapper.h"
#include "services/backend/BackendContent.h"
#include "services/backend/Players.h"
#include "services/clubs/ClubHearts.h"
#include "services/people/Nation.h"

namespace Corvex {

using enum ErrorCodes;
using Engine::Json;

TEST_F(ClubFunctionsTest, JoinedPlayerIsAMemberUntilTheyLeave) {
    Play("phone", 40);
    EXPECT_TRUE(Look("phone").is_null());
    const Json suitable = Call("phone", &Lambdas::ClubsApiFetchSuitableClubs);
    ASSERT_GE(suitable.size(), 15u);
    for (const Json& club : suitable) EXPECT_LT(club["clubMembersCount"], club["clubMaxMembers"]);

    const Json join = {{"clubId", FindOpenClub()}};
    const Json club = Call("phone", &Lambdas::ClubsApiJoinClub, join);
    EXPECT_EQ(Call("phone", &Lambdas::ClubsApiJoinClub, join)["clubId"], club["clubId"])
        << "a retry after a lost answer must succeed";
    Restart();
    const Json seen = Look("phone");
    EXPECT_EQ(FindMember(seen, "userId", "phone")["profileName"], "Kim");
    EXPECT_FALSE(FindMember(seen, "state", 0).is_null()) << "the club must have a leader";
    EXPECT_EQ(seen["clubMembers"].size(), club["clubMembersCount"]);
    EXPECT_EQ(Found("phone"), genericClubError) << "players can't be in two clubs";

    for (int i = 0; i < 2; ++i) EXPECT_TRUE(Call("phone", &Lambdas::ClubsApiLeaveClub).is_null());
    EXPECT_TRUE(Look("phone").is_null());
}

TEST_F(ClubFunctionsTest, InvalidPlayerStateDoesNotBlockClubs) {
    Play("phone", 40);
    Call("phone", &Lambdas::ClubsApiJoinClub, {{"clubId", FindOpenClub()}});
    Sync("phone", 40,
         {{"userData", {{"profile", 5}, {"worlds", {{"0", {{"levels", {{"0", {{"maxScore", "much"}}}}}}}}}}},
          {"forceOverride", true}});
    EXPECT_TRUE(Look("phone").is_object());
    Play("phone", 41, "Lee");
    EXPECT_EQ(FindMember(Look("phone"), "userId", "phone")["profileName"], "Lee");
}

TEST_F(ClubFunctionsTest, MembersAreOnlineInThePlayersEvening) {
    for (const char* zone : {"America/Chicago", "Europe/Berlin", "Asia/Tokyo"}) {
        Engine::Clock::SetLocalZone(zone);
        Engine::Clock::Stop(Engine::UtcTime(std::chrono::hours(24 * 20'600 + 20)) - Engine::Clock::GetLocalOffset({}));
        std::int64_t online = 0, members = 0;
        for (int i = 0; i < 8; ++i) {
            const std::string phone = fmt::format("{} {}", zone, i);
            Play(phone, 60);
            const Json club = Call(phone, &Lambdas::ClubsApiFetchSuitableClubs)[i];
            const Json joined = Call(phone, &Lambdas::ClubsApiJoinClub, {{"clubId", club["clubId"]}});
            if (!joined.is_object()) continue;   // the club is closed
            members += std::ssize(joined["clubMembers"]) - 1;
            for (const Json& member : joined["clubMembers"]) {
                const std::int64_t seen = member["lastUpdateAt"];
                online += member["userId"] != phone && Engine::Clock::GetUnixMilliseconds() - seen < 5 * 60'000;
            }
        }
        EXPECT_GT(online, members / 12) << zone;
    }
}

TEST_F(ClubFunctionsTest, ClubsOfThePlayersCountryAreOffered) {
    const icu::Locale usual = icu::Locale::getDefault();
    UErrorCode error = U_ZERO_ERROR;
    for (const Services::Nation& nation : Services::Nation::GetAll()) {
        constexpr int enough = 14;   // with this many clubs, some are suitable for beginners
        if (std::ssize(nation.clubs) < enough) continue;
        icu::Locale::setDefault(icu::Locale("en", nation.country.c_str()), error);
        Engine::Clock::SetLocalZone(fmt::format("Etc/GMT{:+}", -nation.hours));
        Play(nation.country, 45);
        const Json offered = Call(nation.country, &Lambdas::ClubsApiFetchSuitableClubs);
        const auto isOwn = [&](const Json& club) {
            return std::ranges::count(nation.clubs, club["clubData"]["clubName"].get<std::string>()) > 0;
        };
        EXPECT_GE(std::ranges::count_if(offered, isOwn), 2) << nation.country;
    }
    icu::Locale::setDefault(usual, error);
}

TEST_F(ClubFunctionsTest, BeginnersAreOfferedAtLeastTenClubs) {
    Play("phone", Services::GetDocument().clubMinLevelIndex.value());
    EXPECT_GE(Call("phone", &Lambdas::ClubsApiFetchSuitableClubs).size(), 10u) << "see the comment in clubs.json";
}

TEST_F(ClubFunctionsTest, ForbiddenClubActionsAreRefused) {
    Play("leader", 60);
    Play("member", 60);
    Play("stranger", 60);
    Play("beginner", 3);
    const Json club = Found("leader");
    const std::string id = club["clubId"];
    Call("member", &Lambdas::ClubsApiJoinClub, {{"clubId", id}});
    const std::string longText(600, 'x'), wideBlanks = "\u3000\u3000\u3000";   // blanks of a Japanese keyboard
    const std::string longName = ' ' + std::string(31, 'x');   // one letter too long, even without the blank
    const Json asked = Call("leader", &Lambdas::ClubsApiRequestDonation)["donationRequest"]["requestId"];
    Json clubData = {{"clubData", {{"clubName", "Ab"}}}};

    const struct {
        const char* who;
        std::string Lambdas::*function;
        Json parameters;
        ErrorCodes refusal;
    } calls[] = {
        {"stranger", &Lambdas::ClubsApiJoinClub, {{"clubId", "nowhere"}}, clubNotFound},
        {"beginner", &Lambdas::ClubsApiJoinClub, {{"clubId", id}}, unreachedLevel},
        {"beginner", &Lambdas::ClubsApiCreateClub, {{"clubData", {{"clubName", "Abc"}}}}, unreachedLevel},
        {"stranger", &Lambdas::ClubsApiJoinClub, {{"clubId", FindClosedClub()}}, cantJoinInviteOnlyClub},
        {"stranger", &Lambdas::ClubsApiRequestInvite, {{"clubId", FindOpenClub()}, {"message", ""}}, invalidAction},
        {"stranger", &Lambdas::ClubsApiCreateClub, clubData, clubNameMustHaveThreeChars},
        {"stranger", &Lambdas::ClubsApiCreateClub, {{"clubData", {{"clubName", wideBlanks}}}}, clubNameMustHaveThreeChars},
        {"stranger", &Lambdas::ClubsApiCreateClub, {{"clubData", {{"clubName", 5}}}}, clubNameIsNotString},
        {"stranger", &Lambdas::ClubsApiCreateClub, {{"clubData", {{"clubName", "Idiots"}}}}, messageFoulmouthed},
        {"stranger", &Lambdas::ClubsApiCreateClub, {{"clubData", {{"clubName", longText}}}}, maxLengthExceeded},
        {"stranger", &Lambdas::ClubsApiCreateClub, {{"clubData", {{"clubName", longName}}}}, maxLengthExceeded},
        {"stranger", &Lambdas::ClubsApiUpdateClub, clubData, permissionDenied},
        {"stranger", &Lambdas::ClubsApiPushChatMessage, {{"message", "Hello"}}, permissionDenied},
        {"stranger", &Lambdas::ClubsApiRequestDonation, Json::object(), permissionDenied},
        {"stranger", &Lambdas::ClubsApiHandleDonationRequest, {{"requestId", asked}}, permissionDenied},
        {"stranger", &Lambdas::ClubsApiClaimGiftBox, {{"giftBoxUUID", "x"}}, permissionDenied},
        {"member", &Lambdas::ClubsApiUpdateClub, clubData, permissionDenied},
        {"member", &Lambdas::ClubsApiUpdateClubPinnedMessage, {{"message", "Mine"}}, permissionDenied},
        {"member", &Lambdas::ClubsApiKickUser, {{"cognitoIdToKick", "leader"}}, permissionDenied},
        {"member",
         &Lambdas::ClubsApiPromoteUser,
         {{"cognitoIdToPromote", "member"}, {"newState", "coleader"}},
         permissionDenied},
        {"member", &Lambdas::ClubsApiHandleInviteRequest, {{"requestId", "x"}, {"action", "accept"}}, permissionDenied},
        {"member", &Lambdas::ClubsApiPushChatMessage, {{"message", longText}}, maxLengthExceeded},
        {"member", &Lambdas::ClubsApiPushChatMessage, {{"message", 7}}, messageNotAString},
        {"member", &Lambdas::ClubsApiPushChatMessage, {{"message", wideBlanks}}, messageNotAString},
        {"member", &Lambdas::ClubsApiPushChatMessage, {{"message", "You idiot"}}, messageFoulmouthed},
        {"member", &Lambdas::ClubsApiHandleDonationRequest, {{"requestId", "x"}}, invalidDonationId},
        {"member",
         &Lambdas::ClubsApiHandleWeeklyContribution,
         {{"requestId", "x"}, {"userType", "topPlayer"}},
         noWeeklyStats},
        {"member", &Lambdas::ClubsApiClaimGiftBox, {{"giftBoxUUID", "x"}}, noGiftBoxes},
        {"leader", &Lambdas::ClubsApiKickUser, {{"cognitoIdToKick", "leader"}}, permissionDenied},
        {"leader", &Lambdas::ClubsApiKickUser, {{"cognitoIdToKick", "stranger"}}, memberNotFound},
        {"leader",
         &Lambdas::ClubsApiPromoteUser,
         {{"cognitoIdToPromote", "member"}, {"newState", "leader"}},
         invalidAction},
        {"leader", &Lambdas::ClubsApiHandleDonationRequest, {{"requestId", asked}}, cantContributeToOwnRequest},
        {"leader", &Lambdas::ClubsApiHandleInviteRequest, {{"requestId", "x"}, {"action", "accept"}}, invalidInviteId},
        {"leader", &Lambdas::ClubsApiHandleInviteRequest, {{"requestId", "x"}, {"action", "eat"}}, invalidAction},
    };
    for (const auto& call : calls)
        EXPECT_EQ(Call(call.who, call.function, call.parameters), call.refusal) << call.who << ' ' << call.parameters;
}

TEST_F(ClubFunctionsTest, ClubSendsHeartsSoonAndEachOnlyOnce) {
    Play("phone", 60);
    Call("phone", &Lambdas::ClubsApiJoinClub, {{"clubId", FindOpenClub()}});
    const Json asked = Call("phone", &Lambdas::ClubsApiRequestDonation);
    EXPECT_EQ(Call("phone", &Lambdas::ClubsApiRequestDonation), asked) << "a retry after a lost answer must succeed";
    Engine::Clock::Advance(10 * minute);
    EXPECT_GE(GetLetters("phone", "Donation").size(), 1u);
    const Json again = Call("phone", &Lambdas::ClubsApiRequestDonation);
    EXPECT_EQ(again["error"]["identifier"], recentDonationRequestMade);
    EXPECT_EQ(again["timeUntilRequestAvailable"], (4 * 60 - 10) * 60'000);

    Engine::Clock::Advance(3 * hour - 10 * minute);
    const auto letters = GetLetters("phone", "Donation");
    ASSERT_EQ(letters.size(), 5u);
    std::set<std::string> helpers, codes;
    for (const Json& letter : letters) {
        helpers.insert(letter["contributorId"]);
        codes.insert(letter["redeemCode"]);
        EXPECT_EQ(letter["bundle"]["goods"]["Heart"], 1);
    }
    EXPECT_EQ(helpers.size(), 5u);
    Call("phone", &Lambdas::RedeemGiftCodes, {{"giftCodes", codes}});
    EXPECT_TRUE(GetLetters("phone", "Donation").empty());
    Engine::Clock::Advance(hour);
    EXPECT_TRUE(Call("phone", &Lambdas::ClubsApiRequestDonation)["error"].is_null());
}

TEST_F(ClubFunctionsTest, RepeatedHelpCountsOnce) {
    Play("ann", 60);
    Play("bob", 60);
    Call("ann", &Lambdas::ClubsApiJoinClub, {{"clubId", Found("bob")["clubId"]}});
    const Json id = Call("bob", &Lambdas::ClubsApiRequestDonation)["donationRequest"]["requestId"];
    for (int i = 0; i < 3; ++i)
        EXPECT_TRUE(Call("ann", &Lambdas::ClubsApiHandleDonationRequest, {{"requestId", id}}).is_null());
    EXPECT_EQ(Look("bob")["donationRequests"][0]["contributions"], Json::array({"ann"}));
    EXPECT_EQ(GetLetters("bob", "Donation").size(), 1u);
}

TEST_F(ClubFunctionsTest, NewClubGetsMembersAndMessagesWithinAWeek) {
    Play("phone", 60);
    const Json club = Found("phone");
    EXPECT_EQ(Found("phone")["clubId"], club["clubId"]) << "a retry after a lost answer must succeed";
    Engine::Clock::Advance(hour);
    EXPECT_EQ(Look("phone")["clubMembers"].size(), 2u);
    Engine::Clock::Advance(7 * day - hour);
    const Json grown = Look("phone");
    EXPECT_GE(grown["clubMembers"].size(), 10u);
    EXPECT_GT(grown["chatMessages"].size(), 20u);

    const std::string somebody = FindMember(grown, "state", 1)["userId"];
    Call("phone", &Lambdas::ClubsApiPromoteUser, {{"cognitoIdToPromote", somebody}, {"newState", "coleader"}});
    const auto find = [&] { return FindMember(Look("phone"), "userId", somebody); };
    EXPECT_EQ(find()["state"], 2);
    for (int i = 0; i < 2; ++i)
        EXPECT_EQ(Call("phone", &Lambdas::ClubsApiKickUser, {{"cognitoIdToKick", somebody}})["clubId"], club["clubId"]);
    EXPECT_TRUE(find().is_null());
    Engine::Clock::Advance(30 * day);
    EXPECT_TRUE(find().is_null());
}

TEST_F(ClubFunctionsTest, PeopleApplyForAClosedClub) {
    Play("phone", 60);
    Found("phone", {{"clubIsPublic", false}});
    Engine::Clock::Advance(3 * day);
    const Json club = Look("phone");
    ASSERT_EQ(club["clubMembers"].size(), 1u);
    ASSERT_GE(club["inviteRequests"].size(), 3u);
    const auto tells = [](const Json& message) { return message["message"] == "club_msg_applied"; };
    EXPECT_EQ(std::ranges::count_if(club["chatMessages"], tells), std::ssize(club["inviteRequests"]));
    const auto handle = [&](int place, const char* action) {
        return Call("phone", &Lambdas::ClubsApiHandleInviteRequest,
                    {{"requestId", club["inviteRequests"][place]["requestId"]}, {"action", action}});
    };
    EXPECT_TRUE(handle(0, "accept").is_null());
    EXPECT_TRUE(handle(0, "accept").is_null());
    EXPECT_EQ(handle(0, "reject"), inviteAlreadyHandled);
    EXPECT_TRUE(handle(1, "reject").is_null());
    EXPECT_EQ(Look("phone")["clubMembers"].size(), 2u);
    EXPECT_EQ(Look("phone")["inviteRequests"].size(), club["inviteRequests"].size() - 2);
}

TEST_F(ClubFunctionsTest, ClosedClubAnswersApplicationsWithinTwelveHours) {
    int members = 0;
    for (int i = 0; i < 8; ++i) {
        const std::string phone = "phone " + std::to_string(i);
        Play(phone, 60);
        const Json request = {{"clubId", FindClosedClub()}, {"message", "Hello"}};
        const Json asked = Call(phone, &Lambdas::ClubsApiRequestInvite, request);
        EXPECT_EQ(Call(phone, &Lambdas::ClubsApiRequestInvite, request), asked);
    }
    Engine::Clock::Advance(12 * hour);
    for (int i = 0; i < 8; ++i) {
        const std::string phone = "phone " + std::to_string(i);
        const auto letters = GetLetters(phone, "ClubMessage");
        ASSERT_EQ(letters.size(), 1u);
        const bool isIn = !Look(phone).is_null();
        EXPECT_EQ(letters[0]["messageLocTag"], isIn ? "club_invite_accepted" : "club_invite_rejected");
        members += isIn;
    }
    EXPECT_GE(members, 4);
}

TEST_F(ClubFunctionsTest, RemovedMemberIsToldOnce) {
    Play("leader", 60);
    Play("phone", 60);
    const Json join = {{"clubId", Found("leader")["clubId"]}};
    Call("phone", &Lambdas::ClubsApiJoinClub, join);
    Call("leader", &Lambdas::ClubsApiKickUser, {{"cognitoIdToKick", "phone"}});
    EXPECT_EQ(Look("phone"), permissionDenied);
    EXPECT_TRUE(Look("phone").is_null());
    const Json inbox = Call("phone", &Lambdas::GetInbox, {{"excludedCodes", Json::array()}})["unclaimedRequests"];
    EXPECT_EQ(inbox[0].value("messageLocTag", ""), "club_removed") << "the message must be listed before all gifts";
    EXPECT_EQ(Call("phone", &Lambdas::ClubsApiJoinClub, join), bannedUser);
}

TEST_F(ClubFunctionsTest, AnotherMemberLeadsAfterTheLeaderLeaves) {
    Play("leader", 60);
    Play("second", 60);
    Play("third", 60);
    const Json join = {{"clubId", Found("leader")["clubId"]}};
    Call("second", &Lambdas::ClubsApiJoinClub, join);
    Engine::Clock::Advance(1);
    Call("third", &Lambdas::ClubsApiJoinClub, join);
    Call("leader", &Lambdas::ClubsApiPromoteUser, {{"cognitoIdToPromote", "third"}, {"newState", "coleader"}});
    const auto getLeader = [&](const std::string& reader) { return FindMember(Look(reader), "state", 0)["userId"]; };
    EXPECT_EQ(getLeader("second"), "leader");
    Call("leader", &Lambdas::ClubsApiLeaveClub);
    EXPECT_EQ(getLeader("second"), "third");
    Call("third", &Lambdas::ClubsApiLeaveClub);
    EXPECT_EQ(getLeader("second"), "second");
    Play("fourth", 60);
    Call("fourth", &Lambdas::ClubsApiJoinClub, join);
    Call("second", &Lambdas::ClubsApiPromoteUser, {{"cognitoIdToPromote", "fourth"}, {"newState", "coleader"}});
    EXPECT_EQ(getLeader("second"), "second") << "a new coleader must not replace the leader";
}

// After the founder leaves, simulated members lead the club. New members must not displace those who are already in.
TEST_F(ClubFunctionsTest, ClosedClubContinuesWithoutItsFounder) {
    Play("founder", 60);
    const Json id = Found("founder", {{"clubIsPublic", false}})["clubId"];
    Engine::Clock::Advance(3 * day);
    const Json rejected = Look("founder")["inviteRequests"][0]["requestId"];
    Call("founder", &Lambdas::ClubsApiHandleInviteRequest, {{"requestId", rejected}, {"action", "reject"}});
    Call("founder", &Lambdas::ClubsApiLeaveClub);
    Engine::Clock::Advance(4 * day);
    const auto getMembers = [&] { return Call("founder", &Lambdas::ClubsApiGetPublicClubProfile, {{"clubId", id}}); };
    const Json before = getMembers();
    EXPECT_GE(before["clubMembers"].size(), 4u);
    EXPECT_TRUE(FindMember(before, "userId", rejected).is_null());
    std::vector<std::string> players;   // the club accepts each player with a chance of 6 in 7
    for (int i = 0; i < 12; ++i) players.push_back(fmt::format("player {}", i));
    for (const std::string& player : players) {
        Play(player, 60);
        Call(player, &Lambdas::ClubsApiRequestInvite, {{"clubId", id}, {"message", "Hello"}});
    }
    Engine::Clock::Advance(12 * hour);
    EXPECT_TRUE(std::ranges::any_of(players, [this](const std::string& player) { return Look(player).is_object(); }));
    const Json after = getMembers();
    for (const Json& member : before["clubMembers"]) EXPECT_FALSE(FindMember(after, "userId", member["userId"]).is_null());
}

TEST_F(ClubFunctionsTest, ApplicantsJoinWhenTheClubOpens) {
    Play("leader", 60);
    Found("leader", {{"clubIsPublic", false}});
    Engine::Clock::Advance(2 * day);
    const Json open = {{"clubData", {{"clubName", "The Harbour"}, {"clubIsPublic", true}}}};
    const Json club = Call("leader", &Lambdas::ClubsApiUpdateClub, open);
    EXPECT_GE(club["clubMembers"].size(), 3u);
    EXPECT_TRUE(club["inviteRequests"].empty());
}

TEST_F(ClubFunctionsTest, OldRequestsAndLettersAreDeleted) {
    Play("phone", 60);
    const std::string id = FindOpenClub();
    Call("phone", &Lambdas::ClubsApiJoinClub, {{"clubId", id}});
    for (int i = 0; i < 50; ++i) {
        Call("phone", &Lambdas::ClubsApiRequestDonation);
        Engine::Clock::Advance(day);
        Json codes = Json::array();
        for (const Json& letter : GetLetters("phone", "Donation")) codes.push_back(letter["redeemCode"]);
        Call("phone", &Lambdas::RedeemGiftCodes, {{"giftCodes", codes}});
    }
    Services::BackendStore store;
    EXPECT_EQ(store.state.clubs[id].requests.size(), 30u);
    EXPECT_LE(store.state.accounts["phone"].letters.size(), 30u * Services::maxHelpers);
}

TEST_F(ClubFunctionsTest, EachOtherMemberCanClaimAFriendshipBoxOnce) {
    Play("giver", 60);
    Play("phone", 60);
    const Json buy = {{"productId", "friendshipBig"}, {"additionalData", nullptr}};
    EXPECT_EQ(Call("giver", &Lambdas::BuyWithVC, buy), clubNotFound);
    const Json join = {{"clubId", Found("giver")["clubId"]}};
    Call("phone", &Lambdas::ClubsApiJoinClub, join);
    const Json box = Call("giver", &Lambdas::BuyWithVC, buy)["giftBox"];
    EXPECT_EQ(box["allowedClaimers"], Json({{"phone", false}}));
    const Json claim = {{"giftBoxUUID", box["id"]}};
    EXPECT_EQ(Call("giver", &Lambdas::ClubsApiClaimGiftBox, claim), cantClaimOwnGiftBox);
    for (int i = 0; i < 2; ++i)
        EXPECT_GT(Call("phone", &Lambdas::ClubsApiClaimGiftBox, claim)["bundle"]["goods"]["Gold"], 0);
    EXPECT_EQ(Look("phone")["giftBoxes"][0]["allowedClaimers"]["phone"], true);
    Play("late", 60);
    Call("late", &Lambdas::ClubsApiJoinClub, join);
    EXPECT_EQ(Call("late", &Lambdas::ClubsApiClaimGiftBox, claim), notAllowedToClaimGiftBox);
}

TEST_F(ClubFunctionsTest, HelpCountMatchesTheShownHelpers) {
    constexpr std::int64_t milliseconds = 1000, monday = 20'598 * static_cast<std::int64_t>(day) * milliseconds;
    const Services::ClubDeeds none;
    for (const double days : {0.1, 1.7, 4.6, 6.9}) {
        const std::int64_t now = monday + static_cast<std::int64_t>(days * day) * milliseconds;
        for (const auto& club : Services::Crowd::Get().GetClubs()) {
            const Services::ClubNature nature(club.id, &club);
            const Services::ClubRoster roster(&club, none, monday - Services::heartRequestLife, now);
            int shown = 0;
            for (const auto& request : GetHeartRequests(nature, roster, none, monday - Services::heartRequestLife))
                shown += std::ranges::count_if(request.helpers, [=](const auto& help) { return help.at >= monday; });
            ASSERT_EQ(CountHelps(nature, roster, none, monday), shown) << club.data.clubName << " after " << days << " days";
        }
    }
}

// Chat messages must never change, their number per day must be plausible, and players must get an answer.
TEST_F(ClubFunctionsTest, SimulatedMembersChatLikePeople) {
    Play("phone", 60);
    const std::string id = FindOpenClub();
    Call("phone", &Lambdas::ClubsApiJoinClub, {{"clubId", id}});
    std::map<std::string, std::pair<std::string, std::int64_t>> said;   // text and time of each message, by ID
    std::map<std::int64_t, int> linesPerDay;
    for (int i = 0; i < 14 * 8; ++i) {
        const Json club = Look("phone");
        for (const Json& message : club["chatMessages"]) {
            const std::int64_t at = message["timestamp"];
            EXPECT_LE(at, Engine::Clock::GetUnixMilliseconds());
            const auto [known, isNew] = said.try_emplace(message["messageId"], message["message"], at);
            EXPECT_EQ(known->second.first, message["message"].get<std::string>());
            EXPECT_EQ(known->second.second, at);
            if (isNew && message["ownerType"] == 2) ++linesPerDay[at / 86'400'000];
        }
        Engine::Clock::Advance(3 * hour);
    }
    linesPerDay.erase(linesPerDay.begin());
    linesPerDay.erase(std::prev(linesPerDay.end()));
    for (const auto& [itsDay, count] : linesPerDay) {
        EXPECT_GE(count, 4) << itsDay;
        EXPECT_LE(count, 36) << itsDay;
    }
    Engine::Clock::Advance(1 * hour);
    const Json hello = {{"message", "Hello everybody!"}};
    const Json written = Call("phone", &Lambdas::ClubsApiPushChatMessage, hello);
    EXPECT_EQ(written["ownerId"], "phone");
    EXPECT_EQ(Call("phone", &Lambdas::ClubsApiPushChatMessage, hello)["messageId"], written["messageId"]);
    Engine::Clock::Advance(5 * minute);
    const Json chat = Look("phone")["chatMessages"];
    const auto isAnswer = [&](const Json& message) {
        return message["messageId"].get<std::string>().starts_with(written["messageId"].get<std::string>() + "-");
    };
    EXPECT_TRUE(std::ranges::any_of(chat, isAnswer));
}

}  // namespace Corvex
