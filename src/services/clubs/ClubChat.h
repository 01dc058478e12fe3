#pragma once

#include <array>
#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "services/clubs/ClubHearts.h"
#include "services/clubs/Exchange.h"

namespace Services {

// The chat of a club. Its invented members greet each other, finish cities, say thanks for hearts, welcome newcomers,
// answer real players and just talk. The lines are calculated from the club and the day, and never saved. No line is repeated
// within two weeks.
class ClubChat {
public:
    struct Line {
        std::string id, by, text;
        std::int64_t at = 0;
        std::vector<std::string> users;   // if not empty, the line is a message about these members, and `by` is empty
    };
    struct City {
        std::string name;
        int end = 0;   // the number of levels in this city and all earlier ones
    };
    // Returns the name of a real player. It is empty if the player hasn't chosen one.
    using CallName = std::function<std::string(const std::string& id)>;

    ClubChat(const ClubNature& nature, const ClubRoster& roster, const ClubDeeds& deeds, std::vector<City> cities,
             CallName getCallName);

    std::vector<Line> GetLines(int maxLines);   // the latest lines, the oldest of them first

private:
    struct Plan {
        Occasion occasion = Occasion::talk;
        int number = 0;   // to tell plans for the same occasion and day apart
        std::int64_t at = 0;
        const ClubMember* speaker = nullptr;   // null if nobody is available, so that nothing is said
        std::string who = {};
        std::string city = {};
        const ClubMember* newcomer = nullptr;
    };

    using Speakers = std::array<const ClubMember*, 3>;   // the members who speak as A, B and C in an exchange

    // `dayNumber` is counted from January 1, 1970.
    std::vector<Line> GetDay(std::int64_t dayNumber) const;
    std::vector<Plan> MakePlans(std::int64_t dayNumber) const;
    std::vector<Plan> PlanUsualConversations(std::int64_t dayNumber) const;
    double DrawLineCount(std::int64_t dayNumber) const;
    static std::vector<Line> JoinConversations(std::vector<std::vector<Line>> conversations);
    void PlanCities(std::int64_t dayNumber, std::vector<Plan>& plans) const;
    void PlanGreetings(std::int64_t dayNumber, std::vector<Plan>& plans) const;
    const ClubMember* DrawGreeter(std::int64_t dayNumber, bool isMorning, int number,
                                  const std::vector<const ClubMember*>& excluded) const;
    Plan PlanGreeting(std::int64_t dayNumber, bool isMorning, int number, const ClubMember* speaker) const;
    void PlanTalk(std::int64_t dayNumber, std::vector<Plan>& plans) const;
    Plan PlanTalkAbout(Occasion topic, int number, std::int64_t dayNumber) const;
    void PlanWelcome(std::int64_t dayNumber, std::vector<Plan>& plans) const;
    void PlanTalkAboutHearts(std::int64_t dayNumber, std::vector<Plan>& plans) const;
    void AnswerPlayers(std::int64_t dayNumber, std::vector<Line>& lines) const;
    std::vector<Line> WelcomePlayer(const ClubDeeds::Stay& membership) const;
    std::vector<Line> Answer(const ClubDeeds::Message& message, const std::string& answerId) const;
    void AddMemberNews(std::int64_t dayNumber, std::vector<Line>& lines) const;

    const Exchange* ChooseExchange(const Plan& plan, std::int64_t dayNumber) const;
    std::optional<Speakers> ChooseSpeakers(const Plan& plan, const Exchange& exchange, const Dice& dice) const;
    std::vector<Line> Say(const Plan& plan, const Exchange& exchange, const std::string& id) const;
    std::string FillIn(std::string text, const Plan& plan, const Speakers& speakers, const Dice& dice) const;
    const ClubMember* DrawSpeaker(std::int64_t at, const Dice& dice,
                                  const std::vector<const ClubMember*>& excluded) const;
    std::string GetName(const std::string& id) const;
    const ClubMember* FindInventedMember(const std::string& id) const;

    const ClubNature& nature;
    const ClubRoster& roster;
    const ClubDeeds& deeds;
    std::vector<City> cities;
    CallName getCallName;
    std::vector<ClubDeeds::HeartRequest> requests;   // set by GetLines(), used by PlanTalkAboutHearts()
};

}  // namespace Services
