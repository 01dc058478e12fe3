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

// Returns how large the gift box of a bundle looks, from 0 to 2. The bundle's id ends with its size.
int GetBoxPicture(const std::string& bundleId) {
    if (bundleId.ends_with("Huge")) return 2;
    return bundleId.ends_with("Big") ? 1 : 0;
}

// The game repeats a call if it got no answer. Returns the gift box that the club has already got for this purchase, or null.
const ClubGiftBox* FindBoxOfEarlierCall(const BackendCall& call, const std::string& giftId, const std::string& purchaseId) {
    constexpr std::int64_t maxTimeUntilRepetition = 10 * second;
    const std::int64_t now = GetServerTime();
    const auto isFromEarlierCall = [&](const ClubGiftBox& box) {
        if (box.gifter.id != call.accountId || box.bundle.id != giftId) return false;
        // Older versions of the game send no id. Then the same purchase within a few seconds is a repeated call.
        if (purchaseId.empty()) return box.timestamp + maxTimeUntilRepetition > now;
        // The id of a box begins with the id of its purchase.
        return box.id.starts_with(purchaseId) && box.availableUntilTimestamp > now;
    };
    const auto& boxesOfRealPlayers = GetDeeds(call).boxes;
    const auto box = std::ranges::find_if(boxesOfRealPlayers, isFromEarlierCall);
    return box != boxesOfRealPlayers.end() ? &*box : nullptr;
}

// Returns the id for a new gift box. It begins with the id of the purchase, so that FindBoxOfEarlierCall() finds the box. The rest
// makes it unique: if the game never got an answer, the player's next purchase has the same id, even after the box has expired.
std::string MakeBoxId(const std::string& purchaseId) { return purchaseId + Engine::Random::MakeGuid(); }

// Some bundles contain a gift box for the other members of the player's club. Adds this box to the club, and returns it.
ClubGiftBox GiveToClub(const BackendCall& call, const Corvex::Bundle& bundle) {
    struct Parameters {
        std::string purchaseId;
    };
    const auto gift = GetDocument().GetBundleById(bundle.clubBundleId);
    if (!gift) Refuse(ErrorCodes::clubBundleIsInvalid, "The bundle for the club doesn't exist");
    if (call.account.clubId.empty()) Refuse(ErrorCodes::clubNotFound, "The player isn't in a club");
    const LiveClub club(call.state, call.account.clubId);
    const std::string purchaseId = call.Read<Parameters>().purchaseId;
    if (const ClubGiftBox* earlierBox = FindBoxOfEarlierCall(call, gift->id, purchaseId)) return *earlierBox;

    const std::int64_t now = GetServerTime();
    ClubGiftBox box{.timestamp = now,
                    .id = MakeBoxId(purchaseId),
                    .spriteId = GetBoxPicture(bundle.id),
                    .bundle = *gift,
                    .gifter = {.id = call.accountId, .name = FindProfileName(call.state, call.accountId)},
                    .availableUntilTimestamp = now + week};
    for (const ClubMember* member : club.GetRoster().GetMembers(now)) {
        if (member->id == call.accountId) {
            box.gifter.memberState = member->state;
        } else {
            box.allowedClaimers[member->id] = false;   // this member can open the box, and hasn't done so yet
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
