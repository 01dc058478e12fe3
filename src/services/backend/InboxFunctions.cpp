#include <algorithm>

#include "engine/core/Clock.h"
#include "engine/core/Random.h"
#include "services/backend/Backend.h"
#include "services/backend/BackendContent.h"

// Gifts that wait for the player. The device grants them at once and redeems their codes later, as often as it takes.
namespace Services {
namespace {

using Engine::Json;

using GiftPlan = BackendContent::GiftPlan;

bool IsDue(const GiftPlan& plan, const Account& account) {
    const std::chrono::milliseconds age(Engine::Clock::GetUnixMilliseconds() - account.createdAt);
    return age >= std::chrono::days(plan.afterDays);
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
        if (!IsDue(plan, call.account)) continue;
        const Account::Gift& gift = GetGift(call.account, plan.id);
        if (gift.isRedeemed || std::ranges::find(excluded, gift.redeemCode) != excluded.end()) continue;
        requests.push_back({{"type", "Support"},
                            {"redeemCode", gift.redeemCode},
                            {"bundle", Engine::ToJson(plan.bundle, Engine::JsonFields::WithoutDefaults)},
                            {"descriptionLocTag", plan.descriptionLocTag},
                            {"giftId", plan.giftId}});
    }
    return {{"unclaimedRequests", std::move(requests)}};
});

const BackendFunction redeemGiftCodes("RedeemGiftCodes", [](BackendCall& call) -> Json {
    struct Parameters {
        std::vector<std::string> giftCodes;
    };
    const auto codes = call.Read<Parameters>().giftCodes;
    int known = 0;
    for (Account::Gift& gift : call.account.gifts) {
        if (std::ranges::find(codes, gift.redeemCode) == codes.end()) continue;
        gift.isRedeemed = true;
        ++known;
    }
    if (known == 0) throw HandledError(Corvex::ErrorCodes::invalidGiftCodes, "The player has no such gifts");
    return nullptr;
});

}  // namespace
}  // namespace Services
