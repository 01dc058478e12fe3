#include <algorithm>

#include <fmt/format.h>

#include "services/Durations.h"
#include "services/backend/BackendContent.h"
#include "services/clubs/ClubChat.h"

// Parts of ClubChat: what members talk about on a certain day.
namespace Services {
namespace {

Occasion FindGreeting(std::int64_t itsDate) {
    using namespace std::chrono;
    const sys_days date{days(itsDate)};
    const year_month_day calendar(date);
    const weekday itsWeekday(date);
    const unsigned itsDay = static_cast<unsigned>(calendar.day());
    if (calendar.month() == December && 24 <= itsDay && itsDay <= 26) return Occasion::christmas;
    if ((calendar.month() == December && itsDay == 31) || (calendar.month() == January && itsDay == 1))
        return Occasion::newYear;
    if (itsWeekday == Monday) return Occasion::monday;
    if (itsWeekday == Friday) return Occasion::friday;
    if (itsWeekday == Saturday || itsWeekday == Sunday) return Occasion::weekend;
    return Occasion::morning;
}

}  // namespace

void ClubChat::PlanCities(std::int64_t itsDay, std::vector<Plan>& plans) const {
    const std::int64_t begin = itsDay * day;
    for (const ClubMember& member : roster.GetAllMembers()) {
        constexpr double silent = 0.25;
        if (!member.fellow || !member.IsThere(begin) || member.fellow->GetDice()["talkative"].Roll() < silent) continue;
        const int before = member.fellow->CountLevels(begin), after = member.fellow->CountLevels(begin + day);
        const auto city =
            std::ranges::find_if(cities, [=](const City& each) { return before < each.end && each.end <= after; });
        if (city == cities.end()) continue;
        const bool isLast = city->end == cities.back().end && !BackendContent::Get().GetExchanges(Occasion::lastCity).empty();
        plans.push_back({.occasion = isLast ? Occasion::lastCity : Occasion::city,
                         .at = member.fellow->FindLevel(city->end) + 3 * minute,
                         .speaker = &member,
                         .city = city->name});
        return;   // at most one per day
    }
}

void ClubChat::PlanGreetings(std::int64_t itsDay, std::vector<Plan>& plans) const {
    const Dice dice = nature.dice["greetings"][itsDay];
    std::vector<const ClubMember*> excluded;   // members who have already greeted, or only joined during this day
    for (const ClubMember& member : roster.GetAllMembers()) {
        if (member.from > itsDay * day) excluded.push_back(&member);
    }
    const auto add = [&](bool isMorning, int number) {
        const Dice draw = dice[isMorning][number];
        // Choose somebody who is awake at a random hour, so that all time zones get their turn. The speaker greets in their
        // own morning or evening.
        const std::int64_t randomHour = itsDay * day + draw["some hour"].Below(24) * hour;
        const ClubMember* speaker = DrawSpeaker(randomHour, draw["who"], excluded);
        Plan plan{.occasion = isMorning ? Occasion::morning : Occasion::evening, .number = number};
        if (speaker) {
            excluded.push_back(speaker);
            const double hours = isMorning ? 1.8 * draw["late"].Roll() : draw["late"].Between(12.8, 15);
            plan.at = speaker->fellow->FindMorning(itsDay * day) +
                      static_cast<std::int64_t>(hours * hour);
            if (plan.at >= (itsDay + 1) * day) plan.at -= day;
            if (speaker->IsThere(plan.at)) plan.speaker = speaker;
            plan.date = (plan.at + speaker->fellow->GetNation().hours * hour) / day;
            const Occasion special = FindGreeting(plan.date);
            const bool isHoliday = special == Occasion::christmas || special == Occasion::newYear;
            const bool isSpecial = isMorning && number == 0 && (isHoliday || dice["special"].Happens(0.7));
            if (isSpecial && !BackendContent::Get().GetExchanges(special).empty()) plan.occasion = special;
        }
        plans.push_back(std::move(plan));
    };
    add(true, 0);
    add(false, 0);
    if (nature.linesPerDay > 12) add(true, 1);
    if (nature.linesPerDay > 20) add(false, 1);
}

void ClubChat::PlanTalk(std::int64_t itsDay, std::vector<Plan>& plans) const {
    const Dice dice = nature.dice["talk"][itsDay];
    const auto add = [&](Occasion occasion, int number) {
        const Dice draw = dice[static_cast<int>(occasion)][number];
        Plan plan{.occasion = occasion,
                  .number = number,
                  .at = itsDay * day + static_cast<std::int64_t>(draw["when"].Roll() * day)};
        const ClubMember* speaker = DrawSpeaker(plan.at, draw["who"], {});
        const bool isOnTheWay = speaker && !cities.empty() && speaker->fellow->CountLevels(plan.at) < cities.back().end;
        if (occasion != Occasion::level || isOnTheWay) plan.speaker = speaker;
        plans.push_back(std::move(plan));
    };
    add(Occasion::level, 0);
    const unsigned weekday = std::chrono::weekday(std::chrono::sys_days(std::chrono::days(itsDay))).iso_encoding();
    const bool areStarsOn = 4 <= weekday && weekday <= 6;
    if (dice["tournament"].Happens(0.6)) add(areStarsOn ? Occasion::blueStars : Occasion::firstWins, 0);
    for (int i = 0; i < 10; ++i) {
        add(Occasion::talk, i);
        if (i == 4) add(Occasion::level, 1);
    }
}

// Plans the messages in which members welcome newcomers, ask for hearts, and thank their helpers. These messages don't count
// towards the maximum number of lines per day.
void ClubChat::PlanNews(std::int64_t itsDay, std::vector<Plan>& plans) const {
    const Dice dice = nature.dice["news"][itsDay];
    const auto newcomer = std::ranges::find_if(
        roster.GetAllMembers(), [=](const ClubMember& member) { return member.fellow && member.from / day == itsDay; });
    if (newcomer != roster.GetAllMembers().end()) {
        const std::int64_t at = newcomer->from + static_cast<std::int64_t>(dice["welcome"].Between(2, 40) * minute);
        plans.push_back({.occasion = Occasion::newcomer,
                         .at = at,
                         .speaker = DrawSpeaker(at, dice["host"], {&*newcomer}),
                         .who = newcomer->fellow->GetCallName(),
                         .newcomer = &*newcomer});
    }
    const auto request = std::ranges::find_if(
        requests, [=](const auto& each) { return each.at / day == itsDay && Crowd::Get().Find(each.by); });
    if (request == requests.end()) return;
    const auto member = std::ranges::find(roster.GetAllMembers(), request->by, &ClubMember::id);
    if (dice["asks"].Happens(0.5))
        plans.push_back({.occasion = Occasion::asking, .at = request->at + 40 * second, .speaker = &*member});
    // After 50 minutes, the member thanks one of the helpers, if possible a real player.
    const std::int64_t thanksAt = request->at + 50 * minute;
    const ClubDeeds::Deed* helper = nullptr;
    for (const auto& help : request->helpers) {
        if (help.at < thanksAt && (!helper || !Crowd::Get().Find(help.by))) helper = &help;
    }
    if (!helper || !member->fellow->IsAwake(thanksAt)) return;
    plans.push_back({.occasion = Occasion::thanks, .at = thanksAt, .speaker = &*member, .who = GetName(helper->by)});
}

// Adds the messages of real players, and the answers to them. If a player has joined, members welcome them. If nobody is
// awake, there is no answer.
void ClubChat::AnswerPlayers(std::int64_t itsDay, std::vector<Line>& lines) const {
    const auto answer = [&](Occasion occasion, int exchange, std::int64_t at, const std::string& by,
                            const std::string& id) {
        const auto& exchanges = BackendContent::Get().GetExchanges(occasion);
        const Dice dice = nature.dice["answer"][at];
        const std::int64_t heardAt = at + static_cast<std::int64_t>(dice["reading"].Between(12, 80) * second);
        const ClubMember* speaker = DrawSpeaker(heardAt, dice["who"], {});
        if (!speaker || exchange < 0 || exchanges.empty()) return;
        const Plan plan{.occasion = occasion, .at = heardAt, .speaker = speaker, .who = GetName(by)};
        std::ranges::move(Say(plan, exchanges[exchange % std::ssize(exchanges)], id), std::back_inserter(lines));
    };
    for (const auto& stay : deeds.players) {
        if (stay.from / day != itsDay || stay.id == deeds.founder) continue;
        answer(Occasion::welcome, nature.dice["welcome"][stay.from].Below(1000), stay.from, stay.id,
               "welcome-" + std::to_string(stay.from));
    }
    for (const auto& message : deeds.messages) {
        if (message.at / day != itsDay) continue;
        lines.push_back({.id = message.id, .by = message.by, .text = message.text, .at = message.at});
        answer(message.answer, message.exchange, message.at, message.by, message.id + "-answer");
    }
}

// Adds messages about members who have joined or left.
void ClubChat::AddMemberNews(std::int64_t itsDay, std::vector<Line>& lines) const {
    const auto tell = [&](const char* what, const ClubMember& member, std::int64_t at) {
        if (at / day == itsDay)
            lines.push_back({.id = fmt::format("{}-{}-{}", what, at, member.id), .text = what, .at = at, .users = {member.id}});
    };
    for (const ClubMember& member : roster.GetAllMembers()) {
        tell(member.from == deeds.foundedAt ? "club_msg_founded" : "club_msg_joined", member, member.from);
        if (member.until <= roster.GetNow()) tell("club_msg_left", member, member.until);
    }
}

}  // namespace Services
