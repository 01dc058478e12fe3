#include <algorithm>

#include "engine/core/Random.h"
#include "services/ServerClock.h"
#include "services/backend/Backend.h"
#include "services/backend/BackendContent.h"
#include "services/backend/ClubCalls.h"
#include "services/backend/Letters.h"

// Gifts and letters in the player's inbox. The game gives the player a gift at once, and redeems the gift's code at the
// backend later, if necessary with retries.
namespace Services {
namespace {

using Engine::Json;

using GiftPlan = BackendContent::GiftPlan;

// Returns true if the player gets the gift now. If the clock was set back, so that the account was created in the
// future, the account is treated as new.
bool IsDue(const GiftPlan& plan, const BackendCall& call) {
    const std::chrono::milliseconds age(std::max<std::int64_t>(0, GetServerTime() - call.account.createdAt));
    const auto isSuitable = [&](const auto& login) {
        return login.second == call.accountId && login.first.starts_with(*plan.login);
    };
    return age >= std::chrono::days(plan.afterDays) && (!plan.login || std::ranges::any_of(call.state.logins, isSuitable));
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
            AddLettersFromFriends(call.account, login.substr(GetFacebookLogin("").size()));
        }
    }
    CollectRewards(call);
    for (const Account::Letter& letter : call.account.letters) {
        const bool isHere = letter.deliveredAt <= GetServerTime() && !letter.isRedeemed;
        if (!isHere || std::ranges::find(excluded, letter.redeemCode) != excluded.end()) continue;
        requests.push_back(letter.request);
        requests.back()["redeemCode"] = letter.redeemCode;
    }
    // The game shows the inbox in this order. Club messages come first, so that they aren't hidden below many lives.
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
