#include <set>

#include "engine/platform/Preferences.h"
#include "game/device/LocalizationInitializer.h"
#include "game/state/StateTest.h"
#include "services/Durations.h"
#include "services/backend/BackendContent.h"
#include "services/clubs/ClubChat.h"
#include "services/clubs/Newcomers.h"

namespace Services {

// Tests what simulated members say in clubs, in each language.
class ClubTalkTest : public Corvex::StateTest {
protected:
    ~ClubTalkTest() override { Engine::Preferences::Delete(Corvex::LocalizationInitializer::LocalizationPrefsKey); }

    static void Speak(const std::string& language) {
        Engine::Preferences::SetText(Corvex::LocalizationInitializer::LocalizationPrefsKey, language);
    }
    static std::vector<ClubChat::Line> Listen(const Crowd::Club& club, std::int64_t now) {
        const ClubDeeds none;
        const ClubNature nature(club.id, &club);
        const ClubRoster roster(&club, none, now - 21 * day, now);
        return ClubChat(nature, roster, none, {{"Lisbon", 60}, {"Oslo", 120}}, [](auto&) { return ""; }).GetLines(10'000);
    }
};

TEST_F(ClubTalkTest, EverydayMessagesAreUnderstood) {
    using enum Occasion;
    const std::map<std::string, std::map<std::string, Occasion>> messages = {
        {"English", {{"Hello, how are you?", greeted}, {"Good morning!", greeted}, {"Night all xx", farewell},
            {"ty", thanked}, {"Can't get past 112", levelAsked}, {"What's a teddy?", question},
            {"I'm on 50, and you?", question}, {"Is there a new city?", yesNoQuestion}, {"It's raining here", remark}}},
        {"German", {{"Guten Morgen!", greeted}, {"Hallo zusammen, wie geht's euch?", greeted},
            {"Brauche ein Herz bitte", heartsAsked}, {"Komme nicht weiter", levelAsked}, {"Leider nicht geschafft", consoled},
            {"Geschafft!!", cheered}, {"Wie weit seid ihr?", question}, {"Seid ihr schon weiter?", yesNoQuestion},
            {"Herzlich willkommen", remark}}},
        {"French", {{"Salut, ça va ?", greeted}, {"A demain", farewell}, {"Un petit cœur svp", heartsAsked},
            {"J'arrive pas à passer ce niveau", levelAsked}, {"J’ai réussi", cheered}, {"Vous en êtes où ?", question},
            {"Il y a quelqu'un ?", yesNoQuestion}, {"Venez vite", remark}}},
        {"Spanish", {{"¡Hola! ¿Qué tal?", greeted}, {"una vida porfa", heartsAsked}, {"No puedo pasar el 45", levelAsked},
            {"Lo logre", cheered}, {"No lo logré", consoled}, {"¿Hasta qué nivel llegaron?", question}}},
        {"Italian", {{"Ciao, come va?", greeted}, {"Notte a tutti", farewell}, {"Mi mandate una vita?", heartsAsked},
            {"Non riesco", levelAsked}, {"Ce l'ho fatta", cheered}, {"superato", cheered},
            {"Ho giocato tutta la notte", remark}}},
        {"Portuguese (Brazil)", {{"Oi, tudo bem?", greeted}, {"vlw", thanked}, {"brigada", thanked},
            {"Alguém manda uma vida?", heartsAsked}, {"Empaquei", levelAsked}, {"Passei", cheered},
            {"Não passei", consoled}, {"Cadê todo mundo?", question}}},
        {"Russian", {{"Привет, как дела?", greeted}, {"Здравствуйте", greeted}, {"Доброй ночи", farewell},
            {"Пока!", farewell}, {"Пока не получается…", levelAsked}, {"спс", thanked}, {"Киньте сердечко", heartsAsked},
            {"Не могу пройти", levelAsked}, {"пройден", cheered}, {"Покажите сувениры", remark}}},
        {"Japanese", {{"おはようございます！", greeted}, {"おやすみなさい", farewell}, {"クリアできない", levelAsked},
            {"やっとクリアした", cheered}, {"大会はいつ終わりますか", question}}},
        {"Korean", {{"다들 잘 지내세요?", greeted}, {"안녕히 주무세요", farewell}, {"하트 부탁드려요", heartsAsked},
            {"못 깼어요", consoled}, {"깼다!", cheered}, {"이거 뭔가요?", question}}},
        {"ChineseSimplified", {{"早", greeted}, {"最近怎么样？", greeted}, {"又输了", consoled}, {"终于过了", cheered},
            {"比赛什么时候结束？", question}, {"有新城市吗", yesNoQuestion}}},
        {"ChineseTraditional", {{"早安！", greeted}, {"感恩", thanked}, {"卡關了", levelAsked}, {"過關了", cheered},
            {"晚安", farewell}}},
    };
    for (const auto& [language, each] : messages) {
        Speak(language);
        for (const auto& [message, occasion] : each) EXPECT_EQ(FindOccasion(message), occasion) << message;
    }
}

TEST_F(ClubTalkTest, SadNewsIsDistinguishedFromJokes) {
    struct Messages {
        const char* language;
        std::vector<const char*> sad, others;
    };
    const Messages all[] = {
        {"English", {"My dog died", "I lost my mum last week", "My husband had a heart attack", "I'm so sad today"},
            {"I died laughing", "My lives died", "This level is killing me", "Mum's surgery went well!", "So sad, lost my streak",
             "That last pair nearly gave me a heart attack"}},
        {"German", {"Mein Hund ist gestorben", "Mein Mann liegt im Krankenhaus"}, {"Ich lach mich tot", "Oh Mann, verloren"}},
        {"French", {"J'ai perdu ma mère", "Je suis triste"}, {"Je suis morte de rire", "J'ai perdu ma série"}},
        {"Spanish", {"Se murió mi perro", "Perdí a mi mamá"}, {"Perdí, amigas", "Trabajo en el hospital"}},
        {"Italian", {"Ho perso mia madre", "È mancata mia nonna"}, {"È mancato poco!", "Sono morta dal ridere"}},
        {"Portuguese (Brazil)", {"Meu pai faleceu ontem", "Minha vó está no hospital"}, {"Morri de rir", "Passei sozinha!"}},
        {"Russian", {"У мужа инфаркт", "Мне так грустно"}, {"Опять проиграла", "Операция прошла успешно"}},
        {"Japanese", {"祖母が亡くなりました", "母が入院しました"}, {"ライフがなくなりました", "悲しい、また負けた"}},
        {"Korean", {"강아지가 죽었어요", "어머니가 돌아가셨어요"}, {"웃겨서 죽었어요", "폰이 죽었어요"}},
        {"ChineseSimplified", {"奶奶去世了", "今天好难过"}, {"笑死我了", "这关好难过"}},
        {"ChineseTraditional", {"奶奶往生了", "狗狗當天使了"}, {"笑死我了", "手術很成功"}},
    };
    for (const auto& [language, sad, others] : all) {
        Speak(language);
        for (const char* message : sad) EXPECT_EQ(FindOccasion(message), Occasion::sorrow) << message;
        for (const char* message : others) EXPECT_NE(FindOccasion(message), Occasion::sorrow) << message;
        EXPECT_FALSE(BackendContent::Get().GetExchanges(Occasion::sorrow).empty()) << language;
    }
}

TEST_F(ClubTalkTest, SentencesStayCompleteWithoutAName) {
    std::string text = "[{who}さん、]ありがとう！ Always, {who}! Hi {who} :)";
    InsertName(text, "");
    EXPECT_EQ(text, "ありがとう！ Always! Hi :)");
    text = "[{who}さん、]ありがとう！ Always, {who}!";
    InsertName(text, "Kim");
    EXPECT_EQ(text, "Kimさん、ありがとう！ Always, Kim!");

    auto languages = BackendContent::Get().translatedExchanges;
    languages["English"] = BackendContent::Get().exchanges;
    for (const auto& [language, occasions] : languages) {
        for (const auto& [occasion, exchanges] : occasions) {
            if (occasion == Occasion::newcomer) continue;   // the name of a newcomer is never empty
            for (const Exchange& exchange : exchanges) {
                for (const std::string& line : exchange) {
                    text = line.substr(3);
                    InsertName(text, "");
                    const bool isWhole = !text.empty() && (text.starts_with("...") ||
                                                           std::string_view(" ,.!?").find(text[0]) == std::string_view::npos);
                    EXPECT_TRUE(isWhole) << language << ": " << line;
                }
            }
        }
    }
}

TEST_F(ClubTalkTest, ClubsChatDailyAndRepeatNothingForTwoWeeks) {
    constexpr std::int64_t monday = 20'605, now = (monday + 3) * day + 12 * hour;
    for (const std::string& language : Corvex::LocalizationInitializer::GetLanguages()) {
        Speak(language);
        int clubs = 0, silentDays = 0, repeated = 0;
        std::map<std::int64_t, int> mondays;   // number of Monday greetings by day
        for (const Crowd::Club& club : Crowd::Get().GetClubs()) {
            if (club.seatCount < 12) continue;
            ++clubs;
            std::map<std::int64_t, int> days;
            std::map<std::string, std::int64_t> said;
            for (const auto& [id, by, text, at, users] : Listen(club, now)) {
                ++days[at / day];
                if (id.starts_with(fmt::format("{}-{}-", at / day, static_cast<int>(Occasion::monday)))) ++mondays[at / day];
                if (!users.empty() || !id.ends_with("-0") || text.size() < 25) continue;
                const auto [last, isNew] = said.try_emplace(text, at);
                repeated += !isNew && at - std::exchange(last->second, at) < 13 * day;
            }
            for (int i = 1; i <= 14; ++i) silentDays += days[monday - i] == 0;
        }
        EXPECT_LT(silentDays, clubs / 10) << language;
        EXPECT_EQ(repeated, 0) << language;
        for (const std::int64_t each : {monday - 7, monday}) EXPECT_GT(mondays[each], clubs / 2) << language;
    }
}

TEST_F(ClubTalkTest, MembersOfAClubHaveDifferentNames) {
    const auto check = [](const ClubRoster& roster, const std::string& club) {
        std::set<std::string> names;
        for (const ClubMember* member : roster.GetMembers(roster.GetNow()))
            EXPECT_TRUE(names.insert(member->bot->GetCallName()).second) << member->bot->GetCallName() << " in " << club;
    };
    const ClubDeeds none;
    for (const std::int64_t now : {20'604 * day, 21'000 * day, 22'000 * day}) {
        for (const Crowd::Club& club : Crowd::Get().GetClubs()) check({&club, none, now, now}, club.data.clubName);
        for (int group = 0; group < Crowd::groupCount; ++group) {
            ClubDeeds founded{.foundedAt = now - 90 * day, .group = group, .terms = {{0, {.clubIsPublic = true}}}};
            LetNewcomersIn("founded", founded, now);
            check({nullptr, founded, now, now}, "a club that a real player has founded");
        }
    }
}

}  // namespace Services
