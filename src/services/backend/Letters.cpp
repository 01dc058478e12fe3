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

// Puts a friend's letter into a player's inbox, where it arrives after `wait`. The letter asks for a life, or brings one.
// `occasion` is the current day, or the id of the request that the letter answers. Each friend can only send one letter of a kind
// for the same occasion. Returns false if there already is one.
bool AddLetter(Account& to, HeartLetter kind, const std::string& senderId, const std::string& occasion,
               std::chrono::minutes wait = {}) {
    const std::string id = MakeId(kind, senderId, occasion);
    const bool exists = std::ranges::find(to.letters, id, &Account::Letter::id) != to.letters.end();
    if (exists) return false;
    Engine::Json inboxEntry = {
        {"type", "FacebookHeartRequest"}, {"requesterFacebookId", senderId}, {"requestType", static_cast<int>(kind)}};
    if (kind == HeartLetter::GiftOfLife) inboxEntry["bundle"] = {{"id", "friendsHeart"}, {"goods", {{"Heart", 1}}}};
    to.letters.push_back({.id = id,
                          .redeemCode = Engine::Random::MakeGuid(),
                          .deliveredAt = GetServerTime() + std::chrono::milliseconds(wait).count(),
                          .request = std::move(inboxEntry)});
    return true;
}

// Deletes letters in which friends have asked the player for a life more than a week ago.
void DeleteOldRequestsForLives(Account& account) {
    const std::int64_t weekAgo = GetServerTime() - std::chrono::milliseconds(std::chrono::days(7)).count();
    std::erase_if(account.letters, [=](const Account::Letter& letter) {
        const bool isRequest = letter.id.starts_with("ask ");   // see MakeId()
        return isRequest && letter.deliveredAt < weekAgo;
    });
}

}  // namespace

std::string GetFacebookLogin(const std::string& id) { return "Facebook " + id; }

void SendHeartLetter(Account& to, HeartLetter kind, const std::string& senderId, std::chrono::minutes wait) {
    AddLetter(to, kind, senderId, fmt::to_string(GetDay()), wait);
}

// A player sends a life to a friend. If the friend has asked for lives, the life answers one of these requests. Otherwise it is a
// gift, which players can send once per day.
void SendHeart(const Account& sender, const std::string& senderId, Account& to, const std::string& toId) {
    const std::string beginOfRequestId = MakeId(HeartLetter::RequestForLife, /*senderId=*/toId, /*occasion=*/"");
    bool hasFriendAsked = false;
    for (const Account::Letter& letter : sender.letters) {   // the friend's requests are in the sender's inbox
        // The game redeems a request, too, when the player has dealt with it.
        const bool isOpenRequest = !letter.isRedeemed && letter.id.starts_with(beginOfRequestId);
        if (!isOpenRequest) continue;
        hasFriendAsked = true;
        const bool isFirstAnswer = AddLetter(to, HeartLetter::GiftOfLife, senderId, /*occasion=*/letter.id);
        if (isFirstAnswer) return;   // one life answers one request
    }
    // If the friend has asked, but the player has already answered all requests, nothing is sent.
    if (!hasFriendAsked) SendHeartLetter(to, HeartLetter::GiftOfLife, senderId);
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
