#include "services/clubs/ClubChat.h"

#include <algorithm>

#include <fmt/format.h>
#include <unicode/uchar.h>
#include <unicode/unistr.h>

#include "services/Durations.h"
#include "services/backend/BackendContent.h"

namespace Services {
namespace {

// Returns how many conversations about an occasion are planned per day at most. This follows from the functions of ClubChat whose
// names begin with "Plan".
std::int64_t GetMaxPlansPerDay(Occasion occasion) {
    switch (occasion) {
        case Occasion::talk: return 10;   // about anything
        case Occasion::morning:
        case Occasion::evening:
        case Occasion::level: return 2;
        default: return 1;
    }
}

// Changes a line to match the player's style of writing. Some write without capital letters or full stops, for example.
std::string ApplyWritingStyle(const Fellow& bot, const std::string& line) {
    icu::UnicodeString text = icu::UnicodeString::fromUTF8(line);
    const double style = bot.GetDice()["writing"].Roll();   // a random number, but always the same for this player
    const bool omitsCapitals = style < 0.3, omitsFullStops = style < 0.5, doublesExclamationMarks = style > 0.92;
    const bool isWord = text.length() > 1 && u_isupper(text[0]) && u_islower(text[1]);
    if (omitsCapitals && isWord) text.setCharAt(0, static_cast<char16_t>(u_tolower(text[0])));
    const bool isSentence = (text.endsWith(u'.') && !text.endsWith(u"..")) || text.endsWith(u'。');
    if (omitsFullStops && isSentence) text.truncate(text.length() - 1);
    const bool isExclamation = text.endsWith(u'!') || text.endsWith(u'！');
    if (doublesExclamationMarks && isExclamation) text += text[text.length() - 1];
    std::string written;
    return text.toUTF8String(written);
}

// Returns how long a member needs to answer, in milliseconds: to read and think, and to type the text. Most answers come within a
// minute or two, but a few take up to nine minutes.
std::int64_t DrawAnswerTime(const Dice& dice, const std::string& text) {
    const double thinking = dice.Roll();   // from 0 to 1
    return static_cast<std::int64_t>(15 * second + thinking * thinking * thinking * 9 * minute + text.size() * 0.2 * second);
}

struct LevelInCity {
    int level = 0;   // counted over all cities, from 1
    std::string city;
};

// Invented members mention in the chat which level they are playing. Returns this level and its city.
LevelInCity FindLevelToMention(const Fellow& bot, std::int64_t time, const std::vector<ClubChat::City>& cities, const Dice& dice) {
    const int nextLevel = bot.CountWonLevels(time) + 1;
    const auto city = std::ranges::find_if(cities, [=](const ClubChat::City& each) { return nextLevel <= each.end; });
    if (city != cities.end()) return {nextLevel, city->name};
    // The member has finished all cities. Such players go back to earlier levels for more stars, so any level and any city will do.
    // The level needn't be in this city, because members don't mention both in one sentence.
    const int level = 1 + nextLevel % 50;
    if (cities.empty()) return {.level = level};   // no city is released yet
    return {.level = level, .city = cities[dice["city"].Below(std::ssize(cities))].name};
}

}  // namespace

ClubChat::ClubChat(const ClubNature& nature, const ClubRoster& roster, const ClubDeeds& deeds, std::vector<City> cities,
                   CallName getCallName)
    : nature(nature), roster(roster), deeds(deeds), cities(std::move(cities)), getCallName(std::move(getCallName)) {}

// Most members of a club are invented, and so is what they write in its chat. It isn't saved, but invented again each time, and
// always the same. This starts today, and goes back day by day until there are enough lines.
std::vector<ClubChat::Line> ClubChat::GetLines(int maxLines) {
    constexpr int maxDays = 20;
    const std::int64_t now = roster.GetNow(), today = now / day;
    requests = GetHeartRequests(nature, roster, deeds, (today - maxDays) * day);   // GetDay() needs them: members talk about them
    std::vector<Line> lines;
    for (std::int64_t dayNumber = today; dayNumber > today - maxDays && std::ssize(lines) < maxLines; --dayNumber) {
        std::vector<Line> linesOfDay = GetDay(dayNumber);
        std::erase_if(linesOfDay, [=](const Line& line) { return line.at > now; });   // they will be written later today
        lines.insert(lines.begin(), std::move_iterator(linesOfDay.begin()), std::move_iterator(linesOfDay.end()));
    }
    std::ranges::stable_sort(lines, {}, &Line::at);   // conversations can go on after midnight, when the next day's have begun
    if (std::ssize(lines) > maxLines) lines.erase(lines.begin(), lines.end() - maxLines);   // keep the latest ones
    return lines;
}

// Plans the conversations of one day.
std::vector<ClubChat::Plan> ClubChat::MakePlans(std::int64_t dayNumber) const {
    std::vector<Plan> plans = PlanUsualConversations(dayNumber);
    // Things that happen during the day come on top. They must not replace conversations that players have already read.
    PlanWelcome(dayNumber, plans);
    PlanTalkAboutHearts(dayNumber, plans);
    return plans;
}

// Returns how many lines the invented members of a club write in its chat on a day. Large and lively clubs write more.
double ClubChat::DrawLineCount(std::int64_t dayNumber) const {
    // Only count the members at the beginning of the day. Otherwise, the chat of today would change when somebody joins.
    const double members = static_cast<double>(roster.GetMembers(dayNumber * day).size());
    constexpr double maxPerMember = 2.2, minLines = 4, maxLines = 27;
    const double mood = nature.dice["mood"][dayNumber].Between(0.75, 1.1);   // a random number, but always the same for this day
    return std::clamp(std::min(nature.linesPerDay * mood, members * maxPerMember), minLines, maxLines);
}

// Decides what the invented members of a club talk about on a day: when they finish a city, when they greet each other, and so on.
// There are more topics than the members have time for, so the later ones are often left out.
std::vector<ClubChat::Plan> ClubChat::PlanUsualConversations(std::int64_t dayNumber) const {
    std::vector<Plan> topics;   // the most important ones first
    PlanCities(dayNumber, topics);
    PlanGreetings(dayNumber, topics);
    PlanTalk(dayNumber, topics);

    const double maxLines = DrawLineCount(dayNumber) + 1;   // one more line doesn't matter
    double lineCount = 0;
    std::vector<Plan> chosen;
    // Topics without a speaker take up lines, too. Otherwise, a member who joins today and becomes the speaker would push out
    // conversations that players have already read.
    for (Plan& topic : topics) {
        const Exchange* exchange = ChooseExchange(topic, dayNumber);   // null if none is written in the player's language
        if (!exchange) continue;
        const double newCount = lineCount + static_cast<double>(exchange->size());
        if (newCount > maxLines) continue;   // but a later conversation may be short enough
        lineCount = newCount;
        chosen.push_back(std::move(topic));
    }
    return chosen;
}

// Joins conversations to one list of lines. If two of them would overlap, delays the later one. This takes at most half an hour, so
// that greetings don't come much too late. If that isn't enough, the conversations overlap.
std::vector<ClubChat::Line> ClubChat::JoinConversations(std::vector<std::vector<Line>> conversations) {
    std::ranges::sort(conversations, {}, [](const auto& lines) { return lines.front().at; });
    std::vector<Line> all;
    constexpr std::int64_t pause = 3 * minute, maxDelay = hour / 2;
    std::int64_t lastEnd = 0;
    for (auto& lines : conversations) {
        const std::int64_t delay = std::clamp<std::int64_t>(lastEnd + pause - lines.front().at, 0, maxDelay);
        for (Line& line : lines) line.at += delay;
        lastEnd = lines.back().at;
        std::ranges::move(lines, std::back_inserter(all));
    }
    return all;
}

// Returns everything that members write on one day.
std::vector<ClubChat::Line> ClubChat::GetDay(std::int64_t dayNumber) const {
    std::vector<std::vector<Line>> conversations;
    for (const Plan& plan : MakePlans(dayNumber)) {
        const Exchange* exchange = plan.speaker ? ChooseExchange(plan, dayNumber) : nullptr;
        if (!exchange) continue;
        const std::string idOfConversation =
            fmt::format("{}-{}-{}", dayNumber, static_cast<int>(plan.occasion), plan.number);
        auto lines = Say(plan, *exchange, idOfConversation);
        if (!lines.empty()) conversations.push_back(std::move(lines));
    }
    std::vector<Line> all = JoinConversations(std::move(conversations));
    AnswerPlayers(dayNumber, all);
    AddMemberNews(dayNumber, all);
    return all;
}

// Invented members talk in the club's chat. `plan` says when, and about what. Chooses one of our written conversations for it. We
// have written enough for two weeks, and a club uses them in turn, so none is repeated within that time.
const Exchange* ClubChat::ChooseExchange(const Plan& plan, std::int64_t dayNumber) const {
    const auto& exchanges = BackendContent::Get().GetExchanges(plan.occasion);
    const std::int64_t count = std::ssize(exchanges);
    if (count == 0) return nullptr;
    const Dice dice = nature.dice["order"][static_cast<int>(plan.occasion)];   // random numbers, but always the same for this club
    const std::int64_t first = dice.Below(static_cast<int>(count));            // so that clubs don't all say the same today
    // Quiet clubs only carry out the first plans of each day. Every two weeks, these get other conversations than before.
    const std::int64_t plansPerDay = GetMaxPlansPerDay(plan.occasion);
    const std::int64_t numberOnDay = (plan.number + dayNumber / 14 * 3) % plansPerDay;
    constexpr std::int64_t step = 101;   // similar conversations are written one after another; must be a prime number
    return &exchanges[(first + dayNumber * plansPerDay + numberOnDay) * step % count];
}

// Completes a line of the chat, such as "{A}, I'm in {city} now!". {A}, {B} and {C} are the members who take part in the
// conversation, and {who} is somebody else to whom they talk. {level} and {city} are about member A, who has begun the
// conversation.
std::string ClubChat::FillIn(std::string text, const Plan& plan, const Speakers& speakers, const Dice& dice) const {
    for (int i = 0; i < std::ssize(speakers); ++i) {
        const std::string placeholder = {'{', static_cast<char>('A' + i), '}'};
        if (speakers[i]) Replace(text, placeholder, GetName(speakers[i]->id));
    }
    InsertName(text, plan.who);
    const auto [level, currentCity] = FindLevelToMention(*plan.speaker->bot, plan.at, cities, dice);
    Replace(text, "{level}", std::to_string(level));
    // Members who have just finished a city talk about this city, and not about the next one.
    const bool isAboutFinishedCity = !plan.city.empty();
    Replace(text, "{city}", isAboutFinishedCity ? plan.city : currentCity);
    return text;
}

// A written conversation (`exchange`) has lines such as "B: Good morning, {A}!". Chooses the members of the club who take the roles
// A, B and C. The member who begins, A, is already known from `plan`. If too few members are awake, the result is empty.
std::optional<ClubChat::Speakers> ClubChat::ChooseSpeakers(const Plan& plan, const Exchange& exchange, const Dice& dice) const {
    Speakers speakers = {plan.speaker};
    std::vector<const ClubMember*> participants = {plan.speaker};   // they can't get another role
    if (plan.newcomer) participants.push_back(plan.newcomer);       // a new member, whom the others welcome

    for (int i = 1; i < std::ssize(speakers); ++i) {
        const std::string role(1, static_cast<char>('A' + i));
        const auto needsRole = [&](const std::string& line) {
            return line.starts_with(role + ":") || line.find("{" + role + "}") != line.npos;
        };
        if (std::ranges::none_of(exchange, needsRole)) continue;   // many conversations have only one or two roles
        speakers[i] = DrawSpeaker(plan.at, dice["speaker"][i], participants);
        if (!speakers[i]) return std::nullopt;
        participants.push_back(speakers[i]);
    }
    return speakers;
}

// Lets members of the club have a written conversation, and returns their messages. `exchange` has lines such as "B: Good morning,
// {A}!", where A, B and C stand for members, and N for a new member. `id` is the beginning of the messages' ids.
std::vector<ClubChat::Line> ClubChat::Say(const Plan& plan, const Exchange& exchange, const std::string& id) const {
    const Dice dice = nature.dice["say"][static_cast<int>(plan.occasion)][plan.at];   // always rolls the same numbers for this plan
    const std::optional<Speakers> speakers = ChooseSpeakers(plan, exchange, dice);
    if (!speakers) return {};
    std::vector<Line> messages;
    std::int64_t time = plan.at;
    for (const std::string& line : exchange) {
        const char role = line[0];
        const ClubMember* speaker = role == 'N' ? plan.newcomer : (*speakers)[role - 'A'];
        if (!speaker) return {};
        const std::string words = line.substr(std::string_view("A: ").size());
        const std::string text = FillIn(ApplyWritingStyle(*speaker->bot, words), plan, *speakers, dice);
        const bool isAnswer = !messages.empty();
        if (isAnswer) time += DrawAnswerTime(dice["pause"][std::ssize(messages)], text);
        const bool hasLeftClub = speaker->until <= time;
        if (hasLeftClub) return messages;   // the conversation ends early
        messages.push_back({.id = fmt::format("{}-{}", id, messages.size()), .by = speaker->id, .text = text, .at = time});
    }
    return messages;
}

// Chooses a member who is awake. Talkative members are chosen more often, and quiet ones never.
const ClubMember* ClubChat::DrawSpeaker(std::int64_t at, const Dice& dice,
                                        const std::vector<const ClubMember*>& excluded) const {
    constexpr double quiet = 0.2;
    const ClubMember* keenest = nullptr;
    double greatestUrge = 0;   // to say something
    for (const ClubMember* member : roster.GetAwakeBots(at)) {
        const double talkative = member->bot->GetDice()["talkative"].Roll();
        if (talkative < quiet || std::ranges::find(excluded, member) != excluded.end()) continue;
        const double urge = (0.6 + talkative) * dice[member->bot->GetSeat()].Roll();
        if (urge > greatestUrge) {
            keenest = member;
            greatestUrge = urge;
        }
    }
    return keenest;
}

// Returns how members call another member. The result is empty for real players who haven't chosen a name.
std::string ClubChat::GetName(const std::string& id) const {
    const auto found = std::ranges::find(roster.GetAllMembers(), id, &ClubMember::id);
    return found != roster.GetAllMembers().end() && found->bot ? found->bot->GetCallName() : getCallName(id);
}

}  // namespace Services
