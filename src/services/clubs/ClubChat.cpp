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

// The maximum number of exchanges about an occasion within two weeks. No exchange is repeated in that time.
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
std::int64_t CountSpecialDays(Occasion occasion, std::int64_t itsDay) {
    constexpr std::int64_t saturday = 5;
    const std::int64_t sinceMonday = itsDay - firstMonday / day, itsWeek = sinceMonday / 7, weekday = sinceMonday % 7;
    const bool isYearly = occasion == Occasion::christmas || occasion == Occasion::newYear;
    return isYearly ? itsDay : occasion == Occasion::weekend ? 2 * itsWeek + weekday - saturday : itsWeek;
}

// Changes a line to match the player's style of writing. Some write without capital letters or full stops, for example.
std::string ApplyWritingStyle(const Fellow& fellow, const std::string& line) {
    icu::UnicodeString text = icu::UnicodeString::fromUTF8(line);
    const double care = fellow.GetDice()["writing"].Roll();
    const bool isWord = text.length() > 1 && u_isupper(text[0]) && u_islower(text[1]);
    if (care < 0.3 && isWord) text.setCharAt(0, static_cast<char16_t>(u_tolower(text[0])));
    const bool isSentence = (text.endsWith(u'.') && !text.endsWith(u"..")) || text.endsWith(u'。');
    if (care < 0.5 && isSentence) text.truncate(text.length() - 1);
    if (care > 0.92 && (text.endsWith(u'!') || text.endsWith(u'！'))) text += text[text.length() - 1];
    std::string written;
    return text.toUTF8String(written);
}

}  // namespace

ClubChat::ClubChat(const ClubNature& nature, const ClubRoster& roster, const ClubDeeds& deeds, std::vector<City> cities,
                   CallName getCallName)
    : nature(nature), roster(roster), deeds(deeds), cities(std::move(cities)), getCallName(std::move(getCallName)) {}

std::vector<ClubChat::Line> ClubChat::GetLines(int maxLines) {
    constexpr int maxDays = 20;
    const std::int64_t now = roster.GetNow(), today = now / day;
    requests = GetHeartRequests(nature, roster, deeds, (today - maxDays) * day);
    std::vector<Line> lines;
    for (std::int64_t itsDay = today; itsDay > today - maxDays && std::ssize(lines) < maxLines; --itsDay) {
        std::vector<Line> earlier = GetDay(itsDay);
        std::erase_if(earlier, [=](const Line& line) { return line.at > now; });
        std::ranges::move(lines, std::back_inserter(earlier));
        lines = std::move(earlier);
    }
    std::ranges::stable_sort(lines, {}, &Line::at);
    if (std::ssize(lines) > maxLines) lines.erase(lines.begin(), lines.end() - maxLines);
    return lines;
}

// Returns everything that is said on one day. The number of exchanges must only depend on facts that are known when the day
// begins. Otherwise, lines that players have already seen could disappear.
std::vector<ClubChat::Line> ClubChat::GetDay(std::int64_t itsDay) {
    std::vector<Plan> plans;   // the most important ones first
    PlanCities(itsDay, plans);
    PlanGreetings(itsDay, plans);
    PlanTalk(itsDay, plans);
    const double members = static_cast<double>(roster.GetMembers(itsDay * day).size());
    const double mood = nature.dice["mood"][itsDay].Between(0.75, 1.1);
    const double maxLines = std::clamp(std::min(nature.linesPerDay * mood, members * 2.2), 4.0, 27.0);
    double count = 0;
    std::erase_if(plans, [&](const Plan& plan) {
        const Exchange* exchange = Choose(plan, itsDay);
        const double size = exchange ? static_cast<double>(exchange->size()) : 100;
        if (count + size > maxLines + 1) return true;
        count += size;
        return false;
    });
    PlanNews(itsDay, plans);

    std::vector<std::vector<Line>> exchanges;
    for (const Plan& plan : plans) {
        const Exchange* exchange = plan.speaker ? Choose(plan, itsDay) : nullptr;
        if (!exchange) continue;
        auto lines =
            Say(plan, *exchange, fmt::format("{}-{}-{}", itsDay, static_cast<int>(plan.occasion), plan.number));
        if (!lines.empty()) exchanges.push_back(std::move(lines));
    }

    // Exchanges that would overlap are delayed, but not by more than half an hour.
    std::ranges::sort(exchanges, {}, [](const auto& lines) { return lines.front().at; });
    std::vector<Line> all;
    std::int64_t end = 0;
    for (auto& lines : exchanges) {
        const std::int64_t wait = std::clamp<std::int64_t>(end + 3 * minute - lines.front().at, 0, hour / 2);
        for (Line& line : lines) line.at += wait;
        end = lines.back().at;
        std::ranges::move(lines, std::back_inserter(all));
    }
    AnswerPlayers(itsDay, all);
    AddMemberNews(itsDay, all);
    return all;
}

// Returns the conversation for a plan. Each club uses the conversations about an occasion in its own order. If there are too
// few to avoid repetitions, the result is null for some plans, and nothing is said.
const Exchange* ClubChat::Choose(const Plan& plan, std::int64_t itsDay) const {
    const auto& exchanges = BackendContent::Get().GetExchanges(plan.occasion);
    const std::int64_t count = std::ssize(exchanges), maxUses = GetMaxInTwoWeeks(plan.occasion), round = std::max(count, maxUses);
    const Dice dice = nature.dice["order"][static_cast<int>(plan.occasion)];
    std::int64_t turn = dice["first"].Below(static_cast<int>(round));
    if (maxUses >= 14) {
        turn += itsDay * maxUses / 14 + plan.number;
    } else {
        turn += CountSpecialDays(plan.occasion, plan.date);
        // If the date in the speaker's time zone isn't the same as in UTC, the speaker uses the second half of the exchanges.
        // That way, they don't repeat the greetings of other members.
        if (plan.date != itsDay) turn += round / 2;
    }
    const std::int64_t said = turn % round * count / round;
    if (said == (turn % round + 1) * count / round) return nullptr;
    std::int64_t step = 7 + dice["step"].Below(30);
    while (std::gcd(step, count) != 1) ++step;
    return &exchanges[said * step % count];
}

std::string ClubChat::Fill(std::string text, const Plan& plan, const Speakers& speakers, const Dice& dice) const {
    for (int i = 0; i < std::ssize(speakers); ++i) {
        if (speakers[i]) Replace(text, std::string("{") + static_cast<char>('A' + i) + "}", GetName(speakers[i]->id));
    }
    Address(text, plan.who);
    // Players who have finished all cities talk about a random city, because they go back for more stars.
    int level = plan.speaker->fellow->CountLevels(plan.at) + 1;
    auto city = std::ranges::find_if(cities, [=](const City& each) { return level <= each.end; });
    if (city == cities.end()) {
        level = 1 + level % 50;
        city = cities.begin() + dice["city"].Below(std::ssize(cities));
    }
    Replace(text, "{level}", std::to_string(level));
    Replace(text, "{city}", plan.city.empty() ? city->name : plan.city);
    return text;
}

std::vector<ClubChat::Line> ClubChat::Say(const Plan& plan, const Exchange& exchange, const std::string& id) const {
    const Dice dice = nature.dice["say"][static_cast<int>(plan.occasion)][plan.at];
    Speakers speakers = {plan.speaker};
    std::vector<const ClubMember*> busy = {plan.speaker};
    if (plan.newcomer) busy.push_back(plan.newcomer);

    for (int i = 1; i < 3; ++i) {
        const std::string name(1, static_cast<char>('A' + i));
        const auto needs = [&](const std::string& line) {
            return line.starts_with(name + ":") || line.find("{" + name + "}") != line.npos;
        };
        if (std::ranges::none_of(exchange, needs)) continue;
        speakers[i] = DrawSpeaker(plan.at, dice["speaker"][i], busy);
        if (!speakers[i]) return {};   // nobody else is awake
        busy.push_back(speakers[i]);
    }

    std::vector<Line> lines;
    std::int64_t at = plan.at;
    for (const std::string& line : exchange) {
        const ClubMember* speaker = line[0] == 'N' ? plan.newcomer : speakers[line[0] - 'A'];
        if (!speaker) return {};
        const std::string text = Fill(ApplyWritingStyle(*speaker->fellow, line.substr(3)), plan, speakers, dice);
        if (!lines.empty()) {
            const double thinking = dice["pause"][std::ssize(lines)].Roll();
            at += static_cast<std::int64_t>(15 * second + thinking * thinking * thinking * 9 * minute +
                                            text.size() * 0.2 * second);
        }
        if (speaker->until <= at) return lines;
        lines.push_back({.id = fmt::format("{}-{}", id, lines.size()), .by = speaker->id, .text = text, .at = at});
    }
    return lines;
}

// Chooses a member who is awake. Talkative members are chosen more often, and quiet ones never.
const ClubMember* ClubChat::DrawSpeaker(std::int64_t at, const Dice& dice,
                                        const std::vector<const ClubMember*>& others) const {
    constexpr double quiet = 0.2;
    const ClubMember* best = nullptr;
    double bestWish = 0;
    for (const ClubMember* member : roster.GetAwake(at)) {
        const double talkative = member->fellow->GetDice()["talkative"].Roll();
        if (talkative < quiet || std::ranges::find(others, member) != others.end()) continue;
        const double wish = (0.6 + talkative) * dice[member->fellow->GetSeat()].Roll();
        if (wish > bestWish) {
            best = member;
            bestWish = wish;
        }
    }
    return best;
}

std::string ClubChat::GetName(const std::string& id) const {
    const auto found = std::ranges::find(roster.GetAllMembers(), id, &ClubMember::id);
    return found != roster.GetAllMembers().end() && found->fellow ? found->fellow->GetCallName() : getCallName(id);
}

}  // namespace Services
