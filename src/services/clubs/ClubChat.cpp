#include "services/clubs/ClubChat.h"

#include <algorithm>
#include <numeric>

#include <fmt/format.h>
#include <unicode/uchar.h>
#include <unicode/unistr.h>

#include "services/Durations.h"
#include "services/backend/BackendContent.h"

namespace Services {
namespace {

// Returns how many conversations about an occasion a club can have within two weeks, for example 10 talks a day. ChooseExchange()
// needs this number so that no conversation is repeated in that time.
std::int64_t GetMaxInTwoWeeks(Occasion occasion) {
    switch (occasion) {
        case Occasion::talk: return 10 * 14;
        case Occasion::morning:
        case Occasion::evening:
        case Occasion::level: return 2 * 14;
        case Occasion::weekend: return 4;
        case Occasion::christmas: return 3;
        case Occasion::monday:
        case Occasion::friday:
        case Occasion::newYear: return 2;
        default: return 14;
    }
}

// Returns a number that grows by 1 from one special day to the next, so that successive days get different greetings.
std::int64_t CountSpecialDays(Occasion occasion, std::int64_t dayNumber) {
    constexpr std::int64_t saturday = 5;   // the days of the week are counted from Monday, which is 0
    if (occasion == Occasion::christmas || occasion == Occasion::newYear) return dayNumber;   // these days follow each other
    const std::int64_t daysSinceMonday1970 = dayNumber - firstMonday / day;   // `firstMonday` and `day` are in milliseconds
    const std::int64_t weekNumber = daysSinceMonday1970 / 7, weekday = daysSinceMonday1970 % 7;
    const bool hasTwoDaysPerWeek = occasion == Occasion::weekend;
    return hasTwoDaysPerWeek ? 2 * weekNumber + weekday - saturday : weekNumber;
}

// Puts the numbers below `count` into an order that looks random. Returns the number that takes the place of `number`.
std::int64_t Shuffle(std::int64_t number, std::int64_t count, const Dice& dice) {
    std::int64_t step = 7 + dice["step"].Below(30);
    while (std::gcd(step, count) != 1) ++step;   // with a common factor, some numbers would come twice, and others never
    return number * step % count;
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

}  // namespace

ClubChat::ClubChat(const ClubNature& nature, const ClubRoster& roster, const ClubDeeds& deeds, std::vector<City> cities,
                   CallName getCallName)
    : nature(nature), roster(roster), deeds(deeds), cities(std::move(cities)), getCallName(std::move(getCallName)) {}

// Invents what the members have written, day by day, from today back into the past, until there are enough lines. The same club
// always has the same chat.
std::vector<ClubChat::Line> ClubChat::GetLines(int maxLines) {
    constexpr int maxDays = 20;
    const std::int64_t now = roster.GetNow(), today = now / day;
    requests = GetHeartRequests(nature, roster, deeds, (today - maxDays) * day);   // members talk about them
    std::vector<Line> lines;
    for (std::int64_t dayNumber = today; dayNumber > today - maxDays && std::ssize(lines) < maxLines; --dayNumber) {
        std::vector<Line> earlier = GetDay(dayNumber);
        std::erase_if(earlier, [=](const Line& line) { return line.at > now; });
        std::ranges::move(lines, std::back_inserter(earlier));
        lines = std::move(earlier);
    }
    std::ranges::stable_sort(lines, {}, &Line::at);   // conversations can go on after midnight, when the next day's have begun
    if (std::ssize(lines) > maxLines) lines.erase(lines.begin(), lines.end() - maxLines);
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

// Plans as many conversations as the club usually has in a day. Lively and large clubs have more.
std::vector<ClubChat::Plan> ClubChat::PlanUsualConversations(std::int64_t dayNumber) const {
    std::vector<Plan> ideas;   // the most important ones first
    PlanCities(dayNumber, ideas);
    PlanGreetings(dayNumber, ideas);
    PlanTalk(dayNumber, ideas);
    // Only count the members at the beginning of the day. Otherwise the plan could change when somebody joins.
    const double members = static_cast<double>(roster.GetMembers(dayNumber * day).size());
    const double mood = nature.dice["mood"][dayNumber].Between(0.75, 1.1);
    constexpr double linesPerMember = 2.2, minLines = 4, maxLines = 27;
    const double linesToday = std::clamp(std::min(nature.linesPerDay * mood, members * linesPerMember), minLines, maxLines);
    std::vector<Plan> plans;   // the ideas that fit into `linesToday`
    double lineCount = 0;
    for (Plan& idea : ideas) {
        const Exchange* exchange = ChooseExchange(idea, dayNumber);
        if (!exchange) continue;
        const double newCount = lineCount + static_cast<double>(exchange->size());
        if (newCount > linesToday + 1) continue;   // one more line doesn't matter; a later idea may be shorter, and fit
        lineCount = newCount;
        plans.push_back(std::move(idea));
    }
    return plans;
}

// Joins conversations to one list of lines. If two of them would overlap, delays the later one, but not by more than half an hour.
std::vector<ClubChat::Line> ClubChat::JoinConversations(std::vector<std::vector<Line>> conversations) {
    std::ranges::sort(conversations, {}, [](const auto& lines) { return lines.front().at; });
    std::vector<Line> all;
    std::int64_t lastEnd = 0;
    for (auto& lines : conversations) {
        const std::int64_t delay = std::clamp<std::int64_t>(lastEnd + 3 * minute - lines.front().at, 0, hour / 2);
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

// Each club goes through all conversations about an occasion, such as Mondays, and then starts a new round. Returns the position of
// a plan in this round, which is below `roundLength`. Successive plans have successive positions.
std::int64_t ClubChat::FindPositionInRound(const Plan& plan, std::int64_t dayNumber, std::int64_t roundLength) const {
    const Dice dice = nature.dice["order"][static_cast<int>(plan.occasion)];   // random numbers, but always the same for this club
    const std::int64_t start = dice["first"].Below(static_cast<int>(roundLength));   // so that clubs differ
    const std::int64_t maxInTwoWeeks = GetMaxInTwoWeeks(plan.occasion);
    const bool isDaily = maxInTwoWeeks >= 14;
    const std::int64_t plansPerDay = maxInTwoWeeks / 14;
    if (isDaily) return (start + dayNumber * plansPerDay + plan.number) % roundLength;

    const std::int64_t position = start + CountSpecialDays(plan.occasion, plan.date);
    // For members in different time zones, the same Monday can begin on different days in UTC. Then half a round lies between their
    // greetings, so that they don't say the same.
    const bool isOtherDayInUtc = plan.date != dayNumber;   // `date` is the speaker's local day, and `dayNumber` the day in UTC
    return (isOtherDayInUtc ? position + roundLength / 2 : position) % roundLength;
}

// Chooses one of the written conversations for a plan. Each club uses all conversations about an occasion once, and then starts a
// new round. A round lasts at least two weeks. If there are too few conversations for that, the result is null for some plans, and
// nothing is said.
const Exchange* ClubChat::ChooseExchange(const Plan& plan, std::int64_t dayNumber) const {
    const auto& exchanges = BackendContent::Get().GetExchanges(plan.occasion);
    const std::int64_t count = std::ssize(exchanges);
    const std::int64_t roundLength = std::max(count, GetMaxInTwoWeeks(plan.occasion));   // in plans
    const std::int64_t position = FindPositionInRound(plan, dayNumber, roundLength);

    // With 7 conversations for 14 plans, for example, two successive plans share a conversation. Only the second one uses it.
    const std::int64_t conversation = position * count / roundLength;
    const std::int64_t conversationOfNextPlan = (position + 1) * count / roundLength;
    if (conversation == conversationOfNextPlan) return nullptr;
    const Dice dice = nature.dice["order"][static_cast<int>(plan.occasion)];   // random numbers, but always the same for this club
    return &exchanges[Shuffle(conversation, count, dice)];
}

// Replaces the placeholders in a line of the chat: {A}, {B} and {C} by the names of the speakers, {who} by the name of the member
// they talk to, {level} by the first speaker's next level, and {city} by the name of its city.
std::string ClubChat::FillIn(std::string text, const Plan& plan, const Speakers& speakers, const Dice& dice) const {
    for (int i = 0; i < std::ssize(speakers); ++i) {
        if (speakers[i]) Replace(text, std::string("{") + static_cast<char>('A' + i) + "}", GetName(speakers[i]->id));
    }
    InsertName(text, plan.who);
    int level = plan.speaker->bot->CountWonLevels(plan.at) + 1;
    auto city = std::ranges::find_if(cities, [=](const City& each) { return level <= each.end; });
    const bool hasFinishedAllCities = city == cities.end();
    if (hasFinishedAllCities) {   // such players go back to earlier levels for more stars, so choose any city and level
        level = 1 + level % 50;
        city = cities.begin() + dice["city"].Below(std::ssize(cities));
    }
    Replace(text, "{level}", std::to_string(level));
    // Speakers who have just finished a city talk about this city, although their next level is already in another one.
    const bool isAboutFinishedCity = !plan.city.empty();
    Replace(text, "{city}", isAboutFinishedCity ? plan.city : city->name);
    return text;
}

// Chooses the members who take the roles A, B and C in a conversation. A is the member who begins, and B and C are only chosen if
// the conversation needs them. The result is empty if too few members are awake.
std::optional<ClubChat::Speakers> ClubChat::ChooseSpeakers(const Plan& plan, const Exchange& exchange, const Dice& dice) const {
    Speakers speakers = {plan.speaker};
    std::vector<const ClubMember*> participants = {plan.speaker};   // nobody can have two roles
    if (plan.newcomer) participants.push_back(plan.newcomer);

    for (int i = 1; i < std::ssize(speakers); ++i) {
        const std::string role(1, static_cast<char>('A' + i));
        const auto mentionsRole = [&](const std::string& line) {
            return line.starts_with(role + ":") || line.find("{" + role + "}") != line.npos;
        };
        if (std::ranges::none_of(exchange, mentionsRole)) continue;
        speakers[i] = DrawSpeaker(plan.at, dice["speaker"][i], participants);
        if (!speakers[i]) return std::nullopt;
        participants.push_back(speakers[i]);
    }
    return speakers;
}

// Turns a conversation from our list into messages of members. `exchange` has lines such as "B: Morning {A}". A, B and C are
// members of the club, and N is a new one. `id` is the beginning of the messages' ids.
std::vector<ClubChat::Line> ClubChat::Say(const Plan& plan, const Exchange& exchange, const std::string& id) const {
    // Random numbers, but always the same for this plan.
    const Dice dice = nature.dice["say"][static_cast<int>(plan.occasion)][plan.at];
    const std::optional<Speakers> speakers = ChooseSpeakers(plan, exchange, dice);
    if (!speakers) return {};
    std::vector<Line> lines;
    std::int64_t time = plan.at;
    for (const std::string& line : exchange) {
        constexpr std::size_t prefixLength = 3;   // of "A: "
        const ClubMember* speaker = line[0] == 'N' ? plan.newcomer : (*speakers)[line[0] - 'A'];
        if (!speaker) return {};
        const std::string text =
            FillIn(ApplyWritingStyle(*speaker->bot, line.substr(prefixLength)), plan, *speakers, dice);
        const bool isAnswer = !lines.empty();
        if (isAnswer) time += DrawAnswerTime(dice["pause"][std::ssize(lines)], text);
        if (speaker->until <= time) return lines;   // the speaker has left the club by then
        lines.push_back({.id = fmt::format("{}-{}", id, lines.size()), .by = speaker->id, .text = text, .at = time});
    }
    return lines;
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
