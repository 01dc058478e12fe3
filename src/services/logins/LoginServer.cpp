#include "services/logins/LoginServer.h"

#include "engine/core/Enum.h"
#include "engine/core/JsonRecord.h"
#include "engine/core/Strings.h"
#include "game/logins/LoginTroubles.h"
#include "services/logins/People.h"

namespace Services {

using Corvex::LoginTroubles;
using Corvex::ThirdPartyLoginTypes;
using Engine::Json;
using Engine::WebAnswer;

namespace {

// Like the real Facebook, only tells the game about friends who also play it.
Json ListFriends(const Person& person) {
    Json friends = Json::array();
    for (const std::string& id : person.friends) {
        const bool playsGame = People::Find(id)->level > 0;   // never null, because people.json contains all friends
        if (playsGame) friends.push_back({{"id", id}});
    }
    return friends;
}

// The game can ask Facebook about people, for example about the player's friends. This simulates the answers. `field` says what the
// game wants to know about a person.
Json Describe(const Person& person, std::string_view field) {
    if (field == "id") return person.id;
    if (field == "first_name") return person.name;
    if (field == "friends") return {{"data", ListFriends(person)}};
    const bool isPicture = field.starts_with("picture");   // followed by its size
    if (isPicture) return {{"data", {{"url", fmt::format("{}photo/{}", LoginServer::address, person.id)}}}};
    return nullptr;
}

}  // namespace

// Simulates the servers of Facebook, Google and others, on which players can log in. A login returns a token. Later requests
// contain this token, which tells the server from whom they come.
WebAnswer LoginServer::Answer(const Engine::WebRequest& request, const std::string& path) {
    const LoginTroubles& troubles = LoginTroubles::Get();
    if (troubles.answer == LoginTroubles::Answer::Offline) return {.delay = troubles.delay, .isCut = true};
    const auto slash = path.find('/');
    const std::string kind = path.substr(0, slash), rest = slash != path.npos ? path.substr(slash + 1) : "";
    const std::string token = request.GetHeader("Authorization");
    WebAnswer answer{.status = 404};
    if (kind == "token") {          // for example "token/Facebook/lena"
        answer = LogIn(rest);
    } else if (kind == "photo") {   // "photo/lena"
        answer = {.body = People::GetPhoto(rest)};
    } else if (kind == "graph") {   // "graph/me?fields=id" asks Facebook about a person
        answer = AnswerGraph(rest, FindPerson(ThirdPartyLoginTypes::Facebook, token));
    }
    answer.delay = troubles.delay;
    return answer;
}

// Logs a person in, and returns their token. `account` is, for example, "Facebook/lena", and the token is then "Facebook.lena".
WebAnswer LoginServer::LogIn(const std::string& account) {
    const auto slash = account.find('/');
    const std::string provider = account.substr(0, slash), person = slash != account.npos ? account.substr(slash + 1) : "";
    const bool isRefused = LoginTroubles::Get().answer == LoginTroubles::Answer::Refused;   // simulated by testers
    if (isRefused || !People::Find(person)) return {.status = 403};
    return {.body = provider + '.' + person};
}

// Answers queries for data about a person, such as "me?fields=id,first_name". `caller` is the id of the person who sent the
// request.
WebAnswer LoginServer::AnswerGraph(const std::string& query, const std::string& caller) {
    if (caller.empty()) return {.status = 400};
    constexpr std::string_view fieldsPrefix = "?fields=";
    const auto questionMark = query.find(fieldsPrefix);
    const std::string id = query.substr(0, questionMark);
    const Person* person = People::Find(id == "me" ? caller : id);
    if (!person) return {.status = 404};
    Json fields = Json::object();
    if (questionMark != query.npos) {
        for (const auto field : Engine::Split(std::string_view(query).substr(questionMark + fieldsPrefix.size()), ',')) {
            const auto name = field.substr(0, field.find('.'));   // without options, as in "picture.width(200)"
            fields[std::string(name)] = Describe(*person, field);
        }
    }
    return {.body = fields.dump()};
}

// Finds out to whom a token such as "Facebook.lena" belongs. Returns the id of the person ("lena"), or an empty text if the token
// was revoked, or belongs to another provider.
std::string LoginServer::FindPerson(ThirdPartyLoginTypes provider, const std::string& token) {
    const bool areTokensRevoked = LoginTroubles::Get().areRevoked;   // a problem that testers can simulate
    const auto parts = Engine::Split(token, '.');   // provider and person
    if (areTokensRevoked || parts.size() < 2 || parts[0] != Engine::ToName(provider)) return "";
    return std::string(parts[1]);
}

}  // namespace Services
