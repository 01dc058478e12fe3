#include "game/config/GameConfigurationWrapper.h"

#include <algorithm>
#include <functional>

#include "engine/core/Clock.h"
#include "engine/core/Enum.h"
#include "engine/core/Log.h"
#include "game/foundation/logging/Assert.h"
#include "game/foundation/logging/Logger.h"
#include "game/words/GoodKind.h"

namespace Corvex {

using Assertions::Assert;
using Zuzivaz::BoostTypes;
using Zuzivaz::SpecialType;

namespace {

// Returns the first entry that passes the test, or null.
template <class T, class Test>
const T* Find(const std::vector<T>& entries, Test&& test) {
    const auto found = std::ranges::find_if(entries, test);
    return found != entries.end() ? &*found : nullptr;
}
// Returns the first entry that passes the test and is for this player: segmentation rules limit some entries to groups of players.
template <class T>
const T* FindFitting(const std::vector<T>& entries, std::predicate<const T&> auto&& test) {
    return Find(entries, [&](const T& entry) { return test(entry) && entry.FitsSegmentation(); });
}
// Returns the first entry that is for this player, or null.
template <class T>
const T* FindFitting(const std::vector<T>& entries) {
    return Find(entries, FitsSegmentation());
}
template <class T>
Fitting<T> GetFitting(const std::vector<T>& entries) {
    return Fitting<T>(entries, {});
}

// Returns the maximum number of a power-up or booster that a player can have.
template <class Type>
int GetAmountCapFor(const GameConfigurationWrapper& document, Type type) {
    if (const GoodKind* kind = GoodKind::Find(type)) return document.GetAmountCap(kind->good);
    Logger::Log(Logger::LogCode::ConsumableTypeUnknown, "Unknown special cap requested", Engine::ToName(type));
    return 0;
}

}  // namespace

// Called after each load, so that bundles and segmentation rules are found quickly by their IDs.
void GameConfigurationWrapper::PrepareData() {
    bundlesLookup.FillLookup(bundles, /*onlyOnce=*/false);
    if (core) core->FillSegmentationsLookup(/*onlyOnce=*/false);
}

// Finds a rule that describes a group of players. Reports each unknown rule once.
const SegmentationData* GameConfigurationWrapper::GetSegmentationDataById(const std::string& segmentationId) {
    if (!core) return nullptr;
    core->FillSegmentationsLookup(/*onlyOnce=*/true);
    Assert::IsFalse(core->segmentations.empty(), "segmentations");
    const SegmentationData* rule = core->GetSegmentation(segmentationId);
    if (!rule && !segmentationId.empty()) {
        const bool isFirstTime = unknownRules.insert(segmentationId).second;
        if (isFirstTime) Engine::Log::Error("Unknown segmentation rule '{}': entries with this rule fit no player", segmentationId);
    }
    return rule;
}

const Product* GameConfigurationWrapper::GetProductById(const std::string& id) const {
    Assert::IsFalse(products.empty());
    return Find(products, [&](const Product& product) { return product.id == id; });
}

const Product* GameConfigurationWrapper::GetProductByBundleId(const std::string& id) {
    const auto bundle = GetBundleById(id);
    return bundle && !bundle->productId.empty() ? GetProductById(bundle->productId) : nullptr;
}

const Product* GameConfigurationWrapper::GetBaseProduct(GoodType type) const {
    const auto id = baseProductIds.find(type);
    return GetProductById(id != baseProductIds.end() ? id->second : std::string());
}

int GameConfigurationWrapper::GetGoldValue(GoodType type, int amount) const {
    const Product* product = GetBaseProduct(type);
    return product ? amount * product->price.gold : 0;
}

// Returns the bundle that is really granted. For some players, a bundle stands for several others, and one of them is drawn at
// random.
std::string GameConfigurationWrapper::GetFinalBundleId(const std::string& bundleId) const {
    const auto* replacement =
        FindFitting(bundleOverrider, [&](const RandomBundle& entry) { return entry.bundleId == bundleId; });
    return replacement ? replacement->GetRandomBundleId() : bundleId;
}

// Returns a copy of the bundle, so that callers can change its contents before they grant it. For some players, another bundle
// replaces the one with this id.
std::optional<Bundle> GameConfigurationWrapper::GetBundleById(const std::string& id) {
    bundlesLookup.FillLookup(bundles, /*onlyOnce=*/true);
    Assert::IsFalse(bundles.empty());
    const Bundle* bundle = bundlesLookup.Find(GetFinalBundleId(id));
    return bundle ? std::optional(bundle->CopyForGranting()) : std::nullopt;
}

std::vector<std::optional<Bundle>> GameConfigurationWrapper::GetBundlesByIds(const std::vector<std::string>& ids) {
    std::vector<std::optional<Bundle>> found;
    for (const auto& id : ids) found.push_back(GetBundleById(id));
    return found;
}

std::optional<Bundle> GameConfigurationWrapper::GetBundleByProductId(const std::string& productId) const {
    Assert::IsFalse(bundles.empty());
    const Bundle* bundle = Find(bundles, [&](const Bundle& entry) { return entry.productId == productId; });
    return bundle ? std::optional(bundle->CopyForGranting()) : std::nullopt;
}

const BundlePackGoodsLayout* GameConfigurationWrapper::GetBundlePackGoodsLayout(const std::string& id) const {
    return Find(bundlePackGoodsLayout, [&](const BundlePackGoodsLayout& layout) { return layout.layoutId == id; });
}

const SmartAd* GameConfigurationWrapper::GetSmartAd() const { return FindFitting(smartAds); }
const AdsMinLevelConfiguration* GameConfigurationWrapper::GetAdsMinLevelConfiguration() const {
    return FindFitting(adsMinLevelConfiguration);
}
const LowPossibleMatchIndicator* GameConfigurationWrapper::GetLowPossibleMatchIndicatorData() const {
    return FindFitting(lowPossibleMatchIndicator);
}
const OOMWithExtraBooster* GameConfigurationWrapper::GetOOMWithExtraBoosterConfig() const {
    return FindFitting(oomWithExtraBooster);
}
const CasualTileset* GameConfigurationWrapper::GetCasualTileset() const { return FindFitting(casualTileset); }
const PlbSegmentation* GameConfigurationWrapper::GetPLBSegmented() const { return FindFitting(plbSegmentation); }

const SegmentableSettings* GameConfigurationWrapper::GetCommonLoggerSetting() const {
    return FindFitting(segmentableSettings, [](const SegmentableSettings& settings) {
        return settings.settingKey == SettingsKey::CommonLoggerSetting;
    });
}

const Watermark* GameConfigurationWrapper::GetWatermark(int levelFaceTileCount) const {
    return FindFitting(watermarks, [=](const Watermark& watermark) {
        return watermark.minTiles <= levelFaceTileCount && levelFaceTileCount <= watermark.maxTiles;
    });
}

const DifficultyCurve* GameConfigurationWrapper::GetDifficultyCurve(int level) const {
    return FindFitting(difficultyCurve, [=](const DifficultyCurve& curve) {
        return curve.startLevel <= level && level < curve.startLevel + std::ssize(curve.difficulty);
    });
}

// Returns the changes to the difficulty of a single level, or null if it has none for this player.
const DifficultyForLevel* GameConfigurationWrapper::GetDifficultyTuningCurve(int level) const {
    const DifficultyTuning* tuning = FindFitting(difficultyTuning);
    if (!tuning) return nullptr;
    return Find(tuning->difficultyForLevel, [=](const DifficultyForLevel& entry) { return entry.level == level; });
}

// Returns the gift for winning a level, which depends on the type of the level and on how far the player has come.
const LevelEndGift* GameConfigurationWrapper::GetLevelEndReward(LevelEndGiftType levelType, int levelNumber) const {
    return FindFitting(levelEndGift, [=](const LevelEndGift& gift) {
        const bool isInRange = gift.minLevel.value_or(0) <= levelNumber && (!gift.maxLevel || levelNumber < *gift.maxLevel);
        return gift.GetLevelType() == levelType && isInRange;   // the range ends before maxLevel, where the next one begins
    });
}

const LevelEndGift* GameConfigurationWrapper::GetLevelEndReward(LevelEndGiftType levelType) const {
    return FindFitting(levelEndGift, [=](const LevelEndGift& gift) { return gift.GetLevelType() == levelType; });
}

Fitting<DynamicFtue> GameConfigurationWrapper::GetDynamicFtues() const { return GetFitting(dynamicFtues); }
Fitting<DynamicChallenge> GameConfigurationWrapper::GetDynamicChallenges() const { return GetFitting(dynamicChallenges); }
Fitting<SegmentableSettings> GameConfigurationWrapper::GetSegmentableSettings() const { return GetFitting(segmentableSettings); }
Fitting<ProfileSelectionData> GameConfigurationWrapper::GetProfileSelectionData() const { return GetFitting(profileSelectionData); }
Fitting<GameConfigurationWrapper::City> GameConfigurationWrapper::GetCityOverrider() const { return GetFitting(cityOverrider); }

// Returns the maximum number of this power-up or booster that a player can have. Returns 0 for all other goods, and if there is no
// limit.
int GameConfigurationWrapper::GetAmountCap(GoodType type) const {
    const GoodKind* kind = GoodKind::Find(type);
    const auto cap = ui.consumablesCaps.find(type);
    return kind && kind->IsForLevels() && cap != ui.consumablesCaps.end() ? cap->second : 0;
}

int GameConfigurationWrapper::GetAmountCapForPowerUp(SpecialType type) const { return GetAmountCapFor(*this, type); }
int GameConfigurationWrapper::GetAmountCapForBoost(BoostTypes type) const { return GetAmountCapFor(*this, type); }

// If the player has retried a hard level often enough, it gets easier. Returns how often they must retry this level. Each entry in
// the configuration is for all levels from a certain one on (`index`), until another entry begins.
LevelRetryInformation GameConfigurationWrapper::GetLevelRetryInformation(int levelNumber) const {
    const int levelIndex = levelNumber - 1;   // `index` is counted from 0, too
    const LevelRetryInformation* closest = nullptr;
    for (const LevelRetryInformation& entry : levelRetryInformation) {   // in any order
        if (entry.index > levelIndex) continue;
        if (!closest || entry.index > closest->index) closest = &entry;
    }
    return closest ? *closest : LevelRetryInformation();
}

const TournamentData* GameConfigurationWrapper::GetTournament(TournamentTypes type) const {
    return Find(tournaments, [=](const TournamentData& data) { return data.tournamentInfo.type == type; });
}

}  // namespace Corvex
