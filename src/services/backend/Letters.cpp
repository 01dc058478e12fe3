#include "services/backend/Letters.h"

#include <algorithm>

#include "engine/core/Random.h"
#include "services/ServerClock.h"
#include "services/logins/People.h"

namespace Services {
namespace {

std::int64_t GetDay() { return std::chrono::floor<std::chrono::days>(GetServerDate()).time_since_epoch().count(); }

// Deletes letters in which friends have asked the player for a life more than a week ago.
void DeleteOldRequestsForLives(Account& account) {
    const std::int64_t weekAgo = GetServerTime() - std::chrono::milliseconds(std::chrono::days(7)).count();
    std::erase_if(account.letters, [=](const Account::Letter& letter) {
        const bool isRequest = letter.id.starts_with("ask ");   // see SendHeartLetter()
        return isRequest && letter.deliveredAt < weekAgo;
    });
}

}  // namespace

std::string GetFacebookLogin(const std::string& id) { return "Facebook " + id; }

// Puts a friend's letter into a player's inbox, where it arrives after `wait`. Does nothing if this friend has already sent a letter
// of this kind today.
void SendHeartLetter(Account& to, HeartLetter kind, const std::string& senderId, std::chrono::minutes wait) {
    const std::string id = fmt::format("{} {} {}", kind == HeartLetter::RequestForLife ? "ask" : "heart", senderId, GetDay());
    const bool exists = std::ranges::find(to.letters, id, &Account::Letter::id) != to.letters.end();
    if (exists) return;
    Engine::Json inboxEntry = {
        {"type", "FacebookHeartRequest"}, {"requesterFacebookId", senderId}, {"requestType", static_cast<int>(kind)}};
    if (kind == HeartLetter::GiftOfLife) inboxEntry["bundle"] = {{"id", "friendsHeart"}, {"goods", {{"Heart", 1}}}};
    to.letters.push_back({.id = id,
                          .redeemCode = Engine::Random::MakeGuid(),
                          .deliveredAt = GetServerTime() + std::chrono::milliseconds(wait).count(),
                          .request = std::move(inboxEntry)});
}

// Players can have invented Facebook friends, who send letters to their inbox. Each day, one friend asks for a life, and another
// one sends a life. This runs whenever the player opens the inbox.
void AddLettersFromFriends(Account& to, const std::string& facebookId) {
    DeleteOldRequestsForLives(to);
    const Person* player = People::Find(facebookId);
    if (!player) return;
    std::vector<std::string> friends = player->friends;
    std::erase_if(friends, [](const std::string& id) {
        const bool playsThisGame = People::Find(id)->level > 0;
        return !playsThisGame;
    });
    if (friends.size() < 2) return;
    const std::size_t dayNumber = GetDay();   // grows by 1 each day, so that the friends take turns
    const std::string& askingFriend = friends[dayNumber % friends.size()];
    const std::string& givingFriend = friends[(dayNumber + 1) % friends.size()];
    // Nothing is sent if the player has opened the inbox before on this day, because friends can send one letter of each kind per
    // day.
    SendHeartLetter(to, HeartLetter::RequestForLife, askingFriend);
    SendHeartLetter(to, HeartLetter::GiftOfLife, givingFriend);
}

}  // namespace Services
