#include <algorithm>

#include "engine/core/Random.h"
#include "game/config/GameConfigurationWrapper.h"
#include "services/Durations.h"
#include "services/ServerClock.h"
#include "services/backend/ClubCalls.h"
#include "services/backend/Players.h"

// Founding, joining and leaving clubs. Players can only be in one club at a time.
namespace Services {

using namespace Corvex::Clubs;

namespace {

using Corvex::ErrorCodes;
using Engine::Json;
using Engine::ToJson;

std::string ReadClubId(const BackendCall& call) {
    const std::string id = Engine::ReadText(call.parameters.at("clubId"));
    if (!LiveClub::Exists(call.state, id)) Refuse(ErrorCodes::clubNotFound, "There is no such club");
    return id;
}

// Returns a group of invented players that belongs to no club yet. Each club that a real player founds gets its members
// from its own group.
int FindFreeGroup(const BackendState& state) {
    const auto isTaken = [&](int group) {
        return std::ranges::any_of(state.clubs, [=](const auto& entry) {
            const ClubDeeds& deeds = entry.second;
            return !deeds.founder.empty() && deeds.group == group;   // clubs without a founder are invented, and use no group
        });
    };
    int group = 0;
    while (isTaken(group)) ++group;
    return group;
}

const BackendFunction createClub("ClubsApiCreateClub", [](BackendCall& call) -> Json {
    const ClubData data = ReadClubData(call);
    if (!call.account.clubId.empty()) {
        const ClubDeeds& own = GetDeeds(call);
        const bool isCallAgain = own.founder == call.accountId && own.terms.back().data.clubName == data.clubName;
        if (!isCallAgain) Refuse(ErrorCodes::genericClubError, "The player is already in a club");
        return GetOwnProfile(call);
    }
    if (SyncedPlayer(call.account).maxEngagedLevel < GetDocument().clubMinLevelIndex.value_or(0)) {
        Refuse(ErrorCodes::unreachedLevel, "The player hasn't reached the required level");
    }
    const std::string id = Engine::Random::MakeGuid();
    const std::int64_t now = GetServerTime();
    const int group = FindFreeGroup(call.state);
    ClubDeeds& deeds = call.state.clubs[id];
    deeds.founder = call.accountId;
    deeds.foundedAt = now;
    deeds.group = group;
    deeds.terms.push_back({now, data});
    deeds.roles[call.accountId] = ClubMemberState::leader;
    Join(call.state, call.accountId, id, now);
    return GetOwnProfile(call);
});

const BackendFunction joinClub("ClubsApiJoinClub", [](BackendCall& call) -> Json {
    const std::string id = ReadClubId(call);
    if (call.account.clubId == id) return GetOwnProfile(call);
    if (!call.account.clubId.empty()) Refuse(ErrorCodes::genericClubError, "The player is already in a club");
    const LiveClub club(call.state, id);
    if (IsBanned(call, id)) Refuse(ErrorCodes::bannedUser, "The club has kicked the player out");
    CheckLevel(call, club);
    if (!club.GetData().clubIsPublic) Refuse(ErrorCodes::cantJoinInviteOnlyClub, "Players need an invitation to join this club");
    CheckRoom(club, ErrorCodes::cantJoinFullClub);
    Join(call.state, call.accountId, id, GetServerTime());
    return GetOwnProfile(call);
});

const BackendFunction leaveClub("ClubsApiLeaveClub", [](BackendCall& call) -> Json {
    if (!call.account.clubId.empty()) Leave(call.state, call.accountId, GetServerTime());
    return nullptr;
});

// Applies for membership. The club answers within 11 hours, and usually accepts.
const BackendFunction requestInvite("ClubsApiRequestInvite", [](BackendCall& call) -> Json {
    constexpr std::size_t maxApplications = 5;
    constexpr int maxLength = 200;
    constexpr double minWait = 20, maxWait = 11 * 60;   // minutes
    const std::string id = ReadClubId(call),
                      message = ReadCleanText(call.parameters.value("message", Json()), maxLength);
    auto& applications = call.account.applications;
    const auto known = std::ranges::find(applications, id, &Account::Application::clubId);
    if (known != applications.end() && known->message != message)
        Refuse(ErrorCodes::invitePending, "The player has already applied");
    if (known == applications.end()) {
        if (!call.account.clubId.empty()) Refuse(ErrorCodes::genericClubError, "The player is already in a club");
        const LiveClub club(call.state, id);
        CheckLevel(call, club);
        if (club.GetData().clubIsPublic) Refuse(ErrorCodes::invalidAction, "Players can join this club without an invitation");
        CheckRoom(club, ErrorCodes::cantRequestInviteClubFull);
        if (applications.size() >= maxApplications)
            Refuse(ErrorCodes::maxInviteRequestsExceeded, "The player has too many open applications");
        const std::int64_t now = GetServerTime();
        const Dice dice = club.GetNature().dice["answer"][call.accountId];
        applications.push_back(
            {.id = Engine::Random::MakeGuid(),
             .clubId = id,
             .message = message,
             .at = now,
             .answeredAt = now + static_cast<std::int64_t>(dice["when"][now].Between(minWait, maxWait) * minute),
             .isAccepted = dice["yes"].Happens(0.85)});
    }
    const auto& request = *std::ranges::find(applications, id, &Account::Application::clubId);
    return ToJson(ClubInviteRequest{.requestId = request.id,
                                    .cognitoId = call.accountId,
                                    .requestTimestamp = request.at,
                                    .userProfile = MakeProfile(call.account, call.accountId),
                                    .message = request.message});
});

}  // namespace
}  // namespace Services
