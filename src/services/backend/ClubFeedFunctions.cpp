#include <algorithm>

#include "engine/core/Random.h"
#include "game/foundation/extensions/Deadline.h"
#include "services/Durations.h"
#include "services/ServerClock.h"
#include "services/backend/BackendContent.h"
#include "services/backend/ClubCalls.h"
#include "services/backend/Players.h"

// What members do for each other, and say.
namespace Services {

using namespace Corvex::Clubs;

namespace {

using Corvex::ErrorCodes;
using Engine::Json;
using Engine::ToJson;

constexpr std::int64_t callAgainTime = minute;   // in which the same wish is one that was not heard
constexpr std::int64_t keptTime = 14 * day;

std::string GetLetterId(const std::string& requestId, std::size_t number) {
    return fmt::format("donation {} {}", requestId, number);
}

// A heart for who has asked, once its sender has found the request.
Account::Letter MakeHeartLetter(const BackendState& state, const std::string& requestId, std::size_t number,
                                const ClubDeeds::Deed& help) {
    return {.id = GetLetterId(requestId, number),
            .redeemCode = Engine::Random::MakeGuid(),
            .from = help.at,
            .request = {{"type", "Donation"},
                        {"contributorId", help.by},
                        {"contributorName", FindProfileName(state, help.by)},
                        {"donationRequestId", requestId},
                        {"descriptionLocTag", "inbox_club_heart"},
                        {"bundle", {{"id", "clubHeart"}, {"goods", {{"Heart", 1}}}}}}};
}

ClubDonationRequest ToRecord(const ClubDeeds::HeartRequest& request, std::int64_t now) {
    ClubDonationRequest record{.requestId = request.id,
                               .cognitoId = request.by,
                               .requestTimestamp = request.at,
                               .maxContributions = mostHelpers,
                               .expired = request.at + heartRequestLife <= now};
    for (const auto& help : request.helpers) {
        if (help.at <= now) record.contributions.push_back(help.by);
    }
    return record;
}

const BackendFunction requestDonation("ClubsApiRequestDonation", [](BackendCall& call) -> Json {
    const LiveClub club = GetOwnClub(call);
    const std::int64_t now = GetServerTime();
    ClubDonationRequestResponse response{.timeUntilRequestAvailable = heartRequestPause};
    std::int64_t last = 0;
    for (const auto& [id, deeds] : call.state.clubs) {   // another club doesn't help earlier
        for (const auto& request : deeds.requests) {
            const std::chrono::milliseconds length(heartRequestPause);
            const Corvex::Deadline pause(Engine::UtcTime(std::chrono::milliseconds(request.at)) + length, length);
            if (request.by != call.accountId || pause.HasPassed() || request.at <= last) continue;
            last = request.at;
            response.donationRequest = ToRecord(request, now);
        }
    }
    if (last > 0) {
        response.timeUntilRequestAvailable = last + heartRequestPause - now;
        if (last + callAgainTime > now) return ToJson(response);
        response.donationRequest.reset();
        response.error = HandledError(ErrorCodes::recentDonationRequestMade, "He has asked lately").ToJson();
        return ToJson(response);
    }
    ClubDeeds::HeartRequest request{.id = Engine::Random::MakeGuid(), .by = call.accountId, .at = now};
    request.helpers = PlanHelpers(club.GetNature(), club.GetRoster(), club.GetNature().dice["player's hearts"][now],
                                  call.accountId, now, true);
    for (std::size_t i = 0; i < request.helpers.size(); ++i) {
        call.account.letters.push_back(MakeHeartLetter(call.state, request.id, i, request.helpers[i]));
    }
    response.donationRequest = ToRecord(request, now);
    GetDeeds(call).requests.push_back(std::move(request));
    return ToJson(response);
});

const BackendFunction handleDonationRequest("ClubsApiHandleDonationRequest", [](BackendCall& call) -> Json {
    const LiveClub club = GetOwnClub(call);
    ClubDeeds& deeds = GetDeeds(call);
    const std::int64_t now = GetServerTime();
    const std::string id = Engine::ReadText(call.parameters.at("requestId"));
    const auto requests = club.GetHeartRequests(now - keptTime);
    const auto request = std::ranges::find(requests, id, &ClubDeeds::HeartRequest::id);
    if (request == requests.end()) Refuse(ErrorCodes::invalidDonationId, "Nobody asks so");
    if (request->by == call.accountId) Refuse(ErrorCodes::cantContributeToOwnRequest, "That would be too easy");
    if (IsDoneAlready(call, deeds.helps, id, ErrorCodes::alreadyContributedToDonation)) return nullptr;
    if (!club.GetRoster().FindMember(request->by)) Refuse(ErrorCodes::donationRequesterLeft, "Who asked has left");
    if (request->at + heartRequestLife <= now) Refuse(ErrorCodes::donationExpired, "That was long ago");
    if (std::ssize(request->helpers) >= mostHelpers) Refuse(ErrorCodes::donationCompleted, "Others have helped");
    const ClubDeeds::Deed help{.about = id, .by = call.accountId, .at = now, .device = call.identity};
    const auto own = std::ranges::find(deeds.requests, id, &ClubDeeds::HeartRequest::id);
    if (own != deeds.requests.end()) {   // of a player: somebody who would have helped later needn't any more
        auto& helpers = own->helpers;
        const auto next = std::ranges::find_if(helpers, [=](const auto& each) { return each.at > now; });
        const auto place = static_cast<std::size_t>(next - helpers.begin());
        auto& letters = call.state.accounts[own->by].letters;
        std::erase_if(letters, [&](const auto& letter) { return letter.id == GetLetterId(id, place); });
        letters.push_back(MakeHeartLetter(call.state, id, place, help));
        if (next != helpers.end()) {
            *next = help;
        } else {
            helpers.push_back(help);
        }
    }
    deeds.helps.push_back(help);
    return nullptr;
});

const BackendFunction handleWeeklyContribution("ClubsApiHandleWeeklyContribution", [](BackendCall& call) -> Json {
    const LiveClub club = GetOwnClub(call);
    ClubDeeds& deeds = GetDeeds(call);
    const std::string id = Engine::ReadText(call.parameters.at("requestId"));
    const auto type = Engine::FindEnumValue<ClubWeeklyStatsUserType>(Engine::ReadText(call.parameters.at("userType")));
    const auto posts = club.GetWeeklyStats(call.accountId);
    if (posts.empty()) Refuse(ErrorCodes::noWeeklyStats, "There are none yet");
    const auto post = std::ranges::find(posts, id, &ClubWeeklyStats::messageId);
    if (post == posts.end() || !type) Refuse(ErrorCodes::invalidWeeklyStatId, "There is no such post");
    const std::string& best = *type == ClubWeeklyStatsUserType::topPlayer ? post->topPlayer.id : post->topDonator.id;
    const std::string about = fmt::format("{} {}", id, static_cast<int>(*type));
    if (best == call.accountId) Refuse(ErrorCodes::cantContributeToOwnWeeklyStat, "That would be too easy");
    if (IsDoneAlready(call, deeds.rewards, about, ErrorCodes::alreadyContributedToWeeklyStat)) return nullptr;
    if (post->expired) Refuse(ErrorCodes::weeklyStatExpired, "That week is over");
    if (!club.GetRoster().FindMember(best)) Refuse(ErrorCodes::weeklyStatRequesterLeft, "Who was best has left");
    deeds.rewards.push_back(
        {.about = about, .by = call.accountId, .at = GetServerTime(), .device = call.identity});
    return nullptr;
});

const BackendFunction claimGiftBox("ClubsApiClaimGiftBox", [](BackendCall& call) -> Json {
    const LiveClub club = GetOwnClub(call);
    const std::string id = Engine::ReadText(call.parameters.at("giftBoxUUID"));
    auto boxes = club.GetGiftBoxes();
    const auto box = std::ranges::find(boxes, id, &ClubGiftBox::id);
    if (boxes.empty()) Refuse(ErrorCodes::noGiftBoxes, "There are none");
    if (box == boxes.end()) Refuse(ErrorCodes::invalidGiftBoxId, "There is no such box");
    if (box->gifter.id == call.accountId) Refuse(ErrorCodes::cantClaimOwnGiftBox, "It is for the others");
    if (!box->allowedClaimers.contains(call.accountId))
        Refuse(ErrorCodes::notAllowedToClaimGiftBox, "It came before him");
    box->allowedClaimers[call.accountId] = true;
    ClubDeeds& deeds = GetDeeds(call);
    if (IsDoneAlready(call, deeds.claims, id, ErrorCodes::giftBoxAlreadyClaimed)) return ToJson(*box);
    const std::int64_t now = GetServerTime();
    if (box->availableUntilTimestamp <= now) Refuse(ErrorCodes::expiredGiftBoxId, "It is gone");
    deeds.claims.push_back({.about = id, .by = call.accountId, .at = now, .device = call.identity});
    return ToJson(*box);
});

// --- The chat

const BackendFunction pushChatMessage("ClubsApiPushChatMessage", [](BackendCall& call) -> Json {
    constexpr int longestMessage = 500;
    const LiveClub club = GetOwnClub(call);
    ClubDeeds& deeds = GetDeeds(call);
    const std::string text = ReadCleanText(call.parameters.at("message"), longestMessage);
    if (text.empty()) Refuse(ErrorCodes::messageNotAString, "He says nothing");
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
        // They answer in the words that they haven't used for longest, and not each time.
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
            message.exchange = -1;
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
        Refuse(ErrorCodes::onlyUserMessagesCanBeFlagged, "Nobody said it");
    if (message->ownerId == call.accountId) Refuse(ErrorCodes::cantFlagOwnMessages, "It is his own");
    ClubDeeds& deeds = GetDeeds(call);
    if (IsDoneAlready(call, deeds.flags, id, ErrorCodes::messageAlreadyFlagged)) return nullptr;
    deeds.flags.push_back(
        {.about = id, .by = call.accountId, .at = GetServerTime(), .device = call.identity});
    return nullptr;
});

}  // namespace
}  // namespace Services
