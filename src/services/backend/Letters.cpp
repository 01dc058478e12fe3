#include "services/backend/Letters.h"

#include <algorithm>

#include "engine/core/Random.h"
#include "services/ServerClock.h"
#include "services/logins/People.h"

namespace Services {
namespace {

std::int64_t GetDay() { return std::chrono::floor<std::chrono::days>(GetServerDate()).time_since_epoch().count(); }

std::string MakeId(HeartLetter kind, const std::string& senderId, const std::string& occasion) {
    return fmt::format("{} {} {}", kind == HeartLetter::RequestForLife ? "ask" : "heart", senderId, occasion);
}

// Puts a friend's letter into a player's inbox, where it arrives after `wait`. The letter asks for a life, or brings one. Friends
// can send one such letter for each `occasion`, which is a day, or the request that the letter answers. If they have, returns
// false.
bool AddLetter(Account& to, HeartLetter kind, const std::string& senderId, const std::string& occasion,
               std::chrono::minutes wait = {}) {
    const std::string id = MakeId(kind, senderId, occasion);
    if (std::ranges::find(to.letters, id, &Account::Letter::id) != to.letters.end()) return false;
    Engine::Json request = {
        {"type", "FacebookHeartRequest"}, {"requesterFacebookId", senderId}, {"requestType", static_cast<int>(kind)}};
    if (kind == HeartLetter::GiftOfLife) request["bundle"] = {{"id", "friendsHeart"}, {"goods", {{"Heart", 1}}}};
    to.letters.push_back({.id = id,
                          .redeemCode = Engine::Random::MakeGuid(),
                          .deliveredAt = GetServerTime() + std::chrono::milliseconds(wait).count(),
                          .request = std::move(request)});
    return true;
}

}  // namespace

std::string GetFacebookLogin(const std::string& id) { return "Facebook " + id; }

void SendHeartLetter(Account& to, HeartLetter kind, const std::string& senderId, std::chrono::minutes wait) {
    AddLetter(to, kind, senderId, fmt::to_string(GetDay()), wait);
}

// Sends a life to a friend. If the friend has asked for lives, this answers their first request that has no answer yet, and does
// nothing if all are answered. Otherwise the life is a gift, which players can send once per day.
void SendHeart(const Account& sender, const std::string& senderId, Account& to, const std::string& toId) {
    bool wasAsked = false;
    for (const Account::Letter& letter : sender.letters) {   // the friend's requests are in the sender's inbox
        const bool isOpenRequest = !letter.isRedeemed && letter.id.starts_with(MakeId(HeartLetter::RequestForLife, toId, ""));
        if (!isOpenRequest) continue;
        wasAsked = true;
        const bool isFirstAnswer = AddLetter(to, HeartLetter::GiftOfLife, senderId, letter.id);
        if (isFirstAnswer) return;
    }
    if (!wasAsked) SendHeartLetter(to, HeartLetter::GiftOfLife, senderId);
}

// Runs each time before the player sees their inbox. Every day, another friend asks for a life, and the friend after them sends
// one. Requests for lives disappear after a week.
void AddLettersFromFriends(Account& to, const std::string& facebookId) {
    const std::int64_t weekAgo = GetServerTime() - std::chrono::milliseconds(std::chrono::days(7)).count();
    std::erase_if(to.letters, [=](const Account::Letter& letter) {
        return letter.id.starts_with("ask ") && letter.deliveredAt < weekAgo;   // see MakeId()
    });
    const Person* player = People::Find(facebookId);
    if (!player) return;
    std::vector<std::string> friends = player->friends;
    std::erase_if(friends, [](const std::string& id) { return People::Find(id)->level == 0; });   // they don't play
    const std::size_t count = friends.size(), day = GetDay();
    if (count < 2) return;
    // If the player has already looked at their inbox today, these letters exist, and nothing is sent.
    SendHeartLetter(to, HeartLetter::RequestForLife, friends[day % count]);
    SendHeartLetter(to, HeartLetter::GiftOfLife, friends[(day + 1) % count]);
}

}  // namespace Services
