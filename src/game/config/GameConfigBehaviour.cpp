#include "game/config/GameConfigBehaviour.h"

#include "engine/platform/Platform.h"
#include "engine/platform/Preferences.h"
#include "engine/scene/ComponentTypes.h"
#include "game/config/ports/IPlayerFacts.h"
#include "game/device/LocalNotificationHandler.h"
#include "game/foundation/hub/DataFramework.h"

namespace Corvex {

REGISTER_COMPONENT(GameConfigBehaviour)

bool GameConfigBehaviour::blockConfigReload = false;

void GameConfigBehaviour::OnCreate() {
    gameParameters = GameParametersObject::Load();
    LoadDocuments();
}

// Called when the game starts. Its configuration, such as prices and events, consists of several documents from the server. They
// are saved on the phone, so that the game can start without a network. Loads them.
void GameConfigBehaviour::LoadDocuments() {
    constexpr const char* versionKey = "gameVersion";
    const std::string version = Engine::Platform::GetAppVersion();
    const bool isFirstStartOfVersion = Engine::Preferences::GetText(versionKey) != version;
    if (isFirstStartOfVersion) {
        // The saved documents are for another version of the game. Replaces them with documents that are part of this version.
        // There are none for notifications and tile set events, so the game has to wait until the server sends them.
        gameConfiguration.LoadAfterUpdate();   // copies the calendar of events from the saved document, because it is still valid
        adsConfiguration.LoadBaseConfig();
    } else {
        gameConfiguration.LoadFromPrefs();
        localNotificationConfiguration.LoadFromPrefs();
        tileSetEventConfiguration.LoadFromPrefs();
        adsConfiguration.LoadFromPrefs();
    }
    experimentConfiguration.LoadFromPrefs();   // the player's A/B tests go on in a new version
    PrepareConfiguration();
    documentsReplaced();
    Engine::Preferences::SetText(versionKey, version);
}

void GameConfigBehaviour::UpdateGameConfiguration(const std::string& rawJson) {
    gameConfiguration.UpdateContent(rawJson);
    PrepareConfiguration();
}

// Called whenever there is a new document. Every player gets the default tile set.
void GameConfigBehaviour::PrepareConfiguration() {
    GetGameConfiguration()->PrepareData();
    IPlayerFacts::Get().GiveDefaultTileSet(ContentContainer::defaultTileSetId);
}

// Lets the phone remind players who haven't played for a while. The configuration contains the texts and the times.
void GameConfigBehaviour::OnStart() {
    if (const auto handler = DataFramework::Find<LNS::LocalNotificationHandler>()) {
        handler->RegisterNotificationFuncs(
            *this, [this] { return localNotificationConfiguration.GenerateLocalNotifications(); });
    }
}

const ConfigurationDelta* GameConfigBehaviour::GetGlobalDelta() const {
    const GameConfigurationWrapper* document = GetGameConfiguration();
    return document && document->core && document->core->globalConfig ? &*document->core->globalConfig : nullptr;
}

std::optional<std::string> GameConfigBehaviour::GetCommonLoggerData() const {
    const SegmentableSettings* settings = GetGameConfiguration()->GetCommonLoggerSetting();
    return settings && !settings->data.empty() ? std::optional(settings->data) : std::nullopt;
}

GameConfigurationWrapper& GetConfiguration() { return *DataFramework::Get<GameConfigBehaviour>()->GetGameConfiguration(); }

GameConfigurationWrapper* FindConfiguration() {
    const auto config = DataFramework::Find<GameConfigBehaviour>();
    return config ? config->GetGameConfiguration() : nullptr;
}

}  // namespace Corvex
