#include "game/reports/collector/SdkCallbacks.h"

#include "game/analytics/hub/AnalyticsDataDispatcher.h"
#include "game/board/content/LevelContext.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/config/GameConfigurationWrapper.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/logins/AppleSignInHelper.h"
#include "game/logins/FBHandler.h"
#include "game/logins/GoogleSignInHelper.h"
#include "game/play/GameController.h"
#include "game/play/ZuzivazSceneManager.h"
#include "game/reports/VantorAnalyticsHelper.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserProgress.h"
#include "game/state/trees/UserSettings.h"

namespace Corvex::AnalyticsDataDispatching {

using namespace vn::analytics::event;
using Vantor::AnalyticsSdk::AnalyticsCallbacks;

namespace {

// Returns all known ids of the player: at the backend, at login services, and for advertising.
AnalyticsCallbacks::Identifiers GetIdentifiers() {
    AnalyticsCallbacks::Identifiers ids;
    const auto add = [&](IdType type, const std::string& id) {
        if (!id.empty()) ids[type] = id;
    };
    add(IdType::FacebookId, DataFramework::Get<FBHandler>()->GetUserId());
    add(IdType::ThirdPartyUserIdentifier, GetLinkedId());
    const auto google = DataFramework::Get<GoogleSignInHelper>();
    const auto apple = DataFramework::Get<AppleSignInHelper>();
    if (google->IsSignedIn()) add(IdType::GooglePlayServices, google->GetUserId());
    if (apple->IsSignedIn()) add(IdType::SignInWithAppleUserId, apple->GetUserId());
    add(IdType::GoogleAdvertisingId, AnalyticsDataDispatcher::adId.value_or(""));
    return ids;
}

// Tells analytics which level the player is playing, or has played last. There are three kinds of levels:
// - Levels of the cities only have a `levelId`.
// - Levels of the Lantern Festival ("EOC"), which follows after the last city, also have an "EOCLevel".
// - Levels of the tile set event aren't on the map. They only have a "TileSetLevel".
//
// `custom` is for the values for which PlayerState has no field.
void DescribeLevel(PlayerState& state, AvroMap<std::string>& custom, const Zuzivaz::GameController& controller) {
    if (!controller.GetCurrentLevelUUID().IsEmpty()) state.currentRoundUUID = controller.GetCurrentLevelUUID();
    const int level = Zuzivaz::GameController::GetCurrentAbsLevel();
    if (controller.IsTileSetMode()) {
        custom.emplace_back("TileSetLevel", std::to_string(level));
        return;
    }
    state.levelId = level;
    const bool isFestivalLevel = dynamic_cast<const Zuzivaz::EOCLevelContext*>(controller.GetLevelContext().get()) != nullptr;
    if (isFestivalLevel) custom.emplace_back("EOCLevel", std::to_string(level));
}

}  // namespace

// The analytics SDK calls these functions when it needs data from the game for its own events.
AnalyticsCallbacks GetSdkCallbacks() {
    AnalyticsCallbacks callbacks;
    callbacks.connectionType = &VantorAnalyticsHelper::GetConnectionType;
    callbacks.deviceToken = [] { return std::optional(DataFramework::Get<AnalyticsDataDispatcher>()->deviceToken); };
    callbacks.gameBalances = [] { return std::optional(VantorAnalyticsHelper::GetGameBalances()); };
    callbacks.playerState = [] { return std::optional(GetPlayerState()); };
    callbacks.openInfo = [] { return std::optional(std::string()); };   // empty: the game doesn't report which link has opened it
    callbacks.identifiers = &GetIdentifiers;
    return callbacks;
}

// Returns the player's progress, the level that is open, and what Firebase predicts about the player, for example whether they will
// stop playing.
PlayerState GetPlayerState() {
    UserDataBehaviour& userData = GetPlayer();
    PlayerState state{.maxProgress = userData.GetProgress().GetMaxEngagedLevel(), .levelId = 0};
    AvroMap<std::string> custom;
    using Scene = Zuzivaz::ZuzivazSceneManager;
    if (!Scene::IsNull()) DescribeLevel(state, custom, Scene::GetInstance().GetGameController());
    for (const auto [name, prediction] : userData.GetSettings().GetPredictions()) {
        custom.emplace_back(name, prediction.GetValue() ? "True" : "False");
    }
    if (!custom.empty()) state.customStates = std::move(custom);
    return state;
}

std::string GetLinkedId() {
    const auto* configuration = DataFramework::Get<GameConfigBehaviour>()->GetGameConfiguration();
    return configuration ? configuration->myLinkedCognitoId : "";
}

}  // namespace Corvex::AnalyticsDataDispatching
