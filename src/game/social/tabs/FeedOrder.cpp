#include "game/social/tabs/FeedOrder.h"

#include <algorithm>
#include <set>
#include <tuple>

#include "engine/core/Clock.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/foundation/logging/Assert.h"
#include "game/social/feed/OwedGoods.h"
#include "game/state/events/ClubSettings.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserSettings.h"

namespace Corvex::Zuzivaz {

using namespace Clubs;

namespace {

const std::string& GetMyId() { return GetConfiguration().myLinkedCognitoId; }
ClubSettings& GetClubs() { return GetPlayer().GetSettings().GetClubSettings(); }

bool IsComplete(const ClubDonationRequest& request) { return std::ssize(request.contributions) >= request.maxContributions; }

bool IsShown(const ClubDonationRequest& request) {
    const bool isOpen = !request.expired && !IsComplete(request);
    return (isOpen || OwedGoods::IsOwed("help:" + request.requestId)) && GetClubs().FindMember(request.cognitoId);
}

bool IsShown(const ClubWeeklyStats& stats) {
    return GetClubs().FindMember(stats.topDonator.id) || GetClubs().FindMember(stats.topPlayer.id);
}

bool IsShown(const ClubChatMessage& message) {
    if (message.ownerType == ClubChatMessageOwnerType::system) {
        return message.type == ClubSystemChatMessageType::info || GetConfiguration().ui.eocTournaments.show;
    }
    if (message.ownerType != ClubChatMessageOwnerType::user) return true;
    const auto* author = GetClubs().FindMember(message.ownerId);
    const bool isFlagged = message.flaggers.size() > 1 || std::ranges::any_of(message.flaggers, IsMe);
    return GetClubs().GetChatEnabled().GetValue() && !isFlagged && !(author && author->chatFlagCount > 2);
}

bool IsShown(const ClubGiftBox& box) {
    const bool isForMe = box.allowedClaimers.contains(GetMyId()) || IsMe(box.gifter.id);
    const bool isHidden = GetConfiguration().ui.eocTournaments.hideFriendshipBoxes && box.boxType == GiftBoxType::shellBox;
    return box.availableUntilTimestamp >= Engine::Clock::GetUnixMilliseconds() && isForMe && !isHidden;
}

int GetPriority(const Fetchable& record) {
    if (const auto request = record.As<ClubDonationRequest>()) {
        return !IsComplete(*request) && std::ranges::none_of(request->contributions, IsMe) ? 1 : 0;
    }
    if (const auto box = record.As<ClubGiftBox>()) {
        const auto mine = box->allowedClaimers.find(GetMyId());
        return mine != box->allowedClaimers.end() && !mine->second ? 2 : 0;
    }
    return 0;
}

}  // namespace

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

void FeedOrder::Sort(std::vector<Fetchable>& records) {
    // Entries from the first Sort() keep their positions, and new entries are sorted by their timestamps. All timestamps are
    // higher than the positions, so new entries come last.
    if (!sortedItems.empty()) {
        std::ranges::stable_sort(records, {}, [this](const Fetchable& record) {
            const auto place = sortedItems.find(record.GetId());
            return place == sortedItems.end() ? record.GetTimestamp() : place->second;
        });
        return;
    }
    std::ranges::stable_sort(records, {},
                             [](const Fetchable& record) { return std::tuple(GetPriority(record), record.GetTimestamp()); });
    for (const Fetchable& record : records) sortedItems.emplace(record.GetId(), std::ssize(sortedItems));
}

}  // namespace Corvex::Zuzivaz
