#include "game/social/tabs/FeedOrder.h"

#include <algorithm>
#include <set>
#include <tuple>

#include "engine/core/Clock.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/foundation/logging/Assert.h"
#include "game/state/events/ClubSettings.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserSettings.h"

namespace Corvex::Zuzivaz {

using namespace Clubs;

namespace {

// Messages are hidden if more members have reported them or their author.
constexpr int maxReportsOfMessage = 1, maxReportsOfAuthor = 2;

const std::string& GetMyId() { return GetConfiguration().myLinkedCognitoId; }
ClubSettings& GetClubs() { return GetPlayer().GetSettings().GetClubSettings(); }

bool IsComplete(const ClubDonationRequest& request) { return std::ssize(request.contributions) >= request.maxContributions; }

// Members of a club can ask for lives in its chat. Returns true if the chat still shows this request. It disappears when others
// have sent enough lives.
bool IsShown(const ClubDonationRequest& request) {
    const bool isOpen = !request.expired && !IsComplete(request);
    const bool isStillMember = GetClubs().FindMember(request.cognitoId) != nullptr;
    return isStillMember && isOpen;
}

bool IsShown(const ClubWeeklyStats& stats) {
    return GetClubs().FindMember(stats.topDonator.id) || GetClubs().FindMember(stats.topPlayer.id);
}

// Hides messages about the Lantern Festival if its tournament is disabled. Hides members' messages if the player has switched off
// the chat, has reported the message, or if other players have reported the message or its author too often.
bool IsShown(const ClubChatMessage& message) {
    if (message.ownerType == ClubChatMessageOwnerType::system) {
        const bool isAboutFestival = message.type != ClubSystemChatMessageType::info;   // all other types are about its tournament
        const bool hasFestivalTournament = GetConfiguration().ui.eocTournaments.show;
        return !isAboutFestival || hasFestivalTournament;
    }
    if (message.ownerType != ClubChatMessageOwnerType::user) return true;
    const auto* author = GetClubs().FindMember(message.ownerId);
    const bool isReported = message.flaggers.size() > maxReportsOfMessage || std::ranges::any_of(message.flaggers, IsMe);
    const bool isAuthorReported = author && author->chatFlagCount > maxReportsOfAuthor;
    return GetClubs().GetChatEnabled().GetValue() && !isReported && !isAuthorReported;
}

bool IsShown(const ClubGiftBox& box) {
    const bool isForMe = box.allowedClaimers.contains(GetMyId()) || IsMe(box.gifter.id);
    const bool isHidden = GetConfiguration().ui.eocTournaments.hideFriendshipBoxes && box.boxType == GiftBoxType::shellBox;
    return box.availableUntilTimestamp >= Engine::Clock::GetUnixMilliseconds() && isForMe && !isHidden;
}

// Returns true if the player can still claim their share of a gift box that another member has given to the club.
bool CanClaim(const ClubGiftBox& box) {
    const auto me = box.allowedClaimers.find(GetMyId());
    if (me == box.allowedClaimers.end()) return false;
    const bool hasClaimed = me->second;
    return !hasClaimed;
}

// The club's chat opens at its lower end, so players see the last entries first. Returns a higher value for entries that belong
// there, because the player can do something: send a life to another member, or claim a gift.
int GetPriority(const Fetchable& entry) {
    constexpr int normal = 0, canHelp = 1, canClaim = 2;
    if (const auto request = entry.As<ClubDonationRequest>()) {
        const bool hasHelped = std::ranges::any_of(request->contributions, IsMe);
        return IsComplete(*request) || hasHelped ? normal : canHelp;
    }
    if (const auto box = entry.As<ClubGiftBox>()) return CanClaim(*box) ? canClaim : normal;
    return normal;
}

}  // namespace

// Returns all entries of the club's feed that the player may see. Two entries with the same ID would share an item in the feed, so
// only the first of them is returned.
std::vector<Fetchable> GatherFeed(const std::shared_ptr<PrivateClubProfile>& club) {
    std::vector<Fetchable> records;
    std::set<std::string> ids;
    const auto add = [&]<class Record>(std::vector<Record>& all) {
        for (Record& record : all) {
            if (!IsShown(record)) continue;
            Fetchable entry(std::shared_ptr<Record>(club, &record));
            const bool isNew = ids.insert(entry.GetId()).second;
            Assertions::Assert::IsTrue(isNew, "two entries of the club's feed have the id " + entry.GetId());
            if (isNew) records.push_back(std::move(entry));
        }
    };
    add(club->donationRequests);
    add(club->weeklyStats);
    add(club->chatMessages);
    add(club->giftBoxes);
    return records;
}

// The first time, sorts the entries by time. But those with which the player can do something come last, because players see the
// end of the chat first. From then on, all entries keep their positions, and new ones follow after them.
void FeedOrder::Sort(std::vector<Fetchable>& entries) {
    const bool isFirstTime = positions.empty();
    if (isFirstTime) {
        std::ranges::stable_sort(entries, {},
                                 [](const Fetchable& entry) { return std::tuple(GetPriority(entry), entry.GetTimestamp()); });
        for (const Fetchable& entry : entries) positions.emplace(entry.GetId(), std::ssize(positions));
        return;
    }
    std::ranges::stable_sort(entries, {}, [this](const Fetchable& entry) {
        const auto known = positions.find(entry.GetId());
        const bool isNew = known == positions.end();
        return isNew ? entry.GetTimestamp() : known->second;   // timestamps are higher than all positions, so new entries come last
    });
}

}  // namespace Corvex::Zuzivaz
