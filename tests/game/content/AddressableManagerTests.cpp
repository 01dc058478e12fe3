#include "game/content/AddressableManager.h"

#include "engine/graphics/Image.h"
#include "engine/graphics/SpriteRenderer.h"
#include "engine/platform/Files.h"
#include "engine/platform/Resources.h"
#include "engine/scene/World.h"
#include "game/Play.h"
#include "game/board/content/WorldData.h"
#include "game/content/ContentCatalog.h"
#include "game/content/EventAddressables.h"
#include "game/content/FallbackAddressable.h"
#include "game/content/RuntimeAddressables.h"
#include "game/events/offers/SkinnableText.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/state/StateTest.h"

namespace Corvex {
namespace {

using Engine::SceneObject;

// Tests the whole hub with the game's own content.
class Content : public StateTest {
protected:
    Content() { DataFramework::GetInstance()->Init(); }
    ~Content() override { Engine::World::Reset(); }

    void Step(int frames = 1) {
        for (int i = 0; i < frames; ++i) Engine::World::Get().Step(1.0 / 60);
    }
    static void StepUntil(const std::function<bool()>& isReached, Play::Line line = Play::Line::current()) {
        Play::Until(isReached, 17, line);
    }

    Engine::Handle<AddressableManager> manager = DataFramework::Get<AddressableManager>();
};

TEST(NewerPackages, LevelsAvatarsAndTextsCanBeDownloaded) {
    const auto folder = Engine::Resources::FindFolderBeside("packages");
    ASSERT_TRUE(folder);
    const auto catalog = ContentCatalog::Read(*Engine::Files::Read(*folder / ContentCatalog::fileName));
    const auto isPacked = [&](const FallbackAddressable& table) {
        return !catalog.GetPackages({table.GetAddressableAddress()}).empty();
    };
    EXPECT_TRUE(isPacked(AllLevelsAddressable()));
    EXPECT_TRUE(isPacked(AvatarsProviderAddressable()));
    EXPECT_TRUE(isPacked(LocalizationAddressable()));
}

TEST_F(Content, ContentIsAvailableOnceThePlayerIsLoaded) {
    std::shared_ptr<const Zuzivaz::WorldData> world;
    RuntimeCityAddressable("Lisbon").GetDataAsync([&](const auto& data) {
        EXPECT_TRUE(manager->IsInitialized());
        world = data;
    });
    EXPECT_FALSE(world);
    StepUntil([&] { return world != nullptr; });
    EXPECT_EQ(world->levels.size(), 60);
}

TEST_F(Content, InstancesOfAnAddressAreShared) {
    std::vector<SceneObject*> given;
    const auto take = [&](SceneObject& instance) { given.push_back(&instance); };
    RuntimeCityAddressable("Lisbon_Short").GetBackgroundAsync(take);
    RuntimeCityAddressable("Lisbon_Short").GetBackgroundAsync(take);
    StepUntil([&] { return given.size() == 2; });
    EXPECT_EQ(given[0], given[1]);
    EXPECT_TRUE(given[0]->GetComponent<Engine::SpriteRenderer>()->GetSprite());

    given[0]->Destroy();
    Step(2);
    RuntimeCityAddressable("Lisbon_Short").GetBackgroundAsync(take);   // this call creates a new instance
    StepUntil([&] { return given.size() == 3; });
    EXPECT_FALSE(given[2]->IsDestroyed());
}

TEST_F(Content, PreloadedContentIsReusedAndFreedOnLowMemory) {
    const RuntimeCityAddressable city("Venice");
    const std::string data = city.GetCityDataAssetAddress();
    bool isReady = false;
    manager->PreWarmAssets(Addressables{std::make_shared<CityAddressable>("Venice")}, [&](bool hasAll) {
        EXPECT_TRUE(hasAll);
        isReady = true;
    });
    StepUntil([&] { return isReady; });
    EXPECT_TRUE(manager->IsPreWarmed(data));

    std::weak_ptr<const Zuzivaz::WorldData> world;
    Engine::Handle<SceneObject> instance;
    city.GetDataAsync([&](const auto& loaded) { world = loaded; });
    city.GetBackgroundAsync([&](SceneObject& loaded) { instance = loaded; });
    StepUntil([&] { return !world.expired() && instance; });

    Engine::World::Get().ReportLowMemory();   // frees Venice, because the player is in another city
    Step(2);
    EXPECT_TRUE(world.expired());
    EXPECT_FALSE(instance);
    EXPECT_FALSE(manager->IsPreWarmed(data));
}

TEST_F(Content, MissingContentIsRetriedTheGivenNumberOfTimes) {
    int attempts = 0;
    bool isMissing = false;
    RuntimeCityAddressable("Atlantis").GetDataAsync({}, [&] { isMissing = true; }, 2, 30,
                                                    [&](const ContentHandle&) { ++attempts; });
    StepUntil([&] { return isMissing; });
    EXPECT_EQ(attempts, 3);
}

TEST_F(Content, ImageIsHiddenUntilItsPictureIsLoaded) {
    const Engine::Handle image(&SceneObject::Create("Fireflies").AddComponent<Engine::Image>());
    ShowSkinPicture(image, MicroEventAddressable("fireflies").GetEventProgressBarWatermarkSpriteAddress());
    EXPECT_FALSE(image->IsEnabled());
    StepUntil([&] { return image->GetSprite() != nullptr; });
    EXPECT_TRUE(image->IsEnabled());
}

TEST_F(Content, PreloadedPictureIsShownAtOnce) {
    const std::string address = MicroEventAddressable("fireflies").GetEventPopupSpriteAddress();
    bool isReady = false;
    manager->PreWarmAssets(std::vector{address}, [&](bool) { isReady = true; });
    StepUntil([&] { return isReady; });
    const Engine::Handle image(&SceneObject::Create("Task").AddComponent<Engine::Image>());
    ShowSkinPicture(image, address);
    EXPECT_TRUE(image->GetSprite());
    EXPECT_TRUE(image->IsEnabled());
}

}  // namespace
}  // namespace Corvex
