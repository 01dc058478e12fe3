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

// Returns true if a value of a ConfigurationDelta is set.
struct IsSet {
    // Returns true if the configuration sets this value. Texts and lists are set if they aren't empty.
    template <class T>
    bool operator()(const T& value) const {
        if constexpr (requires { value.has_value(); }) {
            return value.has_value();
        } else {
            return !value.empty();
        }
    }
};

// For flags that an experiment can only turn on. If an experiment sets such a flag to false, a later experiment can still set it to
// true.
struct IsTrue {
    bool operator()(const std::optional<bool>& value) const { return value == true; }
};

// Owns the configuration documents. At first, these are the documents that were saved last time, or that are included in
// the game. GameConfigLoader replaces them when it receives newer ones.
class GameConfigBehaviour : public Engine::Component {
public:
    // Don't store this pointer, because each reload replaces the document.
    GameConfigurationWrapper* GetGameConfiguration() const { return gameConfiguration.GetConfiguration(); }
    UserInterface& GetUI() const { return GetGameConfiguration()->ui; }
    const std::vector<Product>& GetProducts() const { return GetGameConfiguration()->products; }
    const ConsumablesConfiguration& GetConsumablesConfiguration() const {
        return GetGameConfiguration()->consumablesConfiguration;
    }
    const IdfaConfiguration& GetIdfaConfig() const { return GetUI().idfaPrePopup; }
    std::optional<std::string> GetCommonLoggerData() const;

    // Returns the value that the first experiment sets. If no experiment sets it, returns the document's general value, which
    // can be empty. `hasValue` decides whether a value counts as set.
    //
    //     GetConfigValue(&ConfigurationDelta::removeAdsDays).value_or(7)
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

    Engine::Event<> documentsReplaced;   // called when saved documents were loaded, or new ones came from the server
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

// Like GetConfigValue(), but returns an empty value if the hub (DataFramework) doesn't exist, for example in tools.
template <class Extract, class HasValue = IsSet>
auto FindConfigValue(const Extract& extract, const HasValue& hasValue = {}) {
    const auto config = DataFramework::Find<GameConfigBehaviour>();
    using Value = decltype(config->GetConfigValue(extract, hasValue));
    return config ? config->GetConfigValue(extract, hasValue) : Value();
}

GameConfigurationWrapper& GetConfiguration();    // the current game document; don't store the reference
GameConfigurationWrapper* FindConfiguration();   // null if the hub (DataFramework) doesn't exist

}  // namespace Corvex
