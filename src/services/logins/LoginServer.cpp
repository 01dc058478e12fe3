#include "services/logins/LoginServer.h"

#include "engine/core/Barrier.h"
#include "engine/core/Clock.h"
#include "engine/core/Enum.h"
#include "engine/core/JsonRecord.h"
#include "engine/core/Random.h"
#include "engine/core/Strings.h"
#include "game/logins/LoginTroubles.h"
#include "services/SealedFile.h"
#include "services/Signing.h"
#include "services/logins/People.h"

namespace Services {

using Corvex::LoginTroubles;
using Corvex::ThirdPartyLoginTypes;
using Engine::Json;
using Engine::WebAnswer;

namespace {

constexpr std::int64_t tokenSeconds = 60 * 24 * 3600;

std::int64_t GetUnixSeconds() { return Engine::Clock::GetUnixMilliseconds() / 1000; }

// Returns what Facebook knows about a person. `field` is one of the fields for which the game asks, such as "first_name".
Json Describe(const Person& person, std::string_view field) {
    if (field == "id") return person.id;
    if (field == "first_name") return person.name;
    if (field.starts_with("picture")) {
        return {{"data", {{"url", fmt::format("{}photo/{}", LoginServer::address, person.id)}}}};
    }
    if (field != "friends") return nullptr;
    Json friends = Json::array();
    for (const std::string& id : person.friends) {   // people.json contains all of them
        if (People::Find(id)->level > 0) friends.push_back({{"id", id}});   // friends who don't play the game aren't listed
    }
    return {{"data", std::move(friends)}};
}

}  // namespace

LoginServer& LoginServer::Get() {
    static LoginServer server;
    return server;
}

// Reads the key for signing tokens, or creates it at the first start.
LoginServer::LoginServer() {
    const SealedFile file(GetServicesFolder() / "logins.json");
    key = file.Read<std::map<std::string, std::string>>()["key"];
    if (!key.empty()) return;
    key = Engine::Random::MakeGuid() + Engine::Random::MakeGuid();   // uses the secure random numbers of the system
    Engine::Guard([&] { file.Write({{"key", key}}); }, "while saving the key for logins");
}

// Answers requests for photos ("photo/lena"), for data about people ("graph/me?fields=id"), for achievements
// ("achievement/selfie"), and for tokens ("token/Facebook/lena"). The caller of a request is the person to whom its token belongs.
WebAnswer LoginServer::Answer(const Engine::WebRequest& request, const std::string& path) {
    const LoginTroubles& troubles = LoginTroubles::Get();
    if (troubles.answer == LoginTroubles::Answer::Offline) return {.delay = troubles.delay, .isCut = true};
    const auto slash = path.find('/');
    const std::string kind = path.substr(0, slash), rest = slash != path.npos ? path.substr(slash + 1) : "";
    WebAnswer answer{.status = 404};
    if (kind == "photo") {
        answer = {.body = People::GetPhoto(rest)};
    } else if (kind == "graph") {
        answer = AnswerGraph(rest, FindPerson(ThirdPartyLoginTypes::Facebook, request.GetHeader("Authorization")));
    } else if (kind == "achievement") {
        answer = Unlock(rest, FindPerson(ThirdPartyLoginTypes::PlayService, request.GetHeader("Authorization")));
    } else if (kind == "token") {
        const auto end = rest.find('/');
        const std::string person = end != rest.npos ? rest.substr(end + 1) : "";
        const bool isRefused = troubles.answer == LoginTroubles::Answer::Refused || !People::Find(person);
        answer = isRefused ? WebAnswer{.status = 403} : WebAnswer{.body = MakeToken(rest.substr(0, end), person)};
    }
    answer.delay = troubles.delay;
    return answer;
}

// Answers queries for data about a person, such as "me?fields=id,first_name". `caller` is the id of the person who sent the
// request.
WebAnswer LoginServer::AnswerGraph(const std::string& query, const std::string& caller) const {
    if (caller.empty()) return {.status = 400};
    constexpr std::string_view fieldsPrefix = "?fields=";
    const auto question = query.find(fieldsPrefix);
    const std::string id = query.substr(0, question);
    const Person* person = People::Find(id == "me" ? caller : id);
    if (!person) return {.status = 404};
    Json fields = Json::object();
    if (question != query.npos) {
        for (const auto field : Engine::Split(std::string_view(query).substr(question + fieldsPrefix.size()), ',')) {
            const auto name = field.substr(0, field.find('.'));   // without options, as in "picture.width(200)"
            fields[std::string(name)] = Describe(*person, field);
        }
    }
    return {.body = fields.dump()};
}

// Saves that a person has unlocked an achievement, and when.
WebAnswer LoginServer::Unlock(const std::string& achievement, const std::string& person) const {
    if (person.empty()) return {.status = 403};
    const SealedFile file(GetServicesFolder() / "achievements.json");
    auto unlocked = file.Read<std::map<std::string, std::map<std::string, std::int64_t>>>();   // times by person and achievement
    const bool isNew = unlocked[person].emplace(achievement, GetUnixSeconds()).second;
    if (isNew) file.Write(Engine::ToJson(unlocked));
    return {.status = 200};
}

// Returns a token such as "Facebook.lena.1790000000.SIGNATURE". It proves that its owner has logged in as this person, and expires
// at the time in its third part. Testers can get expired and forged tokens.
std::string LoginServer::MakeToken(const std::string& provider, const std::string& person) const {
    const LoginTroubles::Token kind = LoginTroubles::Get().token;
    const std::int64_t end = GetUnixSeconds() + (kind == LoginTroubles::Token::Expired ? -1 : tokenSeconds);
    const std::string text = fmt::format("{}.{}.{}", provider, person, end);
    return text + '.' + ToHex(Sign(text, kind == LoginTroubles::Token::Forged ? "guess" : key));
}

// Checks a token from MakeToken(). Returns the ID of the person it was made for, or an empty text if the token isn't valid.
std::string LoginServer::FindPerson(ThirdPartyLoginTypes provider, const std::string& token) const {
    const bool areTokensRevoked = LoginTroubles::Get().areRevoked;   // a problem that testers can simulate
    const auto lastDot = token.rfind('.');
    if (lastDot == token.npos || areTokensRevoked) return "";
    const std::string text = token.substr(0, lastDot);
    const bool isGenuine = AreSame(token.substr(lastDot + 1), ToHex(Sign(text, key)));
    const auto parts = Engine::Split(text, '.');   // provider, person, end
    if (!isGenuine || parts.size() != 3 || parts[0] != Engine::ToName(provider)) return "";
    const bool hasExpired = std::stoll(std::string(parts[2])) <= GetUnixSeconds();
    return hasExpired ? "" : std::string(parts[1]);
}

bool LoginServer::IsGenuine(ThirdPartyLoginTypes provider, const std::string& person, const std::string& token) const {
    return !person.empty() && FindPerson(provider, token) == person;
}

}  // namespace Services
