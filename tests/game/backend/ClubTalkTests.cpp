#include <set>

#include <fmt/chrono.h>

#include "engine/platform/Preferences.h"
#include "game/device/LocalizationInitializer.h"
#include "game/state/StateTest.h"
#include "services/backend/BackendContent.h"
#include "services/clubs/ClubChat.h"

namespace Services {

constexpr std::int64_t hour = 3'600'000, day = 24 * hour;

// What one hears in clubs, in each language.
class ClubTalkTest : public Corvex::StateTest {
protected:
    ~ClubTalkTest() override { Engine::Preferences::Delete(Corvex::LocalizationInitializer::LocalizationPrefsKey); }

    static void Speak(const std::string& language) {
        Engine::Preferences::SetText(Corvex::LocalizationInitializer::LocalizationPrefsKey, language);
    }
    static std::vector<ClubChat::Line> Listen(const Crowd::Club& club, std::int64_t now) {
        const ClubDeeds none;
        const ClubNature nature(club.id, &club);
        const ClubRoster roster(club.id, &club, none, now - 21 * day, now);
        return ClubChat(nature, roster, none, {{"Lisbon", 60}, {"Oslo", 120}}, [](auto&) { return ""; }).GetLines(10'000);
    }
};

TEST_F(ClubTalkTest, UnderstandsEverydayMessages) {
    using enum Occasion;
    const std::map<std::string, std::map<std::string, Occasion>> messages = {
        {"English", {{"Hello, how are you?", greeted}, {"Good morning!", greeted}, {"Night all xx", farewell},
            {"ty", thanked}, {"Can't get past 112", levelAsked}, {"What's a teddy?", question},
            {"It's raining here", remark}}},
        {"German", {{"Guten Morgen!", greeted}, {"Hallo zusammen, wie geht's euch?", greeted},
            {"Brauche ein Herz bitte", heartsAsked}, {"Komme nicht weiter", levelAsked}, {"Leider nicht geschafft", consoled},
            {"Geschafft!!", cheered}, {"Herzlich willkommen", remark}}},
        {"French", {{"Salut, ça va ?", greeted}, {"A demain", farewell}, {"Un petit cœur svp", heartsAsked},
            {"J'arrive pas à passer ce niveau", levelAsked}, {"J’ai réussi", cheered}, {"Venez vite", remark}}},
        {"Spanish", {{"¡Hola! ¿Qué tal?", greeted}, {"una vida porfa", heartsAsked}, {"No puedo pasar el 45", levelAsked},
            {"Lo logre", cheered}, {"No lo logré", consoled}}},
        {"Italian", {{"Ciao, come va?", greeted}, {"Notte a tutti", farewell}, {"Mi mandate una vita?", heartsAsked},
            {"Non riesco", levelAsked}, {"Ce l'ho fatta", cheered}, {"superato", cheered},
            {"Ho giocato tutta la notte", remark}}},
        {"Portuguese (Brazil)", {{"Oi, tudo bem?", greeted}, {"vlw", thanked}, {"brigada", thanked},
            {"Alguém manda uma vida?", heartsAsked}, {"Empaquei", levelAsked}, {"Passei", cheered},
            {"Não passei", consoled}}},
        {"Russian", {{"Привет, как дела?", greeted}, {"Здравствуйте", greeted}, {"Доброй ночи", farewell},
            {"Пока!", farewell}, {"Пока не получается…", levelAsked}, {"спс", thanked}, {"Киньте сердечко", heartsAsked},
            {"Не могу пройти", levelAsked}, {"пройден", cheered}, {"Покажите сувениры", remark}}},
        {"Japanese", {{"おはようございます！", greeted}, {"おやすみなさい", farewell}, {"クリアできない", levelAsked},
            {"やっとクリアした", cheered}, {"大会はいつ終わりますか", question}}},
        {"Korean", {{"다들 잘 지내세요?", greeted}, {"안녕히 주무세요", farewell}, {"하트 부탁드려요", heartsAsked},
            {"못 깼어요", consoled}, {"깼다!", cheered}}},
        {"ChineseSimplified", {{"早", greeted}, {"最近怎么样？", greeted}, {"又输了", consoled}, {"终于过了", cheered},
            {"比赛什么时候结束？", question}}},
        {"ChineseTraditional", {{"早安！", greeted}, {"感恩", thanked}, {"卡關了", levelAsked}, {"過關了", cheered},
            {"晚安", farewell}}},
    };
    for (const auto& [language, each] : messages) {
        Speak(language);
        for (const auto& [message, occasion] : each) EXPECT_EQ(FindOccasion(message), occasion) << message;
    }
}

TEST_F(ClubTalkTest, Survey) {
    const std::int64_t noon = (20'600 + 4) * day + 12 * hour;
    auto all = BackendContent::Get().translatedExchanges;
    all["English"];
    for (const auto& [language, each] : all) {
        Speak(language);
        int silent = 0, days = 0, lines = 0, repeated = 0, clubs = 0, fewest = 100;
        std::map<int, int> byDay;
        for (const Crowd::Club& club : Crowd::Get().GetClubs()) {
            if (++clubs % 4) continue;
            std::map<std::int64_t, int> counts;
            std::map<std::string, std::int64_t> said;
            for (const auto& line : Listen(club, noon)) {
                if (!line.users.empty()) continue;
                ++counts[line.at / day];
                if (line.text.size() > 25 && line.id.ends_with("-0")) {
                    const auto [old, isNew] = said.try_emplace(line.text.substr(2, line.text.size() - 5), line.at);
                    if (!isNew && line.at - old->second < 13 * day) {
                        ++repeated;
                        if (repeated < 6) fmt::print("again after {} days: {} {}\n", (line.at - old->second) / day, line.id, line.text);
                    }
                    old->second = line.at;
                }
            }
            for (std::int64_t i = 20'600 - 14; i < 20'604; ++i) {
                ++days;
                lines += counts[i];
                fewest = std::min(fewest, counts[i]);
                silent += counts[i] == 0;
                byDay[static_cast<int>(i)] += counts[i];
            }
        }
        fmt::print("{}: {:.1f} lines a day, fewest {}, silent {} of {}, repeated {}\n   ", language, 1.0 * lines / days, fewest, silent, days, repeated);
        for (const auto& [itsDay, count] : byDay) fmt::print("{} ", count);
        fmt::print("\n");
        for (const auto& line : Listen(Crowd::Get().GetClubs()[20], noon)) {
            if (line.at > noon - 1.3 * day) fmt::print("      {:%H:%M} {}: {}\n", fmt::gmtime(line.at / 1000), Crowd::Get().Find(line.by) ? Crowd::Get().Find(line.by)->GetCallName() : "", line.text);
        }
    }
}

TEST_F(ClubTalkTest, SurveyOfPeople) {
    int doubles = 0, clubs = 0, members = 0;
    std::map<std::string, std::map<int, std::pair<int, int>>> online;
    for (const int later : {0, 100, 700}) {
        const std::int64_t now = (20'604 + later) * day;
        for (const Crowd::Club& club : Crowd::Get().GetClubs()) {
            const ClubDeeds none;
            const ClubRoster roster(club.id, &club, none, now - 21 * day, now);
            std::set<std::string> names;
            bool isDouble = false;
            for (const ClubMember* member : roster.GetMembers(now)) {
                ++members;
                isDouble |= !names.insert(member->fellow->GetCallName()).second;
                for (int hours = 0; hours < 24; ++hours) {
                    const std::int64_t at = now + hours * hour;
                    auto& [there, of] = online[std::to_string(later)][hours];
                    const std::int64_t utc = at - member->fellow->GetNation().hours * hour;
                    there += utc - member->fellow->GetLastSeen(utc) < 5 * 60'000;
                    ++of;
                }
            }
            ++clubs;
            doubles += isDouble;
        }
    }
    fmt::print("{} of {} clubs have doubles, {} members\n", doubles, clubs, members);
    for (const auto& [later, hours] : online) {
        for (const auto& [at, counts] : hours) fmt::print("{}h {:.1f}  ", at, 20.0 * counts.first / counts.second);
        fmt::print("of 20\n");
    }
    int alike = 0;
    for (int i = 0; i < 100; ++i) {
        const std::int64_t now = 20'604 * day;
        ClubDeeds deeds{.founder = "me", .foundedAt = now - 60 * day, .group = i % Crowd::groupCount};
        deeds.terms.push_back({deeds.foundedAt, {.clubIsPublic = true}});
        const ClubRoster roster("club " + std::to_string(i), nullptr, deeds, now - 21 * day, now);
        std::set<std::string> names;
        for (const ClubMember* member : roster.GetMembers(now)) alike += !names.insert(member->fellow->GetCallName()).second;
        if (i == 0) fmt::print("founded: {} members\n", names.size());
    }
    fmt::print("{} alike in founded clubs\n", alike);
}

}  // namespace Services
