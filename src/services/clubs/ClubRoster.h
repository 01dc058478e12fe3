#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "services/clubs/ClubDeeds.h"
#include "services/people/Crowd.h"

namespace Services {

// Somebody in a club: one of the people, or a player.
struct ClubMember {
    std::string id;
    std::optional<Fellow> fellow;
    std::int64_t from = 0, until = Fellow::never;
    Corvex::Clubs::ClubMemberState state = Corvex::Clubs::ClubMemberState::member;

    bool IsThere(std::int64_t time) const { return from <= time && time < until; }
    bool IsLeading() const { return state != Corvex::Clubs::ClubMemberState::member; }
};

// Who was in a club, and when. People come to a club that was always there once they have come far enough, and to one
// that a player founded in their own time: the first within an hour, ten in a week.
class ClubRoster {
public:
    static constexpr int mostMembers = 30;

    // Those who were there at any time from "since" on. "club" is none for one that a player founded.
    ClubRoster(const std::string& clubId, const Crowd::Club* club, const ClubDeeds& deeds, std::int64_t since,
               std::int64_t now);

    const std::vector<ClubMember>& GetStays() const { return stays; }
    std::vector<const ClubMember*> GetMembers(std::int64_t time) const;   // the oldest first
    std::vector<const ClubMember*> GetAwake(std::int64_t time) const;     // people only
    const ClubMember* FindMember(const std::string& id) const;            // at present
    const std::vector<ClubMember>& GetApplicants() const { return applicants; }
    bool IsLedByPlayer() const;                                           // then he decides who joins
    std::int64_t GetNow() const { return now; }

private:
    void AddPeople(const Crowd::Club& club, std::int64_t since);
    void LetPeopleCome(const Dice& dice);
    void AnswerApplicants();
    std::int64_t FindAnswer(const ClubMember& applicant) const;
    bool WasLedByPlayer(std::int64_t time) const;
    const Corvex::Clubs::ClubData* FindTerms(std::int64_t time) const;
    void Admit(const Fellow& fellow, std::int64_t time);
    void GiveRoles(bool hasOldLeaders);
    int CountMembers(std::int64_t time) const;

    const ClubDeeds& deeds;
    std::int64_t now;
    std::vector<ClubMember> stays, applicants;
};

}  // namespace Services
