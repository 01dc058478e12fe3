#pragma once

#include <cstdint>
#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "game/config/liveops/TriggerConfigurable.h"
#include "game/config/records/Bundle.h"
#include "game/config/segmentation/TierType.h"
#include "game/words/OfferType.h"

namespace Corvex {

struct OfferAppearance {
    enum class BenefitLabelType { None, CrossedOut, BonusPercentage, BonusValue };
    friend std::map<std::string_view, BenefitLabelType> GetAliases(BenefitLabelType);

    std::vector<std::string> skins;
    std::string benefitLabel;
    std::vector<std::string> benefitLabels;
    std::string headerLocTag, messageLocTag, badgeLocTag;
    bool showEndTimer = false, showStockCount = false, showPriceAboveButton = false;

    std::string GetSkin() const { return skins.empty() ? std::string() : skins[0]; }
    BenefitLabelType GetParsedBenefitLabel() const;
    std::vector<BenefitLabelType> GetParsedBenefitLabels() const;
};

// Sells bundles for a limited time. Most offers sell the bundles that are closest to what the player usually pays. Ladders sell
// one bundle after another.
class CorvexOffer : public TriggerConfigurable {
public:
    enum class FrameType {
        Type1, Type2, Type3, Type4, Type5, Type6, Type7, Type8, Type9, Type10, Type11, Type12, Type13, Type14, Type15,
        None = Type1, Bronze, Silver, Gold
    };
    friend std::map<std::string_view, FrameType> GetAliases(FrameType) {
        return {{"None", FrameType::None}, {"Bronze", FrameType::Bronze}, {"Silver", FrameType::Silver},
                {"Gold", FrameType::Gold}};
    }

    // A step of a ladder.
    struct BundleConfiguration {
        bool isCovered = false;
        int locks = 0;   // how often the player can buy this step
        FrameType frame = FrameType::None;
    };
    // A place in the offer. It gets the bundle whose price tier is closest to what the player usually pays.
    struct OfferedProduct {
        int tierOffset = 0;       // 1: takes the next more expensive bundle instead; -1: the next cheaper one
        int count = 0;            // how often the player can buy the bundle
        int tierMultiplier = 0;   // raises the player's price tier by this percentage before the bundle is chosen
    };
    struct DisableTriggers {
        bool gateUnlock = false;
    };
    struct StockedBundle {
        Bundle bundle;
        int stock = 0;
        int tierOffset = 0;
        bool isCovered = false;
        FrameType frame = FrameType::None;
    };

    std::optional<OfferType> type;
    TierType tierType = TierType::DynamicTier;
    std::vector<OfferedProduct> offeredProducts;
    std::vector<std::string> bundleIds;
    std::vector<BundleConfiguration> bundleConfigs;
    std::vector<std::string> offerGroups;
    bool keepWhenBought = false;
    bool notShowWithAnyOther = false;
    std::optional<OfferAppearance> appearance;
    DisableTriggers disableTriggers;
    std::string completionBundleId;
    bool showVIPTicket = false;
    bool oneTimeOffer = false;
    std::optional<std::int64_t> scrollReminderCooldown;   // in milliseconds
    bool useWideActiveButton = false;

    bool IsForOutOfMoves() const override;
    bool IsValid() const override;
    std::vector<StockedBundle> GetUserStockedBundles(int playerTier) const;   // playerTier: see SegmentationSetting::GetTier

    FIELDS_AFTER(TriggerConfigurable, type, tierType, offeredProducts, bundleIds, bundleConfigs, offerGroups,
                 keepWhenBought, notShowWithAnyOther, appearance, disableTriggers, completionBundleId, showVIPTicket,
                 oneTimeOffer, scrollReminderCooldown, useWideActiveButton)

private:
    std::vector<StockedBundle> GetBundlesByTier(int playerTier) const;
    std::vector<StockedBundle> GetSteps() const;
};

}  // namespace Corvex
