#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "game/backend/records/BasicClubProfile.h"
#include "services/people/Fellow.h"

namespace Services {

// All invented players. There are more than 5000 seats, most of them in clubs. Each seat is taken by one player after
// another, because players start and stop playing over the years. So there are always players at every level.
//
//     const Crowd& crowd = Crowd::Get();
//     for (int seat = 0; seat < crowd.GetSeatCount(); ++seat) crowd.GetBot(seat, now).CountWonLevels(now);
class Crowd {
public:
    // An invented club as it was when it was founded. A player in one of its seats becomes a member when they reach the
    // required level.
    struct Club {
        std::string id;
        Corvex::Clubs::ClubData data;
        int firstSeat = 0, seatCount = 0;
        int linesPerDay = 0;   // chat messages that members write per day
        double kindness = 0;   // from 0 to 1. Members of kinder clubs help each other sooner.
    };

    static const Crowd& Get();

    int GetSeatCount() const { return static_cast<int>(seats.size()); }
    Fellow GetBot(int seat, std::int64_t time) const;   // the player in this seat at `time`
    std::optional<Fellow> Find(const std::string& id) const;   // finds a player by their id, even if they have stopped playing
    std::optional<Fellow> FindFacebookFriend(const std::string& personId) const;   // see Fellow::GetFacebookFriend()
    const std::vector<int>& GetBusiestSeats() const { return busiestSeats; }   // seats whose players win the most levels

    const std::vector<Club>& GetClubs() const { return clubs; }
    const Club* FindClub(const std::string& id) const;
    // The club that the player joins as soon as they reach its level; null for players without a club.
    const Club* GetClubOf(const Fellow& bot) const;

    // Seats of players who belong to no invented club. They are divided into groups. Each club that a real player founds
    // gets its members from one group.
    static constexpr int groupCount = 12;
    std::vector<int> GetSeatsWithoutClub(int group) const;

private:
    Crowd();
    void AddClubs();
    Club MakeClub(const std::string& name, const Nation& nation) const;
    void AddMembers(const Club& club, const Nation& nation);
    void AddPlayersWithoutClub();
    void AddFacebookFriends();

    std::vector<Fellow::Seat> seats;
    std::vector<Club> clubs;
    std::vector<int> busiestSeats;
    int firstSeatWithoutClub = 0;
};

}  // namespace Services
