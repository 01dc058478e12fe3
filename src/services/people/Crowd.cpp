#include "services/people/Crowd.h"

#include <algorithm>
#include <array>

#include <fmt/format.h>

#include "services/logins/People.h"
#include "services/people/Nation.h"

namespace Services {
namespace {

constexpr Dice world(19870614);
constexpr int seatCount = 5800;

// How long a type of player keeps playing, in days, and how many levels they win per day.
struct Devotion {
    double minDays, maxDays, minLevels, maxLevels;
};
constexpr Devotion devoted{450, 1400, 4, 13}, regular{130, 400, 1.2, 3.5}, passing{30, 110, 1.5, 6};

// The game invents players, against whom real players compete. A "seat" is a place for an invented player. When they stop playing,
// the next one takes it. This decides how long the players in a seat keep playing, and how many levels they win per day. The two
// shares are the probabilities that they are devoted or regular players. All others soon lose interest.
Fellow::Seat MakeSeat(int number, const Nation& home, int clubSize, double devotedShare, double regularShare) {
    const Dice dice = world["seat"][number];   // random numbers, but always the same for this seat
    const double kind = dice["kind"].Roll();
    const bool isDevoted = kind < devotedShare, isRegular = kind < devotedShare + regularShare;
    const Devotion& devotion = isDevoted ? devoted : isRegular ? regular : passing;
    return {.number = number,
            .days = dice["days"].Between(devotion.minDays, devotion.maxDays),
            .levelsPerDay = dice["levels"].Between(devotion.minLevels, devotion.maxLevels),
            .home = &home,
            .isMixed = clubSize > 1,   // clubs also have members from other countries
            .clubSize = clubSize};     // 1 without a club
}

// Chooses the level that new members of a club must have reached. In half of the clubs, this is the lowest possible one.
int DrawLevel(const Dice& dice) {
    constexpr int levels[] = {23, 23, 23, 23, 23, 23, 39, 49, 59, 79, 119, 179};
    return levels[dice.Below(std::size(levels))];
}

// Chooses the size of a club. Most clubs are small, and a few are full.
int DrawSize(const Dice& dice) {
    constexpr double smallest = 6, largest = 31;
    const double size = dice.Roll();
    return static_cast<int>(smallest + (largest - smallest) * size * size);
}

// The id depends only on the club's name. So it stays the same when clubs are added to the game or removed.
std::string MakeClubId(const std::string& name) {
    const Dice dice = world["name of club"][name];   // random numbers, but always the same for this name
    return fmt::format("{:016x}{:08x}", dice["id"].GetBits(), dice["end of id"].GetBits() >> 32);
}

}  // namespace

const Crowd& Crowd::Get() {
    static const Crowd crowd;
    return crowd;
}

// Invents all clubs and players. Players start and stop playing over the years, so this invents seats, and each seat belongs to one
// player after another. The result is always the same.
Crowd::Crowd() {
    seats.reserve(seatCount);
    AddClubs();
    firstSeatWithoutClub = GetSeatCount();
    AddPlayersWithoutClub();
    constexpr double busyLevelsPerDay = 7;
    for (const Fellow::Seat& seat : seats) {
        if (seat.levelsPerDay > busyLevelsPerDay) busiestSeats.push_back(seat.number);   // only their players can win tournaments
    }
    AddFacebookFriends();
}

// Invents clubs and their members, so that real players find clubs to join. A file lists the names of the clubs in each country.
void Crowd::AddClubs() {
    for (const Nation& nation : Nation::GetAll()) {
        for (const std::string& name : nation.clubs) {
            clubs.push_back(MakeClub(name, nation));
            AddMembers(clubs.back(), nation);
        }
    }
}

// Invents a club, but not its members. They follow in AddMembers().
Crowd::Club Crowd::MakeClub(const std::string& name, const Nation& nation) const {
    constexpr int badgeCount = 16;
    constexpr double publicShare = 0.72, withoutMottoShare = 0.15;
    const Dice dice = world["club"][std::ssize(clubs)];   // random numbers, but always the same for this club
    const std::string& motto = nation.mottos[dice["motto"].Below(std::ssize(nation.mottos))];
    return {.id = MakeClubId(name),
            .data = {.clubName = name,
                     .clubBadgeId = dice["badge"].Below(badgeCount),
                     .clubMotto = dice["mute"].Happens(withoutMottoShare) ? "" : motto,
                     .clubIsPublic = dice["public"].Happens(publicShare),
                     .clubMinLevelIndex = DrawLevel(dice["level"]),   // the level that new members must have reached
                     .clubRegion = nation.region},
            .firstSeat = GetSeatCount(),
            .seatCount = DrawSize(dice["size"]),
            .linesPerDay = 5 + dice["lines"].Below(26),   // in the club's chat
            .kindness = dice["kindness"].Roll()};         // how soon members help each other
}

// Invents the members of a club. More exactly, this adds "seats". A seat is a place for an invented player. When they stop playing,
// the next one takes it.
void Crowd::AddMembers(const Club& club, const Nation& nation) {
    // The higher the level that a club requires, the more of its members are devoted players.
    constexpr double levelsInAllCities = 240;   // a constant, so that the players stay the same when cities are added
    const double ambition = club.data.clubMinLevelIndex / levelsInAllCities;   // about 0.1 to 0.75
    const double devotedShare = 0.2 + 0.5 * ambition, regularShare = 0.5 - 0.2 * ambition;
    for (int i = 0; i < club.seatCount; ++i) {
        seats.push_back(MakeSeat(GetSeatCount(), nation, club.seatCount, devotedShare, regularShare));
    }
}

// The game invents players, against whom real players compete. Some of them are in clubs, and this adds the others. More exactly,
// it adds "seats". A seat is a place for an invented player. When they stop playing, the next one takes it.
void Crowd::AddPlayersWithoutClub() {
    constexpr double devotedShare = 0.08, regularShare = 0.4;   // the other half soon loses interest in the game
    constexpr int clubSize = 1;   // as if each player were in a club of their own
    while (GetSeatCount() < seatCount) {
        const int number = GetSeatCount();
        const Dice dice = world["home"][number];   // random numbers, but always the same for this seat
        seats.push_back(MakeSeat(number, Nation::Draw(dice), clubSize, devotedShare, regularShare));
    }
}

// Facebook is only simulated, with some invented people. Those who play the game can be friends of the player there. This adds them
// to the other invented players. Each has a "seat", a place among these players, and keeps it forever.
void Crowd::AddFacebookFriends() {
    for (const Person& person : People::GetAll()) {
        const bool playsGame = person.level > 0;
        if (!playsGame) continue;
        // `days` says how long a player has the seat before the next one takes it. Friends keep their seat, but they also start to
        // play within the first `days` since 1970. So with 1, they have always been there.
        seats.push_back({.number = GetSeatCount(),
                         .days = 1,
                         .levelsPerDay = 3,   // only says how much time they spend in the game; they stay at their level
                         .home = &Nation::GetAll().front(),   // people.json doesn't say where they live, so it can be any country
                         .facebookFriend = &person});
    }
}

Fellow Crowd::GetBot(int seat, std::int64_t time) const {
    return Fellow(seats[seat], Fellow::FindPlayerIndex(seats[seat], time));
}

// Finds an invented player by their id. It contains their seat, and their number among the players who have this seat one after
// another. Returns an empty result for the ids of real players.
std::optional<Fellow> Crowd::Find(const std::string& id) const {
    int seat = 0, playerIndex = 0;
    if (!Fellow::ReadId(id, seat, playerIndex) || seat >= GetSeatCount()) return std::nullopt;
    const Fellow bot(seats[seat], playerIndex);
    const bool isReal = bot.GetId() != id;   // the id of a real player can contain a seat by chance
    return isReal ? std::nullopt : std::optional(bot);
}

std::optional<Fellow> Crowd::FindFacebookFriend(const std::string& personId) const {
    const auto isTheirs = [&](const Fellow::Seat& seat) { return seat.facebookFriend && seat.facebookFriend->id == personId; };
    const auto found = std::ranges::find_if(seats, isTheirs);
    return found != seats.end() ? std::optional(Fellow(*found, 0)) : std::nullopt;
}

const Crowd::Club* Crowd::FindClub(const std::string& id) const {
    const auto found = std::ranges::find(clubs, id, &Club::id);
    return found != clubs.end() ? &*found : nullptr;
}

// Each club has a range of seats, in the order of the clubs. Finds the club whose range contains the player's seat.
const Crowd::Club* Crowd::GetClubOf(const Fellow& bot) const {
    if (bot.GetSeat() >= firstSeatWithoutClub) return nullptr;
    const auto nextClub = std::ranges::upper_bound(clubs, bot.GetSeat(), {}, &Club::firstSeat);
    return &*(nextClub - 1);
}

// If a real player founds a club, invented players join it. For that, the invented players without a club are divided into groups,
// and each new club gets its members from another group. Returns the "seats" of a group. A seat is a place for an invented player.
// When they stop playing, the next one takes it.
std::vector<int> Crowd::GetSeatsWithoutClub(int group) const {
    if (group >= groupCount) return {};   // all groups already have a club, so this one gets no invented members
    std::vector<int> seatsOfGroup;
    for (int seat = firstSeatWithoutClub + group; seat < seatCount; seat += groupCount) seatsOfGroup.push_back(seat);
    return seatsOfGroup;
}

}  // namespace Services
