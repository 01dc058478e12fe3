#pragma once

#include <gtest/gtest.h>
#include <unistd.h>

#include <filesystem>
#include <string>
#include <vector>

#include "engine/core/Log.h"
#include "engine/platform/Files.h"
#include "engine/platform/Preferences.h"
#include "game/foundation/settings/PreferenceStoreExtension.h"
#include "game/state/storage/EncryptedJsonFileStorage.h"

namespace Corvex {

// Gives each test its own data folder, and records warnings and errors from the log.
class StateTest : public testing::Test {
protected:
    StateTest() {
        std::filesystem::remove_all(folder);
        Engine::Files::SetDataFolder(folder);
        Engine::Files::GetDataFolder();   // creates the folder
        Engine::Log::SetPrinting(false);
        listener =
            Engine::Log::AddListener([this](const std::string& message, const std::string&, Engine::LogType type) {
                if (type != Engine::LogType::Log) log += message + '\n';
            });
    }
    ~StateTest() override {
        Engine::Log::RemoveListener(listener);
        EncryptedJsonFileStorage::Wait();
        Extension::PreferenceStoreExtension::WaitForBackup();
        Engine::Preferences::Close();
        std::filesystem::remove_all(folder);
    }

    std::string TakeLog() { return std::exchange(log, {}); }

    const std::filesystem::path folder =
        std::filesystem::temp_directory_path() / ("lantern-harbor-state-" + std::to_string(getpid()));

private:
    std::string log;
    int listener;
};

}  // namespace Corvex
