#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "game/backend/records/BasicClubProfile.h"
#include "services/people/Fellow.h"

namespace Services {

// The players who are always there: more than five thousand seats, most of them in clubs. Who sits in them changes over the
// years, for some begin and some stop for good, so there are always players at every level.
//
//     const Crowd& crowd = Crowd::Get();
//     for (int seat = 0; seat < crowd.GetSeatCount(); ++seat) crowd.GetFellow(seat, now).CountLevels(now);
class Crowd {
public:
    // A club as it was founded, long ago. Its members are those in its seats who have come far enough.
    struct Club {
        std::string id;
        Corvex::Clubs::ClubData data;
        int firstSeat = 0, seatCount = 0;
        int linesADay = 0;     // how much its members talk
        double kindness = 0;   // 0 to 1: how soon they help
    };

    static const Crowd& Get();

    int GetSeatCount() const { return static_cast<int>(seats.size()); }
    Fellow GetFellow(int seat, std::int64_t time) const;                       // who sits there
    std::optional<Fellow> Find(const std::string& id) const;                   // also one who has stopped
    std::optional<Fellow> FindPerson(const std::string& personId) const;       // by his login
    const std::vector<int>& GetBusiestSeats() const { return busiestSeats; }   // where the most levels are won

    const std::vector<Club>& GetClubs() const { return clubs; }
    const Club* FindClub(const std::string& id) const;
    const Club* GetClubOf(const Fellow& fellow) const;   // which he joins once he can

    // Those who belong to no club, for clubs that players found. Each group is one such club's.
    static constexpr int groupCount = 12;
    std::vector<int> GetFreeSeats(int group) const;

private:
    Crowd();

    std::vector<Fellow::Seat> seats;
    std::vector<Club> clubs;
    std::vector<int> busiestSeats;
    int firstFreeSeat = 0;
};

}  // namespace Services
