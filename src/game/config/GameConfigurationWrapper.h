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
// The entries of a list that fit the player, each tested as one walks it.
template <class T>
using Fitting = std::ranges::filter_view<std::ranges::ref_view<const std::vector<T>>, FitsSegmentation>;

// The game document and the questions that features ask it. Each reload replaces it: ask for it anew each time, and
// hold a record that has to outlive a reload by Keep.
//
// Answers are its own records, not to be changed; only bundles are handed out as copies. An entry of a targeted list
// fits when the player fits its segmentation rule, or when it has none.
class GameConfigurationWrapper : public GameConfigurationData,
                                 public std::enable_shared_from_this<GameConfigurationWrapper> {
public:
    using City = ContentContainer::City;
    using TileSet = ContentContainer::TileSet;
    using Cities = ContentContainer::Cities;

    static constexpr const char* endOfContentName = "RoderozAdevoza";

    template <class T>
    std::shared_ptr<const T> Keep(const T& record) const { return {shared_from_this(), &record}; }

    // After each load.
    void PrepareData();

    const SegmentationData* GetSegmentationDataById(const std::string& segmentationId);   // logs what is no rule

    // Cities, by their id. Those that are not released yet are found only by name and in the list of all.
    Cities GetCities(bool releasedContentOnly);
    const City* GetCity(int cityId);
    const City* GetCity(const std::string& cityName) { return GetCity(GetCityId(cityName)); }
    const City* GetCityOrNext(int cityId);
    const City* GetNextCity(int cityId);
    const City* GetPreviousCity(int cityId);
    const City* GetLastCity(bool releasedContentOnly);
    const City* GetFirstUnreleasedCity();
    bool HasCity(int cityIndex);   // a place in the list of all
    int GetCityId(const std::string& cityName);
    std::string GetCityName(int cityId);
    std::string GetNextCityName(int cityId);

    int GetSelectedCityId();       // for as long as the game runs
    const City* GetSelectedCity() { return GetCity(GetSelectedCityId()); }
    std::string GetSelectedCityName() { return GetCityName(GetSelectedCityId()); }

    // A level's number over all released cities, from 0.
    int GetAbsoluteLevelIndex(WorldLevelIndex index);
    int GetLastAbsoluteLevelIndex(bool releasedContentOnly);
    WorldLevelIndex GetWorldLevelIndex(int absoluteLevelIndex);

    std::vector<const TileSet*> GetTileSets(bool releasedContentOnly);
    const TileSet* GetTileSet(int tileSetId);
    const TileSet* GetTileSet(const std::string& tileSetName) { return GetTileSet(GetTileSetId(tileSetName)); }
    bool HasTileSet(int tileSetId) { return GetTileSet(tileSetId) != nullptr; }
    int GetTileSetId(const std::string& tileSetName);
    std::string GetTileSetName(int tileSetId);
    const TileSet* GetSelectedTileSet();       // for as long as the game runs; the usual one while his own is missing
    std::string GetSelectedTileSetName();
    const TileSet* GetUserSelectedTileSet();   // chosen in the settings
    std::string GetUserSelectedTileSetName();

    const Product* GetProductById(const std::string& id) const;
    const Product* GetProductByBundleId(const std::string& id);
    const Product* GetBaseProduct(GoodType type) const;   // its price is that of one such good
    int GetGoldValue(GoodType type, int amount) const;

    std::string GetFinalBundleId(const std::string& bundleId) const;   // some bundles stand for others
    std::optional<Bundle> GetBundleById(const std::string& id);
    std::vector<std::optional<Bundle>> GetBundlesByIds(const std::vector<std::string>& ids);
    std::optional<Bundle> GetBundleByProductId(const std::string& productId) const;
    const BundlePackGoodsLayout* GetBundlePackGoodsLayout(const std::string& id) const;
    // What a purchase in the store grants: the game's own bundle, with the gold that was promised (0: its own). What the
    // server says otherwise is logged.
    Bundle GetLocalBundleFor(const Bundle& serverBundle, double goldFactor, int promisedGold);

    const SmartAd* GetSmartAd() const;
    const AdsMinLevelConfiguration* GetAdsMinLevelConfiguration() const;
    const Watermark* GetWatermark(int levelFaceTileCount) const;
    const DifficultyCurve* GetDifficultyCurve(int level) const;
    const DifficultyForLevel* GetDifficultyTuningCurve(int level) const;
    const LevelEndGift* GetLevelEndReward(LevelEndGiftType levelType, int levelIndex) const;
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

    int GetAmountCap(GoodType type) const;   // the most that a player may hold; 0: any number
    int GetAmountCapForPowerUp(Zuzivaz::SpecialType type) const;
    int GetAmountCapForBoost(Zuzivaz::BoostTypes type) const;
    LevelRetryInformation GetLevelRetryInformation(int levelNumber) const;
    const TournamentData* GetTournament(TournamentTypes type) const;

    FIELDS_AFTER(GameConfigurationData)

private:
    LazyLookup<Bundle> bundlesLookup;
    std::set<std::string> unknownRules;   // that were told already
};

}  // namespace Corvex
