#include <algorithm>

#include "engine/core/Random.h"
#include "services/Durations.h"
#include "services/ServerClock.h"
#include "services/backend/BackendContent.h"
#include "services/backend/ClubCalls.h"
#include "services/backend/Players.h"

// Hearts, rewards, gift boxes and chat messages in clubs.
namespace Services {

using namespace Corvex::Clubs;

namespace {

using Corvex::ErrorCodes;
using Engine::Json;
using Engine::ToJson;

constexpr std::int64_t callAgainTime = minute;   // if the player repeats a request within this time, it is treated as a retry
constexpr std::int64_t keptTime = 14 * day;

// A player has asked the members of their club for hearts (lives). Makes the letter that brings one of them to the player's inbox.
// `help` says which member sends the heart, and when it arrives. This can be in the future, because the letters of invented members
// are made as soon as the player asks.
Account::Letter MakeHeartLetter(const BackendState& state, const std::string& requestId, const ClubDeeds::Deed& help) {
    const std::string code = Engine::Random::MakeGuid();
    return {.id = code,
            .redeemCode = code,
            .deliveredAt = help.at,
            .request = {{"type", "Donation"},
                        {"contributorId", help.by},
                        {"contributorName", FindProfileName(state, help.by)},
                        {"donationRequestId", requestId},
                        {"descriptionLocTag", "inbox_club_heart"},
                        {"bundle", {{"id", "clubHeart"}, {"goods", {{"Heart", 1}}}}}}};
}

// Asks the members of the caller's club for hearts, which players can do every four hours. Decides at once who will help and when.
const BackendFunction requestDonation("ClubsApiRequestDonation", [](BackendCall& call) -> Json {
    const LiveClub club = GetOwnClub(call);
    const std::int64_t now = GetServerTime();
    auto& requests = GetDeeds(call).requests;
    ClubDonationRequestResponse response{.timeUntilRequestAvailable = heartRequestPause};
    const auto last = std::find_if(requests.rbegin(), requests.rend(), [&](const auto& each) { return each.by == call.accountId; });
    const std::int64_t pauseLeft = last != requests.rend() ? last->at + heartRequestPause - now : 0;
    const bool mustWait = 0 < pauseLeft && pauseLeft <= heartRequestPause;   // more is left if the device's clock was set back
    if (mustWait) {
        response.timeUntilRequestAvailable = pauseLeft;
        const bool isCallAgain = last->at + callAgainTime > now;
        if (isCallAgain) {
            response.donationRequest = ToRecord(*last, now);
        } else {
            response.error =
                HandledError(ErrorCodes::recentDonationRequestMade, "The player has asked for hearts too recently").ToJson();
        }
        return ToJson(response);
    }
    ClubDeeds::HeartRequest request{.id = Engine::Random::MakeGuid(), .by = call.accountId, .at = now};
    request.helpers = PlanHelpers(club.GetNature(), club.GetRoster(), club.GetNature().dice["player's hearts"][now],
                                  call.accountId, now, /*isRealPlayer=*/true);
    for (const auto& help : request.helpers) call.account.letters.push_back(MakeHeartLetter(call.state, request.id, help));
    response.donationRequest = ToRecord(request, now);
    requests.push_back(std::move(request));
    return ToJson(response);
});

// Sends a heart to a member who has asked for hearts.
const BackendFunction handleDonationRequest("ClubsApiHandleDonationRequest", [](BackendCall& call) -> Json {
    const LiveClub club = GetOwnClub(call);
    ClubDeeds& deeds = GetDeeds(call);
    const std::int64_t now = GetServerTime();
    const std::string id = Engine::ReadText(call.parameters.at("requestId"));
    const auto requests = club.GetHeartRequests(now - keptTime);
    const auto request = std::ranges::find(requests, id, &ClubDeeds::HeartRequest::id);
    if (request == requests.end()) Refuse(ErrorCodes::invalidDonationId, "There is no such request for hearts");
    if (request->by == call.accountId) Refuse(ErrorCodes::cantContributeToOwnRequest, "Players can't answer their own request");
    if (IsDoneAlready(call, deeds.helps, id)) return nullptr;
    if (!club.GetRoster().FindMember(request->by)) Refuse(ErrorCodes::donationRequesterLeft, "The requester has left the club");
    if (request->at + heartRequestLife <= now) Refuse(ErrorCodes::donationExpired, "The request has expired");
    if (std::ssize(request->helpers) >= maxHelpers) Refuse(ErrorCodes::donationCompleted, "The request already has all hearts");
    const ClubDeeds::Deed help{.about = id, .by = call.accountId, .at = now};
    const auto own = std::ranges::find(deeds.requests, id, &ClubDeeds::HeartRequest::id);
    const bool isByRealPlayer = own != deeds.requests.end();
    if (isByRealPlayer) {
        own->helpers.push_back(help);
        call.state.accounts[own->by].letters.push_back(MakeHeartLetter(call.state, id, help));
    }
    deeds.helps.push_back(help);
    return nullptr;
});

// Rewards the best player or donator of a week. They find the gold in their inbox: see CollectRewards().
const BackendFunction handleWeeklyContribution("ClubsApiHandleWeeklyContribution", [](BackendCall& call) -> Json {
    const LiveClub club = GetOwnClub(call);
    ClubDeeds& deeds = GetDeeds(call);
    const std::string id = Engine::ReadText(call.parameters.at("requestId"));
    const auto type = Engine::FindEnumValue<ClubWeeklyStatsUserType>(Engine::ReadText(call.parameters.at("userType")));
    const auto posts = club.GetWeeklyStats(call.accountId);
    if (posts.empty()) Refuse(ErrorCodes::noWeeklyStats, "There are no weekly stats yet");
    const auto post = std::ranges::find(posts, id, &ClubWeeklyStats::messageId);
    if (post == posts.end() || !type) Refuse(ErrorCodes::invalidWeeklyStatId, "There are no such weekly stats");
    const std::string& best = *type == ClubWeeklyStatsUserType::topPlayer ? post->topPlayer.id : post->topDonator.id;
    const std::string about = fmt::format("{} {}", id, static_cast<int>(*type));
    if (best == call.accountId) Refuse(ErrorCodes::cantContributeToOwnWeeklyStat, "Players can't reward themselves");
    if (IsDoneAlready(call, deeds.rewards, about)) return nullptr;
    if (post->expired) Refuse(ErrorCodes::weeklyStatExpired, "The weekly stats have expired");
    if (!club.GetRoster().FindMember(best)) Refuse(ErrorCodes::weeklyStatRequesterLeft, "The best player has left the club");
    deeds.rewards.push_back({.about = about, .by = call.accountId, .at = GetServerTime()});
    return nullptr;
});

const BackendFunction claimGiftBox("ClubsApiClaimGiftBox", [](BackendCall& call) -> Json {
    const LiveClub club = GetOwnClub(call);
    const std::string id = Engine::ReadText(call.parameters.at("giftBoxUUID"));
    auto boxes = club.GetGiftBoxes();
    const auto box = std::ranges::find(boxes, id, &ClubGiftBox::id);
    if (boxes.empty()) Refuse(ErrorCodes::noGiftBoxes, "There are no gift boxes");
    if (box == boxes.end()) Refuse(ErrorCodes::invalidGiftBoxId, "There is no such gift box");
    if (box->gifter.id == call.accountId) Refuse(ErrorCodes::cantClaimOwnGiftBox, "Players can't claim their own gift box");
    if (!box->allowedClaimers.contains(call.accountId))
        Refuse(ErrorCodes::notAllowedToClaimGiftBox, "The gift box is older than the membership");
    box->allowedClaimers[call.accountId] = true;
    ClubDeeds& deeds = GetDeeds(call);
    if (IsDoneAlready(call, deeds.claims, id)) return ToJson(*box);
    const std::int64_t now = GetServerTime();
    if (box->availableUntilTimestamp <= now) Refuse(ErrorCodes::expiredGiftBoxId, "The gift box has expired");
    deeds.claims.push_back({.about = id, .by = call.accountId, .at = now});
    return ToJson(*box);
});

// --- The chat

const BackendFunction pushChatMessage("ClubsApiPushChatMessage", [](BackendCall& call) -> Json {
    constexpr int maxLength = 500;
    const LiveClub club = GetOwnClub(call);
    ClubDeeds& deeds = GetDeeds(call);
    const std::string text = ReadCleanText(call.parameters.at("message"), maxLength);
    if (text.empty()) Refuse(ErrorCodes::messageNotAString, "The message is empty");
    const std::int64_t now = GetServerTime();
    const auto own = std::find_if(deeds.messages.rbegin(), deeds.messages.rend(),
                                  [&](const auto& each) { return each.by == call.accountId; });
    const bool isCallAgain = own != deeds.messages.rend() && own->text == text && own->at + callAgainTime > now;
    if (!isCallAgain) {
        ClubDeeds::Message message{.id = Engine::Random::MakeGuid(),
                                   .by = call.accountId,
                                   .text = text,
                                   .at = now,
                                   .answer = FindOccasion(text)};
        // Choose the answer that members haven't used for the longest time.
        const int count = static_cast<int>(std::ssize(BackendContent::Get().GetExchanges(message.answer)));
        const int first = club.GetNature().dice["answers"][now].Below(count);
        std::vector<std::int64_t> lastUses(count);
        for (const auto& each : deeds.messages) {
            if (each.answer == message.answer && each.exchange >= 0 && each.exchange < count) lastUses[each.exchange] = each.at;
        }
        std::ranges::rotate(lastUses, lastUses.begin() + first);
        if (count > 0)
            message.exchange = static_cast<int>(std::ranges::min_element(lastUses) - lastUses.begin() + first) % count;
        if (message.answer == Occasion::remark && club.GetNature().dice["mood"][now].Happens(0.4))
            message.exchange = -1;   // nobody answers
        deeds.messages.push_back(std::move(message));
    }
    const ClubDeeds::Message& said = isCallAgain ? *own : deeds.messages.back();
    return ToJson(ClubChatMessage{.messageId = said.id,
                                  .ownerId = said.by,
                                  .timestamp = said.at,
                                  .message = said.text,
                                  .ownerType = ClubChatMessageOwnerType::user});
});

const BackendFunction flagChatMessage("ClubsApiFlagChatMessage", [](BackendCall& call) -> Json {
    const auto messages = GetOwnClub(call).GetPrivateProfile(call.accountId).chatMessages;
    const std::string id = Engine::ReadText(call.parameters.at("messageId"));
    const auto message = std::ranges::find(messages, id, &ClubChatMessage::messageId);
    if (message == messages.end()) Refuse(ErrorCodes::invalidMessageId, "There is no such message");
    if (message->ownerType != ClubChatMessageOwnerType::user)
        Refuse(ErrorCodes::onlyUserMessagesCanBeFlagged, "Only messages of players can be flagged");
    if (message->ownerId == call.accountId) Refuse(ErrorCodes::cantFlagOwnMessages, "Players can't flag their own messages");
    ClubDeeds& deeds = GetDeeds(call);
    if (IsDoneAlready(call, deeds.flags, id)) return nullptr;
    deeds.flags.push_back({.about = id, .by = call.accountId, .at = GetServerTime()});
    return nullptr;
});

}  // namespace
}  // namespace Services
