#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "services/clubs/ClubDeeds.h"
#include "services/people/Crowd.h"

namespace Services {

// A member of a club, or somebody who wants to join. `bot` is empty for real players.
struct ClubMember {
    std::string id;
    std::optional<Fellow> bot;
    std::int64_t from = 0, until = Fellow::never;
    Corvex::Clubs::ClubMemberState state = Corvex::Clubs::ClubMemberState::member;
    int number = 0;   // only for invented applicants: see ClubDeeds::Newcomer

    bool IsMemberAt(std::int64_t time) const { return from <= time && time < until; }
    bool IsLeading() const { return state != Corvex::Clubs::ClubMemberState::member; }
};

// The members of a club at any time. Invented players join an invented club as soon as they have reached its level. If a
// real player has founded the club, LetNewcomersIn() has saved who has joined.
class ClubRoster {
public:
    static constexpr int maxMembers = 30;

    // Includes everybody who was a member at any time after `since`. `club` is null if a real player has founded the club.
    ClubRoster(const Crowd::Club* club, const ClubDeeds& deeds, std::int64_t since, std::int64_t now);

    const std::vector<ClubMember>& GetAllMembers() const { return allMembers; }   // also has former members
    std::vector<const ClubMember*> GetMembers(std::int64_t time) const;   // the oldest first
    std::vector<const ClubMember*> GetAwakeBots(std::int64_t time) const;
    const ClubMember* FindMember(const std::string& id) const;            // only finds current members
    const std::vector<ClubMember>& GetApplicants() const { return applicants; }
    bool IsLedByPlayer() const;                                           // if true, only real players can accept applicants
    std::int64_t GetNow() const { return now; }

private:
    void AddRealPlayers();
    void AddBotsToInventedClub(const Crowd::Club& club, std::int64_t since);
    void AddNewcomers();
    void RemoveNewestBotsIfFull();
    std::int64_t FindJoinTime(const Fellow& bot, const Corvex::Clubs::ClubData& firstSettings) const;
    void AddBot(const Fellow& bot, std::int64_t joinTime);
    void GiveRoles(bool isInventedClub);
    int CountMembers(std::int64_t time) const;

    const ClubDeeds& deeds;
    std::int64_t now;
    std::vector<ClubMember> allMembers;   // also has former members
    std::vector<ClubMember> applicants;
};

}  // namespace Services
