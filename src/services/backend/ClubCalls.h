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

// Players can do some things only once, for example open a certain gift box. `deeds` lists what they have done, and `about` is the
// id of the gift box. Returns true if the caller has done it before, for example because the answer to their first call got lost.
// Then the call must succeed, but have no effect.
bool IsDoneAlready(const BackendCall& call, const std::vector<ClubDeeds::Deed>& deeds, const std::string& about);

// Processes what happened to the caller in clubs since the last call, for example answers to applications.
void CatchUpWithClubs(BackendCall& call);
// Adds letters with the gold that other members have given the caller for being the best player of a week.
void CollectRewards(BackendCall& call);

}  // namespace Services
