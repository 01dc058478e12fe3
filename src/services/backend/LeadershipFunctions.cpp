#include <algorithm>

#include "services/ServerClock.h"
#include "services/backend/ClubCalls.h"
#include "services/clubs/Newcomers.h"

// Actions of a club's leaders.
namespace Services {

using namespace Corvex::Clubs;

namespace {

using Corvex::ErrorCodes;
using Engine::Json;

const BackendFunction updateClub("ClubsApiUpdateClub", [](BackendCall& call) -> Json {
    GetLedClub(call);
    ClubDeeds& deeds = GetDeeds(call);
    ClubData data = ReadClubData(call);
    const std::int64_t now = GetServerTime();
    // Members of invented clubs who have joined before this time needn't have reached the new level.
    const bool isLevelNew = deeds.terms.empty() || deeds.terms.back().data.clubMinLevelIndex != data.clubMinLevelIndex;
    if (isLevelNew) deeds.terms = {{.from = now}};
    deeds.terms.back().data = std::move(data);
    if (!deeds.founder.empty()) LetNewcomersIn(call.account.clubId, deeds, now);   // if the club is public now, all applicants join
    return GetOwnProfile(call);
});

const BackendFunction updatePinnedMessage("ClubsApiUpdateClubPinnedMessage", [](BackendCall& call) -> Json {
    constexpr int maxLength = 200;
    GetLedClub(call);
    GetDeeds(call).pinnedMessage = ReadCleanText(call.parameters.at("message"), maxLength);
    return nullptr;
});

const BackendFunction handleInviteRequest("ClubsApiHandleInviteRequest", [](BackendCall& call) -> Json {
    const LiveClub club = GetLedClub(call);
    ClubDeeds& deeds = GetDeeds(call);
    const std::string id = Engine::ReadText(call.parameters.at("requestId"));
    const auto action = Engine::FindEnumValue<ClubInviteRequestAction>(Engine::ReadText(call.parameters.at("action")));
    if (!action) Refuse(ErrorCodes::invalidAction, "Invites can only be accepted or rejected");
    const bool doesAccept = *action == ClubInviteRequestAction::accept;
    auto& handled = doesAccept ? deeds.accepted : deeds.rejected;
    if (IsDoneAlready(call, handled, id)) return nullptr;
    const auto isIt = [&](const auto& deed) { return deed.about == id; };
    if (std::ranges::any_of(deeds.accepted, isIt) || std::ranges::any_of(deeds.rejected, isIt)) {
        Refuse(ErrorCodes::inviteAlreadyHandled, "The application was already answered");
    }
    const auto& applicants = club.GetRoster().GetApplicants();
    if (std::ranges::find(applicants, id, &ClubMember::id) == applicants.end()) {
        Refuse(ErrorCodes::invalidInviteId, "There is no such application");
    }
    if (doesAccept) CheckRoom(club, ErrorCodes::cantJoinFullClub);
    handled.push_back({.about = id, .by = call.accountId, .at = GetServerTime()});
    return nullptr;
});

const BackendFunction kickUser("ClubsApiKickUser", [](BackendCall& call) -> Json {
    const LiveClub club = GetLedClub(call);
    ClubDeeds& deeds = GetDeeds(call);
    const std::string id = Engine::ReadText(call.parameters.at("cognitoIdToKick"));
    const ClubMember* member = club.GetRoster().FindMember(id);
    if (!member && IsDoneAlready(call, deeds.kicked, id)) return GetOwnProfile(call);
    if (!member) Refuse(ErrorCodes::memberNotFound, "There is no such member");
    const bool isLeader = club.GetRoster().FindMember(call.accountId)->state == ClubMemberState::leader;
    if (id == call.accountId || (member->IsLeading() && !isLeader))
        Refuse(ErrorCodes::permissionDenied, "The player isn't allowed to kick this member");
    const std::int64_t now = GetServerTime();
    if (!member->bot) {
        Leave(call.state, id, now);
        call.state.accounts[id].wasRemoved = true;
        SendClubMessage(call.state.accounts[id], "club_removed", club.GetData().clubName);
    }
    deeds.kicked.push_back({.about = id, .by = call.accountId, .at = now});
    return GetOwnProfile(call);
});

const BackendFunction promoteUser("ClubsApiPromoteUser", [](BackendCall& call) -> Json {
    const LiveClub club = GetLedClub(call);
    const std::string id = Engine::ReadText(call.parameters.at("cognitoIdToPromote"));
    const auto state = Engine::FindEnumValue<ClubMemberState>(Engine::ReadText(call.parameters.at("newState")));
    if (state != ClubMemberState::coleader && state != ClubMemberState::member)
        Refuse(ErrorCodes::invalidAction, "Members can't get this role");
    const ClubMember* member = club.GetRoster().FindMember(id);
    if (!member) Refuse(ErrorCodes::memberNotFound, "There is no such member");
    const bool isLeader = club.GetRoster().FindMember(call.accountId)->state == ClubMemberState::leader;
    const bool canPromote = *state == ClubMemberState::coleader && !member->IsLeading();
    const bool canDemote = *state == ClubMemberState::member && isLeader && member->state == ClubMemberState::coleader;
    const bool isAllowed = member->state == *state || (id != call.accountId && (canPromote || canDemote));
    if (!isAllowed) Refuse(ErrorCodes::permissionDenied, "The player isn't allowed to change this member's role");
    ClubDeeds& deeds = GetDeeds(call);
    // Save the role of the current leader. It may not be saved yet, because a member becomes the leader automatically when
    // the former leader leaves the club. Without this, the new co-leader would become the leader.
    for (const ClubMember* each : club.GetRoster().GetMembers(club.GetRoster().GetNow())) {
        if (each->state == ClubMemberState::leader) deeds.roles[each->id] = each->state;
    }
    deeds.roles[id] = *state;
    return GetOwnProfile(call);
});

}  // namespace
}  // namespace Services
