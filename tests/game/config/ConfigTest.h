#pragma once

#include <chrono>
#include <string>
#include <string_view>

#include <gtest/gtest.h>

#include "engine/core/Clock.h"
#include "engine/core/JsonRecord.h"
#include "engine/core/Log.h"
#include "engine/scene/SceneObject.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/foundation/hub/DataFramework.h"

namespace Corvex {

// Tests the configuration without the rest of the game. The clock starts at noon on a Monday in 2024.
class ConfigTest : public testing::Test {
protected:
    static constexpr Engine::UtcTime now{std::chrono::sys_days(std::chrono::year(2024) / 3 / 4) +
                                         std::chrono::hours(12)};

    ConfigTest() {
        Engine::Clock::Stop(now);
        Engine::Log::SetPrinting(false);
        listener =
            Engine::Log::AddListener([this](const std::string& message, const std::string&, Engine::LogType type) {
                if (type != Engine::LogType::Log) log += message + '\n';
            });
        config = &MakeHub();
    }
    ~ConfigTest() override { Engine::Log::RemoveListener(listener); }

    static GameConfigBehaviour& MakeHub() {
        Engine::SceneObject& hub = Engine::SceneObject::Create("Hub");
        hub.AddComponent<DataFramework>();
        return hub.AddComponent<GameConfigBehaviour>();
    }

    // Loads a document as the configuration. Adds "core", a city and its gates if the document lacks them.
    GameConfigurationWrapper& Use(std::string_view document) {
        auto json = Engine::Json::parse(document);
        if (!json.contains("core")) json["core"] = {{"segmentations", {{{"id", "everybody"}}}}};
        auto& content = json["contentContainer"];
        if (!content.contains("cities")) content["cities"] = {{{"cityName", "Paris"}, {"levelCount", 1}}};
        for (const char* list : {"cities", "shortCities"}) AddGates(content[list]);
        AddGates(json["cityOverrider"]);
        config->UpdateGameConfiguration(json.dump());
        return *config->GetGameConfiguration();
    }
    std::string TakeLog() { return std::exchange(log, {}); }

    GameConfigBehaviour* config;

private:
    static void AddGates(Engine::Json& cities) {
        for (Engine::Json& city : cities) {
            if (!city.contains("gates")) city["gates"] = {{{"levelNumber", city["levelCount"]}}};
        }
    }

    std::string log;
    int listener;
};

}  // namespace Corvex
