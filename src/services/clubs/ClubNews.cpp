#include <algorithm>

#include <fmt/format.h>

#include "services/Durations.h"
#include "services/backend/BackendContent.h"
#include "services/clubs/ClubChat.h"

// Parts of ClubChat: what members talk about on a certain day.
namespace Services {
namespace {

// A club also has members that the game invents. They greet the others in the club's chat. On special days, such as Christmas or at
// the weekend, the greeting is about the day. Returns what is special about a day, or nothing on other days. Days are counted from
// January 1, 1970.
std::optional<Occasion> FindSpecialDay(std::int64_t dayNumber) {
    using namespace std::chrono;
    const sys_days date{days(dayNumber)};
    const year_month_day calendar(date);
    const month_day dayOfYear = calendar.month() / calendar.day();
    if (December / 24 <= dayOfYear && dayOfYear <= December / 26) return Occasion::christmas;
    if (dayOfYear == December / 31 || dayOfYear == January / 1) return Occasion::newYear;

    const weekday dayOfWeek(date);
    if (dayOfWeek == Monday) return Occasion::monday;
    if (dayOfWeek == Friday) return Occasion::friday;
    if (dayOfWeek == Saturday || dayOfWeek == Sunday) return Occasion::weekend;
    return std::nullopt;
}

// Returns when an invented member of a club says good morning or good evening in the chat. Members live in all time zones. But the
// chat is planned by days in UTC, so the result must be on the UTC day `dayNumber`.
std::int64_t FindGreetingTime(const Fellow& bot, std::int64_t dayNumber, bool isMorning, const Dice& dice) {
    constexpr double maxHoursInMorning = 1.8, firstEveningHour = 12.8, lastEveningHour = 15;   // after getting up
    const double hoursAwake = isMorning ? maxHoursInMorning * dice.Roll() : dice.Between(firstEveningHour, lastEveningHour);
    const std::int64_t gettingUp = bot.FindMorning(dayNumber * day);   // the first time after midnight in UTC
    const std::int64_t time = gettingUp + static_cast<std::int64_t>(hoursAwake * hour);
    const bool isOnNextDay = time >= (dayNumber + 1) * day;
    return isOnNextDay ? time - day : time;   // the same hour, but on `dayNumber`
}

// Returns the date in the time zone of an invented member, counted in days from January 1, 1970.
std::int64_t GetLocalDate(const Fellow& bot, std::int64_t time) { return (time + bot.GetNation().hours * hour) / day; }

// Chooses what a greeting is about. The first one in the morning can be about the day: on holidays it always is, and on Mondays,
// Fridays and weekends in most cases.
Occasion ChooseGreeting(std::int64_t date, bool isMorning, bool isFirst, const Dice& dice) {
    constexpr double chanceWithoutHoliday = 0.7;
    const Occasion usual = isMorning ? Occasion::morning : Occasion::evening;
    const std::optional<Occasion> specialDay = FindSpecialDay(date);
    if (!specialDay || !isMorning || !isFirst) return usual;
    if (BackendContent::Get().GetExchanges(*specialDay).empty()) return usual;   // nobody knows a greeting for this day
    const bool isHoliday = specialDay == Occasion::christmas || specialDay == Occasion::newYear;
    return isHoliday || dice["special"].Happens(chanceWithoutHoliday) ? *specialDay : usual;
}

// Returns the tournament that runs on a day, as a topic for the chat. The one for blue stars runs from Thursday to Saturday, and
// the one for first wins from Sunday to Wednesday.
Occasion FindTournament(std::int64_t dayNumber) {
    constexpr unsigned thursday = 4, saturday = 6;
    const unsigned weekday = std::chrono::weekday(std::chrono::sys_days(std::chrono::days(dayNumber))).iso_encoding();
    const bool isForBlueStars = thursday <= weekday && weekday <= saturday;
    return isForBlueStars ? Occasion::blueStars : Occasion::firstWins;
}

// Several members can help when somebody asks for hearts, but only one of them is thanked in the chat. This is a real player if
// possible, or else the first helper. Returns the help for which they are thanked, or null if nobody has helped before `time`.
const ClubDeeds::Deed* ChooseHelpToThankFor(const ClubDeeds::HeartRequest& request, std::int64_t time) {
    const ClubDeeds::Deed* thankedHelp = nullptr;
    for (const ClubDeeds::Deed& help : request.helpers) {
        if (help.at >= time) continue;
        const bool isByRealPlayer = !Crowd::Get().Find(help.by);   // Crowd has all invented players, also former members
        if (isByRealPlayer || !thankedHelp) thankedHelp = &help;
    }
    return thankedHelp;
}

}  // namespace

// The invented members of a club play the game, too. If one of them finishes a city on this day, they write about it in the chat.
void ClubChat::PlanCities(std::int64_t dayNumber, std::vector<Plan>& plans) const {
    const std::int64_t begin = dayNumber * day, end = begin + day;
    for (const ClubMember& member : roster.GetAllMembers()) {
        if (!member.bot || !member.IsMemberAt(begin)) continue;
        constexpr double minTalkative = 0.25;
        const bool isQuiet = member.bot->GetDice()["talkative"].Roll() < minTalkative;   // a random number, but always the same
        if (isQuiet) continue;

        const int levelsBefore = member.bot->CountWonLevels(begin), levelsAfter = member.bot->CountWonLevels(end);
        const auto isFinishedToday = [=](const City& city) { return levelsBefore < city.end && city.end <= levelsAfter; };
        const auto city = std::ranges::find_if(cities, isFinishedToday);
        if (city == cities.end()) continue;
        const bool isLastCity = city->end == cities.back().end;
        const bool hasTextsForLastCity = !BackendContent::Get().GetExchanges(Occasion::lastCity).empty();
        plans.push_back({.occasion = isLastCity && hasTextsForLastCity ? Occasion::lastCity : Occasion::city,
                         .at = member.bot->FindTimeOfWin(city->end) + 3 * minute,
                         .speaker = &member,
                         .city = city->name});
        return;   // one such message per day is enough
    }
}

// Each morning and each evening, one of the club's invented members greets the others in the chat. In lively clubs, a second one
// does so, too.
void ClubChat::PlanGreetings(std::int64_t dayNumber, std::vector<Plan>& plans) const {
    std::vector<const ClubMember*> excluded;   // members who can't greet any more, or not yet
    for (const ClubMember& member : roster.GetAllMembers()) {
        const bool joinsLater = member.from > dayNumber * day;
        if (joinsLater) excluded.push_back(&member);
    }
    const auto add = [&](bool isMorning, int number) {
        const ClubMember* speaker = DrawGreeter(dayNumber, isMorning, number, excluded);
        if (speaker) excluded.push_back(speaker);   // nobody greets twice
        // A plan without a speaker gives no message, but takes up room in the day's chat: see PlanUsualConversations().
        plans.push_back(PlanGreeting(dayNumber, isMorning, number, speaker));
    };
    constexpr bool morning = true, evening = false;
    constexpr int linesOfLivelyClub = 12, linesOfVeryLivelyClub = 20;   // per day
    add(morning, 0);
    add(evening, 0);
    if (nature.linesPerDay > linesOfLivelyClub) add(morning, 1);
    if (nature.linesPerDay > linesOfVeryLivelyClub) add(evening, 1);
}

// Chooses the invented member who says good morning or good evening in the club's chat. `number` is 0 for the first greeting of a
// morning or evening, and 1 for the next one. The result is null if nobody can do it.
const ClubMember* ClubChat::DrawGreeter(std::int64_t dayNumber, bool isMorning, int number,
                                        const std::vector<const ClubMember*>& excluded) const {
    const Dice dice = nature.dice["greetings"][dayNumber][isMorning][number];   // always rolls the same numbers for this greeting
    // Choose one of the members who are awake at a random hour. So members in all time zones have the same chance.
    const std::int64_t randomHour = dayNumber * day + dice["some hour"].Below(24) * hour;
    return DrawSpeaker(randomHour, dice["who"], excluded);
}

// A club also has members that the game invents. Plans how one of them says good morning or good evening in the chat. `number` is 0
// for the first greeting of a morning or evening, and 1 for the next one. If the result has no speaker, nobody says anything.
ClubChat::Plan ClubChat::PlanGreeting(std::int64_t dayNumber, bool isMorning, int number, const ClubMember* speaker) const {
    // The chat isn't saved, but planned again whenever a player reads it. So these dice always roll the same numbers for this day.
    const Dice diceOfDay = nature.dice["greetings"][dayNumber];
    const Dice dice = diceOfDay[isMorning][number];
    Plan plan{.occasion = isMorning ? Occasion::morning : Occasion::evening, .number = number};
    if (!speaker) return plan;

    plan.at = FindGreetingTime(*speaker->bot, dayNumber, isMorning, dice["late"]);   // in the speaker's own morning or evening
    // On a special day such as Christmas, another greeting can replace "good morning".
    plan.occasion = ChooseGreeting(GetLocalDate(*speaker->bot, plan.at), isMorning, /*isFirst=*/number == 0, diceOfDay);
    const bool isStillMember = speaker->IsMemberAt(plan.at);   // they may leave the club during the day
    if (isStillMember) plan.speaker = speaker;
    return plan;
}

// Suggests what invented members could talk about in the club's chat on a day: levels, the current tournament, and anything else.
// The club only uses the first suggestions, as many as its members have time for. So the order matters.
void ClubChat::PlanTalk(std::int64_t dayNumber, std::vector<Plan>& plans) const {
    const Dice dice = nature.dice["talk"][dayNumber];   // random numbers, but always the same for this day
    const auto add = [&](Occasion topic, int number) { plans.push_back(PlanTalkAbout(topic, number, dayNumber)); };
    add(Occasion::level, 0);
    if (dice["tournament"].Happens(0.6)) add(FindTournament(dayNumber), 0);
    constexpr int otherTalks = 10, middle = 5;
    for (int i = 0; i < middle; ++i) add(Occasion::talk, i);
    add(Occasion::level, 1);   // comes late, because only clubs that write a lot talk about levels twice
    for (int i = middle; i < otherTalks; ++i) add(Occasion::talk, i);
}

// Plans a conversation of invented members about a topic, at a random time of the day. `number` is 0 for the first conversation
// about this topic on this day. If the result has no speaker, nobody says anything.
ClubChat::Plan ClubChat::PlanTalkAbout(Occasion topic, int number, std::int64_t dayNumber) const {
    // Random numbers, but always the same for this conversation.
    const Dice dice = nature.dice["talk"][dayNumber][static_cast<int>(topic)][number];
    const std::int64_t time = dayNumber * day + static_cast<std::int64_t>(dice["when"].Roll() * day);
    Plan plan{.occasion = topic, .number = number, .at = time};
    const ClubMember* speaker = DrawSpeaker(time, dice["who"], /*excluded=*/{});
    // Members talk about the level that they are playing. Members who have finished all cities have none.
    const int levelsInAllCities = cities.empty() ? 0 : cities.back().end;
    const bool hasLevel = speaker && speaker->bot->CountWonLevels(time) < levelsInAllCities;
    if (topic != Occasion::level || hasLevel) plan.speaker = speaker;
    return plan;
}

// If an invented member joins the club on this day, another member welcomes them.
void ClubChat::PlanWelcome(std::int64_t dayNumber, std::vector<Plan>& plans) const {
    const Dice dice = nature.dice["news"][dayNumber];   // random numbers, but always the same for this day
    const auto newcomer = std::ranges::find_if(
        roster.GetAllMembers(), [=](const ClubMember& member) { return member.bot && member.from / day == dayNumber; });
    if (newcomer == roster.GetAllMembers().end()) return;
    const std::int64_t at = newcomer->from + static_cast<std::int64_t>(dice["welcome"].Between(2, 40) * minute);
    plans.push_back({.occasion = Occasion::newcomer,
                     .at = at,
                     .speaker = DrawSpeaker(at, dice["host"], /*excluded=*/{&*newcomer}),
                     .who = newcomer->bot->GetCallName(),
                     .newcomer = &*newcomer});
}

// Members of a club can request hearts from the others with a button. The first invented member who does so on this day also talks
// about it in the chat: they may ask there, too, and later they thank a helper.
void ClubChat::PlanTalkAboutHearts(std::int64_t dayNumber, std::vector<Plan>& plans) const {
    const auto isByInventedMemberToday = [&](const ClubDeeds::HeartRequest& each) {
        return each.at / day == dayNumber && FindInventedMember(each.by);
    };
    const auto request = std::ranges::find_if(requests, isByInventedMemberToday);
    if (request == requests.end()) return;
    const ClubMember* requester = FindInventedMember(request->by);

    const Dice dice = nature.dice["news"][dayNumber];   // random numbers, but always the same for this day
    if (dice["asks"].Happens(0.5))
        plans.push_back({.occasion = Occasion::asking, .at = request->at + 40 * second, .speaker = requester});

    const std::int64_t thanksAt = request->at + 50 * minute;
    const ClubDeeds::Deed* help = ChooseHelpToThankFor(*request, thanksAt);
    if (!help || !requester->bot->IsAwake(thanksAt)) return;
    plans.push_back({.occasion = Occasion::thanks, .at = thanksAt, .speaker = requester, .who = GetName(help->by)});
}

// Returns null if no invented member has this id.
const ClubMember* ClubChat::FindInventedMember(const std::string& id) const {
    const auto member = std::ranges::find(roster.GetAllMembers(), id, &ClubMember::id);
    return member != roster.GetAllMembers().end() && member->bot ? &*member : nullptr;
}

// Besides real players, a club has members that the game invents. Adds what real players have written in the chat on this day, and
// what invented members answer. Also lets them welcome players who have joined on this day. `deeds` contains everything that real
// players have done in this club.
void ClubChat::AnswerPlayers(std::int64_t dayNumber, std::vector<Line>& lines) const {
    for (const ClubDeeds::Stay& membership : deeds.players) {
        const bool isFounder = membership.id == deeds.founder;   // nobody else was there yet to welcome them
        const bool hasJoinedToday = membership.from / day == dayNumber && !isFounder;
        if (hasJoinedToday) std::ranges::move(WelcomePlayer(membership), std::back_inserter(lines));
    }
    for (const ClubDeeds::Message& message : deeds.messages) {
        const bool isFromToday = message.at / day == dayNumber;
        if (!isFromToday) continue;
        lines.push_back({.id = message.id, .by = message.by, .text = message.text, .at = message.at});
        std::ranges::move(Answer(message, /*answerId=*/message.id + "-answer"), std::back_inserter(lines));
    }
}

// Returns how an invented member of the club welcomes a real player who has just joined. This works as if the player had written a
// message, and the welcome were the answer.
std::vector<ClubChat::Line> ClubChat::WelcomePlayer(const ClubDeeds::Stay& membership) const {
    const int randomWelcome = nature.dice["welcome"][membership.from].Below(1000);   // Answer() limits this to the existing texts
    const ClubDeeds::Message arrival{
        .by = membership.id, .at = membership.from, .answer = Occasion::welcome, .exchange = randomWelcome};
    return Answer(arrival, /*answerId=*/"welcome-" + std::to_string(membership.from));
}

// Returns what an invented member of the club answers to the message of a real player. Others can join in, so there can be several
// lines. There are none if the message needs no answer, or if nobody is awake.
std::vector<ClubChat::Line> ClubChat::Answer(const ClubDeeds::Message& message, const std::string& answerId) const {
    const Occasion topic = message.answer;       // for example a question, or a joke
    const int answerNumber = message.exchange;   // chosen when the message arrived; -1 if it needs no answer
    const auto& possibleAnswers = BackendContent::Get().GetExchanges(topic);
    if (answerNumber < 0 || possibleAnswers.empty()) return {};

    // The answer isn't saved, but found again whenever a player reads the chat. So these dice always roll the same numbers for this
    // message.
    const Dice dice = nature.dice["answer"][message.at];
    const std::int64_t readAt = message.at + static_cast<std::int64_t>(dice["reading"].Between(12, 80) * second);
    const ClubMember* speaker = DrawSpeaker(readAt, dice["who"], /*excluded=*/{});   // null if nobody is awake
    if (!speaker) return {};

    const Plan plan{.occasion = topic, .at = readAt, .speaker = speaker, .who = GetName(message.by)};
    // The number can be too large, for example if the player has changed the language since then, and it has fewer answers.
    const Exchange& answer = possibleAnswers[answerNumber % std::ssize(possibleAnswers)];
    return Say(plan, answer, answerId);
}

// Adds messages about members who have joined or left on this day. Their text is a key, which the game translates.
void ClubChat::AddMemberNews(std::int64_t dayNumber, std::vector<Line>& lines) const {
    const auto addIfToday = [&](const char* textId, const ClubMember& member, std::int64_t at) {
        if (at / day != dayNumber) return;
        lines.push_back({.id = fmt::format("{}-{}-{}", textId, at, member.id), .text = textId, .at = at, .users = {member.id}});
    };
    for (const ClubMember& member : roster.GetAllMembers()) {
        const bool isFounder = member.from == deeds.foundedAt;
        addIfToday(isFounder ? "club_msg_founded" : "club_msg_joined", member, member.from);
        if (member.until <= roster.GetNow()) addIfToday("club_msg_left", member, member.until);
    }
}

}  // namespace Services
