#pragma once

#include <string>

#include "services/backend/Backend.h"
#include "services/clubs/LiveClub.h"

// What the functions of clubs have in common.
namespace Services {

[[noreturn]] void Refuse(Corvex::ErrorCodes code, const char* reason);
std::string ReadCleanText(const Engine::Json& text, int longest);   // without blanks around it
Corvex::Clubs::ClubData ReadClubData(const BackendCall& call);      // of the call, as it may be

// The caller's club, and one that he leads. Everybody else is refused.
LiveClub GetOwnClub(const BackendCall& call);
LiveClub GetLedClub(const BackendCall& call);
ClubDeeds& GetDeeds(const BackendCall& call);   // in his club
Engine::Json GetOwnProfile(const BackendCall& call);
bool IsBanned(const BackendCall& call, const std::string& clubId);   // it has removed him
void CheckRoom(const LiveClub& club, Corvex::ErrorCodes refusal);
void CheckLevel(const BackendCall& call, const LiveClub& club);

void Join(BackendState& state, const std::string& accountId, const std::string& clubId, std::int64_t time);
void Leave(BackendState& state, const std::string& accountId, std::int64_t time);
void SendClubMessage(Account& to, const std::string& messageLocTag, const std::string& clubName);

// Whoever lost the answer to a call makes it once more. That counts once, and is answered in the same way; another
// device of the same player is refused.
template <class Deeds>
bool IsDoneAlready(const BackendCall& call, const Deeds& deeds, const std::string& about, Corvex::ErrorCodes refusal) {
    for (const ClubDeeds::Deed& deed : deeds) {
        if (deed.about != about || deed.by != call.accountId) continue;
        if (deed.device != call.identity) Refuse(refusal, "He did so already");
        return true;
    }
    return false;
}

// What happened while the player was away: clubs have answered him…
void CatchUpWithClubs(BackendCall& call);
// …and members have thanked who was best in a week.
void CollectRewards(BackendCall& call);

}  // namespace Services
