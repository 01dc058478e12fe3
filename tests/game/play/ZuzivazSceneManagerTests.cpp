#include "game/play/ZuzivazSceneManager.h"

#include <gtest/gtest.h>

#include "engine/platform/Resources.h"
#include "engine/scene/ComponentTypes.h"
#include "engine/scene/World.h"
#include "game/foundation/commands/CommandQueue.h"
#include "game/play/GameController.h"

namespace Corvex::Zuzivaz {
namespace {

class TController : public GameController {};
REGISTER_COMPONENT(TController)

int CountFrames(CommandLibrary::CommandEnumerator commands) {
    CommandLibrary::CommandQueue queue;
    queue.Enqueue(std::move(commands));
    int frames = 0;
    while (!queue.Update(0.05) && frames < 20) {
        Engine::World::Get().Step(0.05);
        ++frames;
    }
    return frames;
}

TEST(ZuzivazSceneManager, InstanceExistsWhileTheSceneIsLoaded) {
    const auto folder = std::filesystem::temp_directory_path() / ("scenes-" + std::to_string(getpid()));
    std::filesystem::create_directories(folder / "scenes");
    std::ofstream(folder / "scenes/ZuzivazScene.xml")
        << "<scene><object name='Level'><TController/><ZuzivazSceneManager gameController='.'/></object></scene>";
    Engine::Resources::SetFolders({folder});

    EXPECT_TRUE(ZuzivazSceneManager::IsNull());
    EXPECT_THROW(ZuzivazSceneManager::GetInstance(), Engine::MissingReferenceError);
    CountFrames(ZuzivazSceneManager::Load());
    EXPECT_FALSE(ZuzivazSceneManager::IsNull());
    EXPECT_EQ(CountFrames(ZuzivazSceneManager::Load()), 1);
    EXPECT_EQ(Engine::World::Get().FindComponents<ZuzivazSceneManager>().size(), 1u);

    CountFrames(ZuzivazSceneManager::Unload());
    EXPECT_TRUE(ZuzivazSceneManager::IsNull());
    EXPECT_FALSE(Engine::World::Get().FindScene("ZuzivazScene"));
    EXPECT_EQ(CountFrames(ZuzivazSceneManager::Unload()), 0);
    std::filesystem::remove_all(folder);
}

}  // namespace
}  // namespace Corvex::Zuzivaz
