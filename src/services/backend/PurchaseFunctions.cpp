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

// The player has bought a bundle that also contains a gift for their club. Puts the gift into a box, which each of the other
// members can open once within a week. Returns the box.
ClubGiftBox GiveToClub(const BackendCall& call, const Corvex::Bundle& bundle) {
    const auto gift = GetDocument().GetBundleById(bundle.clubBundleId);
    if (!gift) Refuse(ErrorCodes::clubBundleIsInvalid, "The bundle for the club doesn't exist");
    if (call.account.clubId.empty()) Refuse(ErrorCodes::clubNotFound, "The player isn't in a club");
    const LiveClub club(call.state, call.account.clubId);
    const std::int64_t now = GetServerTime();
    ClubGiftBox box{.timestamp = now,
                    .id = Engine::Random::MakeGuid(),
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
