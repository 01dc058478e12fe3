#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <type_traits>

#include "engine/core/Event.h"
#include "engine/scene/Component.h"
#include "game/config/GameParametersObject.h"
#include "game/config/documents/AdsConfiguration.h"
#include "game/config/documents/ExperimentConfiguration.h"
#include "game/config/documents/GameConfiguration.h"
#include "game/config/documents/LocalNotificationConfiguration.h"
#include "game/config/documents/TileSetEventConfiguration.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/foundation/hub/FocusEventArgs.h"

namespace Corvex {

// Whether a value of a configuration delta counts as set.
struct IsSet {
    template <class T>
    bool operator()(const T& value) const {
        if constexpr (requires { value.has_value(); }) {
            return value.has_value();
        } else {
            return !value.empty();
        }
    }
};

// For flags that count only when they are set to true, so that a later experiment can still turn them on.
struct IsTrue {
    bool operator()(const std::optional<bool>& value) const { return value == true; }
};

// Owns the documents that tune the game: those that it comes with or that were kept, until GameConfigLoader brings newer
// ones.
class GameConfigBehaviour : public Engine::Component {
public:
    // The game document, which each reload replaces: nobody keeps it.
    GameConfigurationWrapper* GetGameConfiguration() const { return gameConfiguration.GetConfiguration(); }
    UserInterface& GetUI() const { return GetGameConfiguration()->ui; }
    const std::vector<Product>& GetProducts() const { return GetGameConfiguration()->products; }
    const ConsumablesConfiguration& GetConsumablesConfiguration() const {
        return GetGameConfiguration()->consumablesConfiguration;
    }
    const IdfaConfiguration& GetIdfaConfig() const { return GetUI().idfaPrePopup; }
    std::optional<std::string> GetCommonLoggerData() const;

    // What experiments change, in their order, and then the document's own delta:
    //
    //     GetConfigValue(&ConfigurationDelta::removeAdsDays).value_or(7)
    //
    // The test tells whether a value counts; without one it is whether it is set at all.
    template <class Extract, class HasValue = IsSet>
    auto GetConfigValue(const Extract& extract, const HasValue& hasValue = {}) const {
        for (const Experiment& experiment : experimentConfiguration.GetExperiments()) {
            if (!experiment.configurationDelta) continue;
            auto value = std::invoke(extract, *experiment.configurationDelta);
            if (hasValue(value)) return value;
        }
        if (const ConfigurationDelta* delta = GetGlobalDelta()) {
            auto value = std::invoke(extract, *delta);
            if (hasValue(value)) return value;
        }
        return std::decay_t<std::invoke_result_t<Extract, const ConfigurationDelta&>>();
    }

    const GameParametersObject& GetGameParameters() const { return gameParameters; }
    AdsConfiguration& GetAdsConfiguration() { return adsConfiguration; }
    ExperimentConfiguration& GetExperimentConfiguration() { return experimentConfiguration; }
    LocalNotificationConfiguration& GetLocalNotificationConfiguration() { return localNotificationConfiguration; }
    TileSetEventConfiguration& GetTileSetEventConfiguration() { return tileSetEventConfiguration; }
    void UpdateGameConfiguration(const std::string& rawJson);

    Engine::Event<> documentsReplaced;   // by those that are kept, or by the server's
    Engine::Event<const FocusEventArgs&> focusChanged;
    static bool blockConfigReload;   // set by tutorials that a reload would disturb

protected:
    void OnCreate() override;
    void OnStart() override;
    void OnFocus(bool hasFocus) override { focusChanged({hasFocus}); }

private:
    void LoadDocuments();
    void PrepareConfiguration();
    const ConfigurationDelta* GetGlobalDelta() const;

    GameParametersObject gameParameters;
    AdsConfiguration adsConfiguration;
    ExperimentConfiguration experimentConfiguration;
    LocalNotificationConfiguration localNotificationConfiguration;
    TileSetEventConfiguration tileSetEventConfiguration;
    GameConfiguration gameConfiguration;
};

// The same without a hub, where nothing is changed.
template <class Extract, class HasValue = IsSet>
auto FindConfigValue(const Extract& extract, const HasValue& hasValue = {}) {
    const auto config = DataFramework::Find<GameConfigBehaviour>();
    return config ? config->GetConfigValue(extract, hasValue)
                  : std::decay_t<std::invoke_result_t<Extract, const ConfigurationDelta&>>();
}

GameConfigurationWrapper& GetConfiguration();    // the game document of this moment
GameConfigurationWrapper* FindConfiguration();   // none without a hub

}  // namespace Corvex
