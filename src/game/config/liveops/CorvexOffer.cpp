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

int FindNearest(const std::vector<Candidate>& candidates, int tier) {
    return GenericEnumerableExtensions::NearestIndexTo(candidates, [](const Candidate& of) { return of.tier; }, tier);
}

}  // namespace

std::map<std::string_view, OfferAppearance::BenefitLabelType> GetAliases(OfferAppearance::BenefitLabelType) {
    using enum OfferAppearance::BenefitLabelType;
    return {{"BonusPercent", BonusPercentage}, {"PercentOff", BonusPercentage}, {"SavePercent", BonusPercentage},
            {"FocusBonus", BonusPercentage},   {"FocusPrice", CrossedOut}};
}

OfferAppearance::BenefitLabelType OfferAppearance::GetParsedBenefitLabel() const {
    return Engine::FromName<BenefitLabelType>(benefitLabel).value_or(BenefitLabelType::None);
}

std::vector<OfferAppearance::BenefitLabelType> OfferAppearance::GetParsedBenefitLabels() const {
    std::vector<BenefitLabelType> parsed;
    for (const std::string& label : benefitLabels) {
        parsed.push_back(Engine::FromName<BenefitLabelType>(label).value_or(BenefitLabelType::None));
    }
    return parsed;
}

bool CorvexOffer::IsImmediate() const { return type == OfferType::Immediate || type == OfferType::CityPassImmediate; }

bool CorvexOffer::IsValid() const {
    auto* document = FindConfiguration();
    if (!document || document->bundles.empty()) return true;
    const auto exists = [&](const std::string& bundleId) { return document->GetBundleById(bundleId).has_value(); };
    const bool isValid = type && !bundleIds.empty() && std::ranges::all_of(bundleIds, exists) &&
                         (type != OfferType::Ladder || completionBundleId.empty() || exists(completionBundleId));
    Assertions::Assert::IsTrue(isValid, "Offer " + id + " is not valid");
    return isValid;
}

std::vector<CorvexOffer::StockedBundle> CorvexOffer::GetUserStockedBundles(int playerTier) const {
    if (!type) return {};
    switch (*type) {
        case OfferType::Standard:
        case OfferType::Immediate:
        case OfferType::CityPassImmediate: return GetBundlesByTier(playerTier);
        case OfferType::Ladder:
        case OfferType::PageLadder: return GetSteps();
    }
    return {};
}

std::vector<CorvexOffer::StockedBundle> CorvexOffer::GetSteps() const {
    std::vector<StockedBundle> steps;
    for (std::size_t i = 0; i < bundleIds.size(); ++i) {
        auto bundle = FindConfiguration()->GetBundleById(bundleIds[i]);
        if (!bundle) continue;
        StockedBundle& step = steps.emplace_back(std::move(*bundle), 1);
        if (i >= bundleConfigs.size()) continue;
        step.frame = bundleConfigs[i].frame;
        if (type == OfferType::PageLadder) continue;
        step.stock = bundleConfigs[i].locks;
        step.isCovered = bundleConfigs[i].isCovered;
    }
    return steps;
}

// Fills each place in the offer with the bundle whose price is closest to the player's tier. Uses each bundle only once.
std::vector<CorvexOffer::StockedBundle> CorvexOffer::GetBundlesByTier(int playerTier) const {
    auto* document = FindConfiguration();
    std::vector<Candidate> candidates;
    for (const std::string& bundleId : bundleIds) {
        auto bundle = document->GetBundleById(bundleId);
        const Product* product = bundle ? document->GetProductById(bundle->productId) : nullptr;
        if (!product) continue;
        const int tier = product->price.tier;
        candidates.insert(std::ranges::upper_bound(candidates, tier, {}, &Candidate::tier), {std::move(*bundle), tier});
    }

    std::vector<StockedBundle> stocked;
    std::vector<Candidate> left = candidates;
    for (const OfferedProduct& slot : offeredProducts) {
        if (left.empty()) break;   // the offer has more slots than bundles
        const float target = std::round((static_cast<float>(slot.tierMultiplier) / 100 + 1) * static_cast<float>(playerTier));
        const int nearest = FindNearest(candidates, static_cast<int>(target)) + slot.tierOffset;
        const int wanted = std::clamp(nearest, 0, static_cast<int>(candidates.size()) - 1);
        const auto taken = left.begin() + FindNearest(left, candidates[wanted].tier);
        stocked.push_back({std::move(taken->bundle), slot.count, slot.tierOffset});
        left.erase(taken);
    }
    return stocked;
}

}  // namespace Corvex

template const Engine::JsonType& Engine::GetJsonType<std::vector<Corvex::CorvexOffer>>();
