#include "game/config/GameConfigBehaviour.h"

#include "engine/core/Clock.h"
#include "engine/platform/Platform.h"
#include "engine/platform/Preferences.h"
#include "engine/scene/ComponentTypes.h"
#include "game/backend/GameConfigLoader.h"
#include "game/config/PlayerFacts.h"
#include "game/foundation/hub/ManagersToCome.h"
#include "game/state/storage/UserDataBehaviour.h"

namespace Corvex {

REGISTER_COMPONENT(GameConfigBehaviour)

bool GameConfigBehaviour::blockConfigReload = false;
Engine::Handle<GameConfigBehaviour> GameConfigBehaviour::current;

GameConfigBehaviour::GameConfigBehaviour() = default;
GameConfigBehaviour::~GameConfigBehaviour() = default;

void GameConfigBehaviour::OnCreate() {
    current = this;
    gameParameters = GameParametersObject::Load();
    LoadDocuments();
    configLoader = std::make_unique<GameConfigLoader>(*this);
}

// A new version of the game brings its own documents, which its server then replaces. Only experiments go on.
void GameConfigBehaviour::LoadDocuments() {
    constexpr const char* versionKey = "gameVersion";
    const std::string version = Engine::Platform::GetAppVersion();
    if (Engine::Preferences::GetText(versionKey) != version) {
        gameConfiguration.LoadBaseConfig();
        adsConfiguration.LoadBaseConfig();
    } else {
        gameConfiguration.LoadFromPrefs();
        localNotificationConfiguration.LoadFromPrefs();
        tileSetEventConfiguration.LoadFromPrefs();
        adsConfiguration.LoadFromPrefs();
    }
    experimentConfiguration.LoadFromPrefs();
    GetGameConfiguration()->PrepareData();
    if (const auto events = GetComponentInChildren<EventManager>(true)) events->ParseEvents();
    Engine::Preferences::SetText(versionKey, version);
}

void GameConfigBehaviour::UpdateGameConfiguration(const std::string& rawJson) {
    gameConfiguration.UpdateContent(rawJson);
    GetGameConfiguration()->PrepareData();
}

void GameConfigBehaviour::OnStart() {
    if (const auto handler = GetComponentInChildren<LNS::LocalNotificationHandler>(true)) {
        handler->RegisterNotificationFuncs(
            *this, [this] { return localNotificationConfiguration.GenerateLocalNotifications(); });
    }
    StartRoutine(FetchOnceUserDataIsThere());
}

Engine::Routine GameConfigBehaviour::FetchOnceUserDataIsThere() {
    co_await Engine::Until{&PlayerFacts::IsLoaded};
    GetGameConfiguration()->PrepareData();   // which also gives the player what it has for him
    configLoader->OnPlayerLoaded();
}

UserDataBehaviour* GameConfigBehaviour::GetUserData() const {
    if (!userData) userData = GetComponentInChildren<UserDataBehaviour>(true);
    return userData.Get();
}

void GameConfigBehaviour::OnUpdate() { configLoader->Update(Engine::Clock::GetDelta()); }

void GameConfigBehaviour::OnFocus(bool hasFocus) {
    const bool isDue = configLoader && configLoader->GetSecondsSinceLastUpdate() > minSecondsBetweenUpdates;
    if (hasFocus && isDue && !blockConfigReload) configLoader->TryToGetConfiguration();
    focusChanged({hasFocus});
}

const ConfigurationDelta* GameConfigBehaviour::GetGlobalDelta() const {
    const GameConfigurationWrapper* document = GetGameConfiguration();
    return document && document->core && document->core->globalConfig ? &*document->core->globalConfig : nullptr;
}

std::optional<std::string> GameConfigBehaviour::GetCommonLoggerData() const {
    const SegmentableSettings* settings = GetGameConfiguration()->GetCommonLoggerSetting();
    return settings && !settings->data.empty() ? std::optional(settings->data) : std::nullopt;
}

}  // namespace Corvex
