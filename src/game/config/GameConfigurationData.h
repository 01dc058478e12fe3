#pragma once

#include <map>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "engine/core/JsonRecord.h"
#include "game/config/CoreConfig.h"
#include "game/config/liveops/CorvexOffer.h"
#include "game/config/liveops/MicroEvent.h"
#include "game/config/liveops/TournamentData.h"
#include "game/config/records/AdsRecords.h"
#include "game/config/records/AutoPopupConfiguration.h"
#include "game/config/records/Bundle.h"
#include "game/config/records/ConsumablesConfiguration.h"
#include "game/config/records/ContentContainer.h"
#include "game/config/records/LevelTuning.h"
#include "game/config/records/Product.h"
#include "game/config/records/SmallSections.h"
#include "game/config/records/UserInterface.h"

namespace Corvex {

namespace Clubs {
struct PrivateClubProfile;
}

// The fields of the game document, which is the main part of the configuration.
struct GameConfigurationData {
    std::string clientVersion;   // the version of the game that saved this document
    bool isBuiltIn = false;      // true if the document is included in the game, and has nothing from the backend
    bool useOnlineLogger = true;

    std::vector<Product> products;
    std::vector<Bundle> bundles;
    std::vector<SmartAd> smartAds;
    std::vector<AdsMinLevelConfiguration> adsMinLevelConfiguration;
    std::vector<DynamicFtue> dynamicFtues;
    std::vector<DynamicChallenge> dynamicChallenges;
    std::vector<Watermark> watermarks;
    std::vector<DifficultyCurve> difficultyCurve;
    std::vector<DifficultyTuning> difficultyTuning;
    std::vector<ContentContainer::City> cityOverrider;
    UserInterface ui;
    std::vector<BoostWinChanceGainDefinition> boostWinChanceChanges;
    ConsumablesConfiguration consumablesConfiguration;
    std::map<GoodType, std::string> baseProductIds;   // for each type of good, the product that defines the price of one item
    int pricePerSouvenir = 10;
    std::vector<LevelRetryInformation> levelRetryInformation;
    std::vector<ProfileSelectionData> profileSelectionData;
    std::optional<AutoPopupConfigurationWrapper> popupConfiguration;
    ShuffleConfiguration shuffleConfiguration;
    std::vector<std::string> filteredMobileAnalyticEvents;
    std::string myLinkedCognitoId;
    PolicyConfig policyConfig;
    std::optional<ConsumablesBalancingConfig> consumablesBalancingConfig;
    ProgressSaveMethod progressSaveMethod = ProgressSaveMethod::EncryptedJsonFile;
    std::vector<Deeplink> deeplinkConfig;
    std::vector<LevelEndGift> levelEndGift;
    std::vector<RandomBundle> bundleOverrider;
    std::vector<BundlePackGoodsLayout> bundlePackGoodsLayout;
    std::vector<LowPossibleMatchIndicator> lowPossibleMatchIndicator;
    std::vector<OOMWithExtraBooster> oomWithExtraBooster;
    std::vector<CasualTileset> casualTileset;
    std::vector<SegmentableSettings> segmentableSettings;
    std::vector<PlbSegmentation> plbSegmentation;
    std::optional<int> clubMinLevelIndex;
    std::shared_ptr<Clubs::PrivateClubProfile> clubProfile;   // may be outdated: use ClubSettings instead
    std::string country;
    std::vector<AutoPopup> autoPopups;
    std::optional<ContentContainer> contentContainer;
    std::optional<CoreConfig> core;
    std::vector<Engine::Json> events;   // parsed by CorvexEvent::Read()
    std::map<int, float> offersExtraGoldSinceLastPurchase;   // maximum days since the last purchase -> factor for gold
    std::vector<TournamentData> tournaments;
    std::vector<CorvexOffer> offers;
    std::vector<MicroEvent> microEvents;
};

}  // namespace Corvex

// Large types are instantiated in their own source files. A single file with all of them would take too long to compile.
namespace Engine {
extern template const JsonType& GetJsonType<Corvex::UserInterface>();
extern template const JsonType& GetJsonType<Corvex::SegmentationData>();
extern template const JsonType& GetJsonType<Corvex::ConfigurationDelta>();
extern template const JsonType& GetJsonType<Corvex::ContentContainer>();
extern template const JsonType& GetJsonType<Corvex::ConsumablesConfiguration>();
extern template const JsonType& GetJsonType<std::vector<Corvex::Bundle>>();
extern template const JsonType& GetJsonType<std::vector<Corvex::TournamentData>>();
extern template const JsonType& GetJsonType<std::vector<Corvex::LevelEndGift>>();
extern template const JsonType& GetJsonType<std::vector<Corvex::DifficultyTuning>>();
extern template const JsonType& GetJsonType<std::vector<Corvex::OOMWithExtraBooster>>();
extern template const JsonType& GetJsonType<std::vector<Corvex::AutoPopup>>();
extern template const JsonType& GetJsonType<std::vector<Corvex::CorvexOffer>>();
extern template const JsonType& GetJsonType<std::vector<Corvex::MicroEvent>>();
extern template const JsonType& GetJsonType<std::shared_ptr<Corvex::Clubs::PrivateClubProfile>>();
}  // namespace Engine
