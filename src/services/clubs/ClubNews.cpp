#include <algorithm>

#include <fmt/format.h>

#include "services/Durations.h"
#include "services/backend/BackendContent.h"
#include "services/clubs/ClubChat.h"

// Parts of ClubChat: what members talk about on a certain day.
namespace Services {
namespace {

// Returns which greeting suits a date best. The date is given in days since 1970.
Occasion FindGreeting(std::int64_t dayNumber) {
    using namespace std::chrono;
    const sys_days date{days(dayNumber)};
    const year_month_day calendar(date);
    const weekday dayOfWeek(date);
    const unsigned dayOfMonth = static_cast<unsigned>(calendar.day());
    if (calendar.month() == December && 24 <= dayOfMonth && dayOfMonth <= 26) return Occasion::christmas;
    if ((calendar.month() == December && dayOfMonth == 31) || (calendar.month() == January && dayOfMonth == 1))
        return Occasion::newYear;
    if (dayOfWeek == Monday) return Occasion::monday;
    if (dayOfWeek == Friday) return Occasion::friday;
    if (dayOfWeek == Saturday || dayOfWeek == Sunday) return Occasion::weekend;
    return Occasion::morning;
}

// Returns when an invented member says good morning or good evening on a day: soon after they get up, or in their own evening.
std::int64_t FindGreetingTime(const Fellow& bot, std::int64_t dayNumber, bool isMorning, const Dice& dice) {
    constexpr double maxHoursInMorning = 1.8, firstEveningHour = 12.8, lastEveningHour = 15;   // after getting up
    const double hoursAwake = isMorning ? maxHoursInMorning * dice.Roll() : dice.Between(firstEveningHour, lastEveningHour);
    const std::int64_t time = bot.FindMorning(dayNumber * day) + static_cast<std::int64_t>(hoursAwake * hour);
    const bool isOnNextDay = time >= (dayNumber + 1) * day;
    return isOnNextDay ? time - day : time;   // the chat is planned by days in UTC
}

}  // namespace

// If an invented member finishes a city on this day, they write about it.
void ClubChat::PlanCities(std::int64_t dayNumber, std::vector<Plan>& plans) const {
    const std::int64_t begin = dayNumber * day;
    for (const ClubMember& member : roster.GetAllMembers()) {
        constexpr double silent = 0.25;   // members who are less talkative than this don't mention it
        if (!member.bot || !member.IsMemberAt(begin) || member.bot->GetDice()["talkative"].Roll() < silent) continue;
        const int levelsBefore = member.bot->CountWonLevels(begin), levelsAfter = member.bot->CountWonLevels(begin + day);
        const auto city = std::ranges::find_if(
            cities, [=](const City& each) { return levelsBefore < each.end && each.end <= levelsAfter; });
        if (city == cities.end()) continue;
        const bool isLast = city->end == cities.back().end && !BackendContent::Get().GetExchanges(Occasion::lastCity).empty();
        plans.push_back({.occasion = isLast ? Occasion::lastCity : Occasion::city,
                         .at = member.bot->FindTimeOfWin(city->end) + 3 * minute,
                         .speaker = &member,
                         .city = city->name});
        return;   // at most one per day
    }
}

// Plans one or two greetings in the morning and in the evening. On special days such as Christmas, the first one suits the day.
void ClubChat::PlanGreetings(std::int64_t dayNumber, std::vector<Plan>& plans) const {
    std::vector<const ClubMember*> excluded;   // members who have already greeted, or only joined during this day
    for (const ClubMember& member : roster.GetAllMembers()) {
        if (member.from > dayNumber * day) excluded.push_back(&member);
    }
    const auto add = [&](bool isMorning, int number) {
        plans.push_back(PlanGreeting(dayNumber, isMorning, number, excluded));
    };
    constexpr bool morning = true, evening = false;
    constexpr int linesOfLivelyClub = 12, linesOfVeryLivelyClub = 20;   // per day
    add(morning, 0);
    add(evening, 0);
    if (nature.linesPerDay > linesOfLivelyClub) add(morning, 1);
    if (nature.linesPerDay > linesOfVeryLivelyClub) add(evening, 1);
}

// Plans one greeting. Chooses its speaker, and adds them to `excluded`, so that they greet only once. The result has no speaker if
// nobody is available, but MakePlans() still counts it. `number` tells the greetings of a morning or evening apart.
ClubChat::Plan ClubChat::PlanGreeting(std::int64_t dayNumber, bool isMorning, int number,
                                      std::vector<const ClubMember*>& excluded) const {
    const Dice dice = nature.dice["greetings"][dayNumber];   // random numbers, but always the same for this day
    const Dice draw = dice[isMorning][number];
    Plan plan{.occasion = isMorning ? Occasion::morning : Occasion::evening, .number = number};
    // Choose somebody who is awake at a random hour, so that there are speakers from all time zones.
    const std::int64_t randomHour = dayNumber * day + draw["some hour"].Below(24) * hour;
    const ClubMember* speaker = DrawSpeaker(randomHour, draw["who"], excluded);
    if (!speaker) return plan;
    excluded.push_back(speaker);
    plan.at = FindGreetingTime(*speaker->bot, dayNumber, isMorning, draw["late"]);
    if (speaker->IsMemberAt(plan.at)) plan.speaker = speaker;
    plan.date = (plan.at + speaker->bot->GetNation().hours * hour) / day;   // in the speaker's time zone

    // The first greeting of the day suits the date. On holidays, it always does, and on other special days in most cases.
    constexpr double specialShare = 0.7;
    const Occasion special = FindGreeting(plan.date);
    const bool isHoliday = special == Occasion::christmas || special == Occasion::newYear;
    const bool isSpecial = isMorning && number == 0 && (isHoliday || dice["special"].Happens(specialShare));
    if (isSpecial && !BackendContent::Get().GetExchanges(special).empty()) plan.occasion = special;
    return plan;
}

// Suggests up to 13 conversations: about levels, about the current tournament, and about anything else. MakePlans() only uses the
// first ones, as many as this club writes in a day.
void ClubChat::PlanTalk(std::int64_t dayNumber, std::vector<Plan>& plans) const {
    const Dice dice = nature.dice["talk"][dayNumber];   // random numbers, but always the same for this day
    const auto add = [&](Occasion occasion, int number) {
        const Dice draw = dice[static_cast<int>(occasion)][number];
        Plan plan{.occasion = occasion,
                  .number = number,
                  .at = dayNumber * day + static_cast<std::int64_t>(draw["when"].Roll() * day)};
        const ClubMember* speaker = DrawSpeaker(plan.at, draw["who"], /*excluded=*/{});
        const bool hasNextLevel = speaker && !cities.empty() && speaker->bot->CountWonLevels(plan.at) < cities.back().end;
        if (occasion != Occasion::level || hasNextLevel) plan.speaker = speaker;
        plans.push_back(std::move(plan));   // even without a speaker, because MakePlans() counts all plans
    };
    add(Occasion::level, 0);
    // The tournament for blue stars runs from Thursday to Saturday, and the one for first wins from Sunday to Wednesday.
    constexpr unsigned thursday = 4, saturday = 6;
    const unsigned weekday = std::chrono::weekday(std::chrono::sys_days(std::chrono::days(dayNumber))).iso_encoding();
    const bool isForBlueStars = thursday <= weekday && weekday <= saturday;
    if (dice["tournament"].Happens(0.6)) add(isForBlueStars ? Occasion::blueStars : Occasion::firstWins, 0);
    constexpr int otherTalks = 10, middle = 5;
    for (int i = 0; i < middle; ++i) add(Occasion::talk, i);
    add(Occasion::level, 1);   // only clubs that write a lot talk about levels twice
    for (int i = middle; i < otherTalks; ++i) add(Occasion::talk, i);
}

// Plans the messages in which members welcome newcomers, ask for hearts, and thank their helpers. These messages don't count
// towards the maximum number of lines per day.
void ClubChat::PlanNews(std::int64_t dayNumber, std::vector<Plan>& plans) const {
    const Dice dice = nature.dice["news"][dayNumber];   // random numbers, but always the same for this day
    const auto newcomer = std::ranges::find_if(
        roster.GetAllMembers(), [=](const ClubMember& member) { return member.bot && member.from / day == dayNumber; });
    if (newcomer != roster.GetAllMembers().end()) {
        const std::int64_t at = newcomer->from + static_cast<std::int64_t>(dice["welcome"].Between(2, 40) * minute);
        plans.push_back({.occasion = Occasion::newcomer,
                         .at = at,
                         .speaker = DrawSpeaker(at, dice["host"], {&*newcomer}),
                         .who = newcomer->bot->GetCallName(),
                         .newcomer = &*newcomer});
    }
    const auto findInventedMember = [&](const std::string& id) -> const ClubMember* {
        const auto found = std::ranges::find(roster.GetAllMembers(), id, &ClubMember::id);
        return found != roster.GetAllMembers().end() && found->bot ? &*found : nullptr;
    };
    // The first request for hearts that an invented member has made on this day.
    const auto request = std::ranges::find_if(
        requests, [&](const auto& each) { return each.at / day == dayNumber && findInventedMember(each.by); });
    if (request == requests.end()) return;
    const ClubMember* member = findInventedMember(request->by);
    if (dice["asks"].Happens(0.5))
        plans.push_back({.occasion = Occasion::asking, .at = request->at + 40 * second, .speaker = member});
    // After 50 minutes, the member thanks one of the helpers, if possible a real player.
    const std::int64_t thanksAt = request->at + 50 * minute;
    const ClubDeeds::Deed* helper = nullptr;
    for (const auto& help : request->helpers) {
        if (help.at < thanksAt && (!helper || !Crowd::Get().Find(help.by))) helper = &help;
    }
    if (!helper || !member->bot->IsAwake(thanksAt)) return;
    plans.push_back({.occasion = Occasion::thanks, .at = thanksAt, .speaker = member, .who = GetName(helper->by)});
}

// Adds the messages of real players, and the answers to them. If a player has joined, members welcome them. If nobody is
// awake, there is no answer.
void ClubChat::AnswerPlayers(std::int64_t dayNumber, std::vector<Line>& lines) const {
    const auto addAnswer = [&](Occasion occasion, int exchangeIndex, std::int64_t writtenAt, const std::string& writer,
                               const std::string& answerId) {
        const auto& exchanges = BackendContent::Get().GetExchanges(occasion);
        const Dice dice = nature.dice["answer"][writtenAt];   // random numbers, but always the same for this message
        const std::int64_t readAt = writtenAt + static_cast<std::int64_t>(dice["reading"].Between(12, 80) * second);
        const ClubMember* speaker = DrawSpeaker(readAt, dice["who"], {});
        if (!speaker || exchangeIndex < 0 || exchanges.empty()) return;   // -1 means that nobody answers
        const Plan plan{.occasion = occasion, .at = readAt, .speaker = speaker, .who = GetName(writer)};
        const Exchange& exchange = exchanges[exchangeIndex % std::ssize(exchanges)];
        std::ranges::move(Say(plan, exchange, answerId), std::back_inserter(lines));
    };
    for (const auto& stay : deeds.players) {
        if (stay.from / day != dayNumber || stay.id == deeds.founder) continue;
        const int anyExchange = nature.dice["welcome"][stay.from].Below(1000);
        addAnswer(Occasion::welcome, anyExchange, stay.from, stay.id, "welcome-" + std::to_string(stay.from));
    }
    for (const auto& message : deeds.messages) {
        if (message.at / day != dayNumber) continue;
        lines.push_back({.id = message.id, .by = message.by, .text = message.text, .at = message.at});
        addAnswer(message.answer, message.exchange, message.at, message.by, message.id + "-answer");
    }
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
