#include <gtest/gtest.h>

#include "engine/core/Log.h"
#include "engine/platform/Files.h"
#include "game/ads/network/IAdNetwork.h"
#include "game/popups/support/ISupportDesk.h"
#include "game/store/purchases/IStore.h"
#include "services/Services.h"

namespace Services {
namespace {

using Engine::Files;

TEST(DamagedServices, ServicesStartAndSetDamagedFilesAside) {
    constexpr std::pair<const char*, const char*> files[] = {
        {"consent.json", R"({"isAnswered": "?"})"},
        {"permissions.json", "5"},
        {"store.json", R"([{"time": "?"}])"},
    };
    for (const auto& [name, content] : files) Files::Write(Files::GetDataFolder() / name, content);
    Engine::Log::SetPrinting(false);
    Install();
    Engine::Log::SetPrinting(true);
    EXPECT_TRUE(Corvex::Ads::IAdNetwork::instance && Corvex::IStore::instance && Corvex::ISupportDesk::instance);
    for (const auto& [name, content] : files) EXPECT_FALSE(std::filesystem::exists(Files::GetDataFolder() / name)) << name;
}

}  // namespace
}  // namespace Services
