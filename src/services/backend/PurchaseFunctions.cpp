#include <algorithm>

#include "engine/core/Random.h"
#include "game/backend/records/PurchaseResult.h"
#include "game/config/GameConfigurationWrapper.h"
#include "services/Durations.h"
#include "services/ServerClock.h"
#include "services/backend/ClubCalls.h"
#include "services/backend/Players.h"

// Purchases for shells. Only the game knows how many shells the player has. The game takes the price when it grants the bundle,
// so players lose nothing if the backend's answer gets lost.
namespace Services {
namespace {

using Corvex::ErrorCodes;
using Corvex::Clubs::ClubGiftBox;
using Engine::Json;

// Some bundles contain a gift box for the other members of the player's club. Adds this box to the club, and returns it. The box
// gets the id of the purchase. If the game repeats the call, because it got no answer, the club doesn't get a second box.
ClubGiftBox GiveToClub(const BackendCall& call, const Corvex::Bundle& bundle) {
    constexpr std::int64_t callAgainTime = 10 * second;
    struct Parameters {
        std::string purchaseId;
    };
    const auto gift = GetDocument().GetBundleById(bundle.clubBundleId);
    if (!gift) Refuse(ErrorCodes::clubBundleIsInvalid, "The bundle for the club doesn't exist");
    if (call.account.clubId.empty()) Refuse(ErrorCodes::clubNotFound, "The player isn't in a club");
    const LiveClub club(call.state, call.account.clubId);
    const std::int64_t now = GetServerTime();
    auto& boxes = GetDeeds(call).boxes;
    const std::string purchaseId = call.Read<Parameters>().purchaseId;
    const auto isFromEarlierCall = [&](const ClubGiftBox& box) {
        if (box.gifter.id != call.accountId || box.bundle.id != gift->id) return false;
        if (purchaseId.empty()) return box.timestamp + callAgainTime > now;   // older versions of the game send no id
        return box.id == purchaseId && box.availableUntilTimestamp > now;
    };
    const auto earlierBox = std::ranges::find_if(boxes, isFromEarlierCall);
    if (earlierBox != boxes.end()) return *earlierBox;

    // Each box in the club needs an id of its own. The purchase id comes from the device, so it can also be the id of a box that
    // has expired, or that another member has given.
    const bool canUsePurchaseId =
        !purchaseId.empty() && std::ranges::count(club.GetGiftBoxes(), purchaseId, &ClubGiftBox::id) == 0;
    constexpr const char* sizes[] = {"Medium", "Big", "Huge"};
    const auto size = std::ranges::find_if(sizes, [&](const char* name) { return bundle.id.ends_with(name); });
    ClubGiftBox box{.timestamp = now,
                    .id = canUsePurchaseId ? purchaseId : Engine::Random::MakeGuid(),
                    .spriteId = size != std::end(sizes) ? static_cast<int>(size - sizes) : 0,
                    .bundle = *gift,
                    .gifter = {.id = call.accountId, .name = FindProfileName(call.state, call.accountId)},
                    .availableUntilTimestamp = now + week};
    for (const ClubMember* member : club.GetRoster().GetMembers(now)) {
        if (member->id == call.accountId) {
            box.gifter.memberState = member->state;
        } else {
            box.allowedClaimers[member->id] = false;
        }
    }
    boxes.push_back(box);
    return box;
}

const BackendFunction buyWithVC("BuyWithVC", [](BackendCall& call) -> Json {
    const std::string productId = Engine::ReadText(call.parameters.at("productId"));
    const Corvex::Product* product = GetDocument().GetProductById(productId);
    const auto bundle = GetDocument().GetBundleByProductId(productId);
    if (!product || !bundle) Refuse(ErrorCodes::genericPurchaseError, "There is no such product");
    if (product->price.shells <= 0) Refuse(ErrorCodes::nullPrice, "The product isn't sold for shells");
    Corvex::PurchaseResult result{.bundle = *bundle};
    if (!bundle->clubBundleId.empty()) result.giftBox = GiveToClub(call, *bundle);
    return Engine::ToJson(result);
});

}  // namespace
}  // namespace Services
