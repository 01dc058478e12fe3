#include <fstream>

#include "engine/text/Text.h"
#include "game/accounts/PhonesTest.h"
#include "game/debug/DevelopmentRun.h"

namespace Corvex {

struct DebugCheckpointsTest : DevelopmentRun, PhonesTest {};

TEST_F(DebugCheckpointsTest, TestersCanReturnToASavedState) {
    const std::string checkpoint = "Pages/Saves/Rows/List/DebugCheckpointInfo";
    Use("phone");
    UserDataBehaviour& player = GetPlayer();
    UserConsumables& owned = player.GetConsumables();
    const auto press = [](const std::string& button) {
        Play::Tap(button);
        Play::For(1);
    };
    press("SafeArea/Open");
    press("Tabs/Saves");
    press("Pages/Saves/Rows/Controls/Create");
    for (const auto& file : std::filesystem::directory_iterator(Engine::Files::GetDataFolder())) {
        if (file.path().filename().string().starts_with("data_")) std::ofstream(file.path()) << "damaged";
    }
    press(checkpoint + "/Load");
    EXPECT_FALSE(Engine::World::Get().IsQuitting());
    EXPECT_EQ(Play::Find(checkpoint + "/Message")->GetComponent<Engine::Text>()->GetText(), "It can't be read.");
    press(checkpoint + "/Delete");

    owned.SetGold(512);
    press("Pages/Saves/Rows/Controls/Create");
    owned.SetGold(7);
    Play::Tap(checkpoint + "/Load");
    EXPECT_TRUE(Engine::World::Get().IsQuitting());
    owned.SetGold(7);
    EXPECT_TRUE(EncryptedJsonFileStorage::Load(player.GetSavedTrees()));   // loads the saved game like the next start does
    EXPECT_EQ(owned.GetGold(), 512);
}

}  // namespace Corvex
