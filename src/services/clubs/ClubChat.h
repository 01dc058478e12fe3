#pragma once

#include <array>
#include <functional>
#include <string>
#include <vector>

#include "services/clubs/ClubHearts.h"
#include "services/clubs/Exchange.h"

namespace Services {

// What is said in a club. Its members greet each other, finish cities, thank for hearts, welcome newcomers, answer
// players and just talk, all by day where they live and with time to type. Which words they choose follows from the day
// and the club, so that none come twice within two weeks.
class ClubChat {
public:
    struct Line {
        std::string id, by, text;
        std::int64_t at = 0;
        std::vector<std::string> users;   // whom the club itself tells about; nobody said it then
    };
    struct City {
        std::string name;
        int end = 0;   // how many levels there are up to its last, over all cities
    };
    using CallName = std::function<std::string(const std::string& id)>;   // of a player; empty if he has none

    ClubChat(const ClubNature& nature, const ClubRoster& roster, const ClubDeeds& deeds, std::vector<City> cities,
             CallName getCallName);

    std::vector<Line> GetLines(int most);   // the last ones

private:
    struct Plan {
        Occasion occasion = Occasion::talk;
        int number = 0;   // of those that day
        std::int64_t at = 0;
        std::int64_t date = 0;   // of a greeting, where the speaker lives: days since 1970
        const ClubMember* speaker = nullptr;   // none: nobody says it after all
        std::string who = {};
        std::string city = {};
        const ClubMember* newcomer = nullptr;
    };

    using Speakers = std::array<const ClubMember*, 3>;   // A, B and C of an exchange

    std::vector<Line> GetDay(std::int64_t day);
    void PlanCities(std::int64_t day, std::vector<Plan>& plans) const;
    void PlanGreetings(std::int64_t day, std::vector<Plan>& plans) const;
    void PlanTalk(std::int64_t day, std::vector<Plan>& plans) const;
    void PlanNews(std::int64_t day, std::vector<Plan>& plans) const;
    void AnswerPlayers(std::int64_t day, std::vector<Line>& lines) const;
    void TellOfMembers(std::int64_t day, std::vector<Line>& lines) const;

    const Exchange* Choose(const Plan& plan, std::int64_t day) const;
    std::vector<Line> Say(const Plan& plan, const Exchange& exchange, const std::string& id) const;
    std::string Fill(std::string text, const Plan& plan, const Speakers& speakers, const Dice& dice) const;
    const ClubMember* DrawSpeaker(std::int64_t at, const Dice& dice,
                                  const std::vector<const ClubMember*>& others) const;
    std::string GetName(const std::string& id) const;

    const ClubNature& nature;
    const ClubRoster& roster;
    const ClubDeeds& deeds;
    std::vector<City> cities;
    CallName getCallName;
    std::vector<ClubDeeds::HeartRequest> requests;
};

}  // namespace Services
