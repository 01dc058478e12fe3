#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <ranges>
#include <set>
#include <string>
#include <vector>

#include "game/config/GameConfigurationData.h"
#include "game/words/WorldLevelIndex.h"

namespace Corvex {

namespace Zuzivaz {
enum class BoostTypes : std::int32_t;
enum class SpecialType : std::int32_t;
}  // namespace Zuzivaz

struct FitsSegmentation {
    bool operator()(const Segmentable& entry) const { return entry.FitsSegmentation(); }
};
// The entries of a list that fit the player. Each entry is only tested when the iteration reaches it.
template <class T>
using Fitting = std::ranges::filter_view<std::ranges::ref_view<const std::vector<T>>, FitsSegmentation>;

// The game's configuration, with functions to query it. Each reload replaces this object. So always call GetConfiguration()
// again, and use Keep() for records that you need after a reload.
//
// The functions return the configuration's own records, which must not be changed. Only bundles are copied. If an entry has a
// segmentation rule, it is only returned if the player fits the rule.
class GameConfigurationWrapper : public GameConfigurationData,
                                 public std::enable_shared_from_this<GameConfigurationWrapper> {
public:
    using City = ContentContainer::City;
    using TileSet = ContentContainer::TileSet;
    using Cities = ContentContainer::Cities;

    static constexpr const char* endOfContentName = "RoderozAdevoza";   // used instead of a city name for the Lantern Festival

    template <class T>
    std::shared_ptr<const T> Keep(const T& record) const { return {shared_from_this(), &record}; }

    // Call this after each load.
    void PrepareData();

    const SegmentationData* GetSegmentationDataById(const std::string& segmentationId);   // logs an error if there is no such rule

    // Cities, by their ID. These functions skip cities that aren't released yet, except GetFirstUnreleasedCity(), HasCity(),
    // GetCityId(), and those with releasedContentOnly = false.
    Cities GetCities(bool releasedContentOnly);
    const City* GetCity(int cityId);
    const City* GetCity(const std::string& cityName) { return GetCity(GetCityId(cityName)); }
    const City* GetCityOrNext(int cityId);
    const City* GetNextCity(int cityId);
    const City* GetPreviousCity(int cityId);
    const City* GetLastCity(bool releasedContentOnly);
    const City* GetFirstUnreleasedCity();
    bool HasCity(int cityIndex);   // index in the list of all cities
    int GetCityId(const std::string& cityName);
    std::string GetCityName(int cityId);
    std::string GetNextCityName(int cityId);

    int GetSelectedCityId();       // the city that the player has selected on the map
    const City* GetSelectedCity() { return GetCity(GetSelectedCityId()); }
    std::string GetSelectedCityName() { return GetCityName(GetSelectedCityId()); }

    // The index of a level across all released cities, starting at 0.
    int GetAbsoluteLevelIndex(WorldLevelIndex index);
    int GetLastAbsoluteLevelIndex(bool releasedContentOnly);
    WorldLevelIndex GetWorldLevelIndex(int absoluteLevelIndex);

    std::vector<const TileSet*> GetTileSets(bool releasedContentOnly);
    const TileSet* GetTileSet(int tileSetId);
    const TileSet* GetTileSet(const std::string& tileSetName) { return GetTileSet(GetTileSetId(tileSetName)); }
    bool HasTileSet(int tileSetId) { return GetTileSet(tileSetId) != nullptr; }
    int GetTileSetId(const std::string& tileSetName);
    std::string GetTileSetName(int tileSetId);
    // The tile set for the current or next level. This is the default tile set if the selected one is missing.
    const TileSet* GetSelectedTileSet();
    std::string GetTileSetNameOfNextLevel();
    const TileSet* GetUserSelectedTileSet();   // the tile set that the player has selected in the settings
    std::string GetChosenTileSetName();

    const Product* GetProductById(const std::string& id) const;
    const Product* GetProductByBundleId(const std::string& id);
    const Product* GetBaseProduct(GoodType type) const;   // the product that has the price of one item of this type
    int GetGoldValue(GoodType type, int amount) const;

    std::string GetFinalBundleId(const std::string& bundleId) const;   // some bundles are replaced with a random bundle
    std::optional<Bundle> GetBundleById(const std::string& id);
    std::vector<std::optional<Bundle>> GetBundlesByIds(const std::vector<std::string>& ids);
    std::optional<Bundle> GetBundleByProductId(const std::string& productId) const;
    const BundlePackGoodsLayout* GetBundlePackGoodsLayout(const std::string& id) const;
    // Returns the goods that the player gets for a purchase in the store. Uses the game's own bundle, and logs how the server's
    // bundle differs from it. `promisedGold` replaces the amount of gold in the bundle, unless it is 0.
    Bundle GetLocalBundleFor(const Bundle& serverBundle, int promisedGold);

    const SmartAd* GetSmartAd() const;
    const AdsMinLevelConfiguration* GetAdsMinLevelConfiguration() const;
    const Watermark* GetWatermark(int levelFaceTileCount) const;
    const DifficultyCurve* GetDifficultyCurve(int level) const;
    const DifficultyForLevel* GetDifficultyTuningCurve(int level) const;
    const LevelEndGift* GetLevelEndReward(LevelEndGiftType levelType, int levelNumber) const;
    const LevelEndGift* GetLevelEndReward(LevelEndGiftType levelType) const;
    const LowPossibleMatchIndicator* GetLowPossibleMatchIndicatorData() const;
    const OOMWithExtraBooster* GetOOMWithExtraBoosterConfig() const;
    const CasualTileset* GetCasualTileset() const;
    const PlbSegmentation* GetPLBSegmented() const;
    const SegmentableSettings* GetCommonLoggerSetting() const;

    Fitting<DynamicFtue> GetDynamicFtues() const;
    Fitting<DynamicChallenge> GetDynamicChallenges() const;
    Fitting<SegmentableSettings> GetSegmentableSettings() const;
    Fitting<ProfileSelectionData> GetProfileSelectionData() const;
    Fitting<City> GetCityOverrider() const;

    int GetAmountCap(GoodType type) const;   // the maximum number that a player can have, or 0 for no limit
    int GetAmountCapForPowerUp(Zuzivaz::SpecialType type) const;
    int GetAmountCapForBoost(Zuzivaz::BoostTypes type) const;
    LevelRetryInformation GetLevelRetryInformation(int levelNumber) const;
    const TournamentData* GetTournament(TournamentTypes type) const;

    FIELDS_AFTER(GameConfigurationData)

private:
    LazyLookup<Bundle> bundlesLookup;
    std::set<std::string> unknownRules;   // already logged
};

}  // namespace Corvex
