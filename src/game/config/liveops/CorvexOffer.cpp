#include "game/config/liveops/CorvexOffer.h"

#include <algorithm>
#include <cmath>

#include "engine/core/Enum.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/foundation/extensions/GenericEnumerableExtensions.h"
#include "game/foundation/logging/Assert.h"

namespace Corvex {

using Extension::GenericEnumerableExtensions;

namespace {

struct Candidate {
    Bundle bundle;
    int tier;   // the bundle's price tier
};

// Returns the bundles that an offer can sell, from the cheapest to the most expensive. Leaves out bundles without a price.
std::vector<Candidate> FindCandidates(const std::vector<std::string>& bundleIds) {
    auto* document = FindConfiguration();   // never null here, because the offer is a part of it
    std::vector<Candidate> candidates;
    for (const std::string& bundleId : bundleIds) {
        auto bundle = document->GetBundleById(bundleId);
        const Product* product = bundle ? document->GetProductById(bundle->productId) : nullptr;
        if (!product) continue;
        const int tier = product->price.tier;
        const auto firstMoreExpensive = std::ranges::upper_bound(candidates, tier, {}, &Candidate::tier);
        candidates.insert(firstMoreExpensive, {std::move(*bundle), tier});
    }
    return candidates;
}

int FindNearest(const std::vector<Candidate>& candidates, int tier) {
    return GenericEnumerableExtensions::NearestIndexTo(candidates, [](const Candidate& of) { return of.tier; }, tier);
}

}  // namespace

// Other names for these labels in the configuration. Engine::FromName() finds this function by the type of its parameter.
std::map<std::string_view, OfferAppearance::BenefitLabelType> GetAliases(OfferAppearance::BenefitLabelType) {
    using enum OfferAppearance::BenefitLabelType;
    return {{"BonusPercent", BonusPercentage}, {"PercentOff", BonusPercentage}, {"SavePercent", BonusPercentage},
            {"FocusBonus", BonusPercentage},   {"FocusPrice", CrossedOut}};
}

OfferAppearance::BenefitLabelType OfferAppearance::GetParsedBenefitLabel() const {
    return Engine::FromName<BenefitLabelType>(benefitLabel).value_or(BenefitLabelType::None);
}

// Returns how each bundle of the offer shows the advantage for the player, for example with a crossed-out price.
std::vector<OfferAppearance::BenefitLabelType> OfferAppearance::GetParsedBenefitLabels() const {
    std::vector<BenefitLabelType> parsed;
    for (const std::string& label : benefitLabels) {
        parsed.push_back(Engine::FromName<BenefitLabelType>(label).value_or(BenefitLabelType::None));
    }
    return parsed;
}

bool CorvexOffer::IsForOutOfMoves() const { return type == OfferType::Immediate || type == OfferType::CityPassImmediate; }

// Returns false if the configuration lacks a bundle of this offer. Without any bundles, they can't be checked.
bool CorvexOffer::IsValid() const {
    auto* document = FindConfiguration();
    if (!document || document->bundles.empty()) return true;
    const auto exists = [&](const std::string& bundleId) { return document->GetBundleById(bundleId).has_value(); };
    const bool hasFinalReward = type == OfferType::Ladder && !completionBundleId.empty();   // for players who buy all steps
    const bool isValid = type && !bundleIds.empty() && std::ranges::all_of(bundleIds, exists) &&
                         (!hasFinalReward || exists(completionBundleId));
    Assertions::Assert::IsTrue(isValid, "Offer " + id + " is not valid");
    return isValid;
}

// Returns the bundles that this player can buy in the offer, and how often. `playerTier` is the price that they usually pay.
std::vector<CorvexOffer::StockedBundle> CorvexOffer::GetUserStockedBundles(int playerTier) const {
    if (!type) return {};
    switch (*type) {
        case OfferType::Standard:
        case OfferType::Immediate:   // this offer and the next one appear when the player finds no more matching tiles in a level
        case OfferType::CityPassImmediate: return GetBundlesByTier(playerTier);
        case OfferType::Ladder:
        case OfferType::PageLadder: return GetSteps();
    }
    return {};
}

// This offer is a ladder: it sells several bundles of goods, and the player must buy them one after another. Returns these steps.
std::vector<CorvexOffer::StockedBundle> CorvexOffer::GetSteps() const {
    std::vector<StockedBundle> steps;
    for (std::size_t i = 0; i < bundleIds.size(); ++i) {
        auto bundle = FindConfiguration()->GetBundleById(bundleIds[i]);
        if (!bundle) continue;
        StockedBundle& step = steps.emplace_back();
        step.bundle = std::move(*bundle);
        step.stock = 1;   // how often the player can buy the step
        const bool hasSettings = i < bundleConfigs.size();
        if (!hasSettings) continue;
        step.frame = bundleConfigs[i].frame;
        if (type == OfferType::PageLadder) continue;   // this kind of ladder sells each step once, and shows all contents
        step.stock = bundleConfigs[i].locks;           // the next step is locked until the player has bought this one so often
        step.isCovered = bundleConfigs[i].isCovered;   // hides the contents until the step is unlocked
    }
    return steps;
}

// Chooses the bundles that the player can buy in this offer. The offer has a list of bundles with different prices, and some places
// to show them. Each place gets a bundle whose price is close to what the player usually pays. Prices are compared by their tier:
// the higher this number, the higher the price.
std::vector<CorvexOffer::StockedBundle> CorvexOffer::GetBundlesByTier(int playerTier) const {
    const std::vector<Candidate> candidates = FindCandidates(bundleIds);
    std::vector<Candidate> unused = candidates;
    std::vector<StockedBundle> stocked;
    for (const OfferedProduct& place : offeredProducts) {
        if (unused.empty()) break;   // the offer has more places than bundles
        // For example, if `tierMultiplier` is 20, finds the bundle that is closest to 120 % of the player's tier. If `tierOffset`
        // is 1, then takes the next more expensive bundle instead.
        const float wantedTier = std::round((static_cast<float>(place.tierMultiplier) / 100 + 1) * static_cast<float>(playerTier));
        const int wantedIndex = FindNearest(candidates, static_cast<int>(wantedTier)) + place.tierOffset;
        const Candidate& wanted = candidates[std::clamp(wantedIndex, 0, static_cast<int>(candidates.size()) - 1)];
        const auto chosen = unused.begin() + FindNearest(unused, wanted.tier);   // another bundle if `wanted` is already used
        stocked.push_back({std::move(chosen->bundle), place.count, place.tierOffset});
        unused.erase(chosen);
    }
    return stocked;
}

}  // namespace Corvex

template const Engine::JsonType& Engine::GetJsonType<std::vector<Corvex::CorvexOffer>>();
