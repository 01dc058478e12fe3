#include "services/backend/Letters.h"

#include <algorithm>

#include "engine/core/Clock.h"
#include "engine/core/Random.h"
#include "services/ServerClock.h"
#include "services/logins/People.h"

namespace Services {
namespace {

constexpr std::chrono::days longestKept{30};   // once it was taken

std::int64_t GetDay() { return std::chrono::floor<std::chrono::days>(Engine::Clock::GetUtc()).time_since_epoch().count(); }

}  // namespace

std::string GetFacebookLogin(const std::string& id) { return "Facebook " + id; }

void SendHeartLetter(Account& to, HeartLetter kind, const std::string& from, std::chrono::minutes wait) {
    const std::int64_t now = GetServerTime();
    const std::string id = fmt::format("{} {} {}", kind == HeartLetter::Ask ? "ask" : "heart", from, GetDay());
    std::erase_if(to.letters, [now](const Account::Letter& old) {
        return old.isRedeemed && old.from + std::chrono::milliseconds(longestKept).count() < now;
    });
    if (std::ranges::find(to.letters, id, &Account::Letter::id) != to.letters.end()) return;

    Engine::Json request = {{"type", "FacebookHeartRequest"}, {"requesterFacebookId", from}, {"requestType", static_cast<int>(kind)}};
    if (kind == HeartLetter::Receive) request["bundle"] = {{"id", "friendsHeart"}, {"goods", {{"Heart", 1}}}};
    to.letters.push_back({.id = id,
                          .redeemCode = Engine::Random::MakeGuid(),
                          .from = now + std::chrono::milliseconds(wait).count(),
                          .request = std::move(request)});
}

void LetFriendsWrite(Account& to, const std::string& facebookId) {
    const Person* player = People::Find(facebookId);
    if (!player) return;
    std::vector<std::string> friends = player->friends;
    std::erase_if(friends, [](const std::string& id) { return People::Find(id)->level == 0; });
    const std::size_t count = friends.size(), day = GetDay();
    if (count < 2) return;
    SendHeartLetter(to, HeartLetter::Ask, friends[day % count]);
    SendHeartLetter(to, HeartLetter::Receive, friends[(day + 1) % count]);
}

}  // namespace Services
