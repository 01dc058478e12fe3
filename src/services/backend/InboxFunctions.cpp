#include <algorithm>

#include "engine/core/Random.h"
#include "services/ServerClock.h"
#include "services/backend/Backend.h"
#include "services/backend/BackendContent.h"
#include "services/backend/ClubCalls.h"
#include "services/backend/Letters.h"

// Gifts that wait for the player. The device grants them at once and redeems their codes later, as often as it takes.
namespace Services {
namespace {

using Engine::Json;

using GiftPlan = BackendContent::GiftPlan;

// Where a clock was put back, an account is from days to come: it is new then.
bool IsDue(const GiftPlan& plan, const BackendCall& call) {
    const std::chrono::milliseconds age(std::max<std::int64_t>(0, GetServerTime() - call.account.createdAt));
    const auto isMine = [&](const auto& login) { return login.second == call.accountId; };
    return age >= std::chrono::days(plan.afterDays) && (!plan.needsLogin || std::ranges::any_of(call.state.logins, isMine));
}

Account::Gift& GetGift(Account& account, const std::string& id) {
    const auto found = std::ranges::find(account.gifts, id, &Account::Gift::id);
    return found != account.gifts.end() ? *found : account.gifts.emplace_back(id, Engine::Random::MakeGuid());
}

const BackendFunction getInbox("GetInbox", [](BackendCall& call) -> Json {
    struct Parameters {
        std::vector<std::string> excludedCodes;
    };
    const auto excluded = call.Read<Parameters>().excludedCodes;
    Json requests = Json::array();
    for (const GiftPlan& plan : BackendContent::Get().gifts) {
        if (!IsDue(plan, call)) continue;
        const Account::Gift& gift = GetGift(call.account, plan.id);
        if (gift.isRedeemed || std::ranges::find(excluded, gift.redeemCode) != excluded.end()) continue;
        requests.push_back({{"type", plan.type},
                            {"redeemCode", gift.redeemCode},
                            {"bundle", Engine::ToJson(plan.bundle, Engine::JsonFields::WithoutDefaults)},
                            {"descriptionLocTag", plan.descriptionLocTag},
                            {"giftId", plan.giftId}});
    }
    for (const auto& [login, accountId] : call.state.logins) {
        if (accountId == call.accountId && login.starts_with(GetFacebookLogin(""))) {
            LetFriendsWrite(call.account, login.substr(GetFacebookLogin("").size()));
        }
    }
    CollectRewards(call);
    for (Account::Letter& letter : call.account.letters) {
        letter.hasArrived |= letter.from <= GetServerTime();
        const bool isHere = letter.hasArrived && !letter.isRedeemed;
        if (!isHere || std::ranges::find(excluded, letter.redeemCode) != excluded.end()) continue;
        requests.push_back(letter.request);
        requests.back()["redeemCode"] = letter.redeemCode;
    }
    // The inbox keeps this order, and what a club has to say would be lost below ten lives.
    std::stable_partition(requests.begin(), requests.end(), [](const Json& each) { return each["type"] == "ClubMessage"; });
    return {{"unclaimedRequests", std::move(requests)}};
});

const BackendFunction redeemGiftCodes("RedeemGiftCodes", [](BackendCall& call) -> Json {
    struct Parameters {
        std::vector<std::string> giftCodes;
    };
    const auto codes = call.Read<Parameters>().giftCodes;
    int known = 0;
    const auto redeem = [&](auto& waiting) {
        for (auto& each : waiting) {
            if (std::ranges::find(codes, each.redeemCode) == codes.end()) continue;
            each.isRedeemed = true;
            ++known;
        }
    };
    redeem(call.account.gifts);
    redeem(call.account.letters);
    if (known == 0) throw HandledError(Corvex::ErrorCodes::invalidGiftCodes, "The player has no such gifts");
    return nullptr;
});

}  // namespace
}  // namespace Services
