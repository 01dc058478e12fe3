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

// Returns how large the gift box of a bundle looks, from 0 to 2. The bundle's id ends with its size.
int GetBoxPicture(const std::string& bundleId) {
    if (bundleId.ends_with("Huge")) return 2;
    return bundleId.ends_with("Big") ? 1 : 0;
}

// When players buy certain bundles, their club gets a gift box. The game calls again if it got no answer, and then the club must
// not get a second box. Returns the box that it already has for this purchase, or null.
const ClubGiftBox* FindBoxOfEarlierCall(const BackendCall& call, const std::string& giftId, const std::string& purchaseId) {
    const std::int64_t now = GetServerTime();
    for (const ClubGiftBox& box : GetDeeds(call).boxes) {   // all boxes that real players have given to the club
        const bool isSameGift = box.gifter.id == call.accountId && box.bundle.id == giftId;
        if (!isSameGift) continue;
        if (purchaseId.empty()) {
            // Older versions of the game send no id. If they ask for the same gift within 10 seconds, it is a repeated call.
            const bool isRepeatedCall = box.timestamp + 10 * second > now;
            if (isRepeatedCall) return &box;
        } else {
            // The id of a box is the id of its purchase, followed by random letters: see MakeBoxId(). If the game never gets an
            // answer, the player's next purchase of this product has the same id. That can be much later, so an expired box doesn't
            // count.
            const bool hasPurchaseId = box.id.starts_with(purchaseId);
            const bool hasExpired = box.availableUntilTimestamp <= now;
            if (hasPurchaseId && !hasExpired) return &box;
        }
    }
    return nullptr;
}

// Returns the id for a new gift box. It begins with the id of the purchase, so that FindBoxOfEarlierCall() finds the box. The rest
// makes it unique: if the game never got an answer, the player's next purchase has the same id, even after the box has expired.
std::string MakeBoxId(const std::string& purchaseId) { return purchaseId + Engine::Random::MakeGuid(); }

// The player has bought a bundle that also contains a gift for their club. Puts the gift into a box, which each of the other
// members can open once within a week. Returns the box.
ClubGiftBox GiveToClub(const BackendCall& call, const Corvex::Bundle& bundle) {
    struct Parameters {
        std::string purchaseId;
    };
    const auto gift = GetDocument().GetBundleById(bundle.clubBundleId);
    if (!gift) Refuse(ErrorCodes::clubBundleIsInvalid, "The bundle for the club doesn't exist");
    if (call.account.clubId.empty()) Refuse(ErrorCodes::clubNotFound, "The player isn't in a club");
    const LiveClub club(call.state, call.account.clubId);
    const std::string purchaseId = call.Read<Parameters>().purchaseId;
    const ClubGiftBox* existingBox = FindBoxOfEarlierCall(call, gift->id, purchaseId);
    if (existingBox) return *existingBox;   // the game has repeated the call, because it got no answer

    const std::int64_t now = GetServerTime();
    ClubGiftBox box{.timestamp = now,
                    .id = MakeBoxId(purchaseId),
                    .spriteId = GetBoxPicture(bundle.id),
                    .bundle = *gift,
                    .gifter = {.id = call.accountId, .name = FindProfileName(call.state, call.accountId)},
                    .availableUntilTimestamp = now + week};
    for (const ClubMember* member : club.GetRoster().GetMembers(now)) {
        const bool isBuyer = member->id == call.accountId;
        if (isBuyer) {
            box.gifter.memberState = member->state;   // for example the leader
        } else {
            box.allowedClaimers[member->id] = /*hasOpened=*/false;
        }
    }
    GetDeeds(call).boxes.push_back(box);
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
