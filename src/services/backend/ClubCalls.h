#pragma once

#include <string>

#include "services/backend/Backend.h"
#include "services/clubs/LiveClub.h"

// Functions that several club calls share.
namespace Services {

[[noreturn]] void Refuse(Corvex::ErrorCodes code, const char* reason);
// Throws a HandledError if the text has bad words or more than `maxLength` characters. Removes spaces at both ends.
std::string ReadCleanText(const Engine::Json& text, int maxLength);
Corvex::Clubs::ClubData ReadClubData(const BackendCall& call);      // from the call's parameters, corrected to allowed values

// Both return the caller's club, or throw a HandledError if there is none. GetLedClub() also throws if the caller isn't a leader.
LiveClub GetOwnClub(const BackendCall& call);
LiveClub GetLedClub(const BackendCall& call);
ClubDeeds& GetDeeds(const BackendCall& call);   // returns what real players have done in the caller's club
Engine::Json GetOwnProfile(const BackendCall& call);
bool IsBanned(const BackendCall& call, const std::string& clubId);   // true if the club has kicked the caller out
void CheckRoom(const LiveClub& club, Corvex::ErrorCodes refusal);
void CheckLevel(const BackendCall& call, const LiveClub& club);

void Join(BackendState& state, const std::string& accountId, const std::string& clubId, std::int64_t time);
void Leave(BackendState& state, const std::string& accountId, std::int64_t time);
void SendClubMessage(Account& to, const std::string& messageLocTag, const std::string& clubName);

// Returns true if the caller has already done this, for example opened the gift box with the id `about`. That happens if the
// answer got lost, and the game repeats the call. The repeated call must succeed, but have no effect. Throws a HandledError if
// the first call came from another device.
template <class Deeds>
bool IsDoneAlready(const BackendCall& call, const Deeds& deeds, const std::string& about, Corvex::ErrorCodes refusal) {
    for (const ClubDeeds::Deed& deed : deeds) {
        if (deed.about != about || deed.by != call.accountId) continue;
        if (deed.device != call.identity) Refuse(refusal, "The player has already done this");
        return true;
    }
    return false;
}

// Processes what happened to the caller in clubs since the last call, for example answers to applications.
void CatchUpWithClubs(BackendCall& call);
// Adds letters with the gold that other members have given the caller for being the best player of a week.
void CollectRewards(BackendCall& call);

}  // namespace Services
