#include <gtest/gtest.h>

#include <cstdlib>

#include <fmt/ranges.h>

#include "draw/Samples.h"
#include "engine/core/Clock.h"
#include "engine/core/Random.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/Canvas.h"
#include "engine/graphics/Screen.h"
#include "engine/platform/Files.h"
#include "engine/platform/Platform.h"
#include "engine/platform/Preferences.h"
#include "engine/scene/World.h"
#include "game/Play.h"
#include "game/backend/BackendTroubles.h"
#include "game/foundation/extensions/GenericEnumerableExtensions.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/foundation/settings/PreferenceStoreExtension.h"
#include "game/logins/LoginTroubles.h"
#include "game/month/Sight.h"
#include "game/popups/framework/PopupManager.h"
#include "game/popups/pool/ObjectPool.h"
#include "game/state/storage/EncryptedJsonFileStorage.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "services/Services.h"

namespace Corvex::Popup {
namespace {

using Zuzivaz::ObjectPool;

constexpr int parts = 8;   // the popups are divided among this many tests, which run in parallel

constexpr std::string_view withoutSample[] = {"PopUpImmediateOffer", "PopupSurvey"};   // these popups don't open without real data

bool IsByChance(const std::string& difference) {
    constexpr std::string_view places[] = {
        "/Helm/",              // the captains in a race are random
        "/Card/Shine/",        // the golden ticket's next animation is random
        "/GiftBox/",           // a random box hops
        "/RewardFlyObject/",   // all flying objects have this name, so they can't be told apart
    };
    return std::ranges::any_of(places, [&](std::string_view place) { return difference.find(place) != difference.npos; });
}

// A reused popup must look like a new one, without anything from the last time. So the test opens each popup in two
// runs: once as a reused copy, and once as a new copy.
struct ReusedPopups : testing::TestWithParam<int> {
    ~ReusedPopups() override { Reset(); }

    static void Reset() {
        Engine::World::Reset();
        EncryptedJsonFileStorage::Wait();
        Extension::PreferenceStoreExtension::WaitForBackup();
        Engine::Preferences::Close();
        std::filesystem::remove_all(Engine::Files::GetDataFolder());
        BackendTroubles::Get() = {};
        LoginTroubles::Get() = {};
    }

    static void Start() {
        Reset();
        Engine::Platform::SetNetworkReachability(Engine::NetworkReachability::ReachableViaLocalAreaNetwork);
        Services::Install();
        Engine::Clock::Resume();
        Engine::Clock::Stop(std::chrono::sys_days(std::chrono::year(2019) / 12 / 21) + std::chrono::hours(12));
        Engine::Random::Seed(7);
        Engine::Screen::SetSize(Engine::Canvas::referenceSize);
        DataFramework::GetInstance()->Init();
        Play::Until([] { return DataFramework::Get<UserDataBehaviour>()->IsInitialized(); });
        auto& camera = Engine::SceneObject::Create("Camera");
        camera.SetTag("MainCamera");
        camera.AddComponent<Engine::Camera>();
        Play::For(0.5);
    }

    static std::string GetType(const std::string& name) { return name.substr(0, name.find('.')); }

    static Sight Look() {
        Sight sight;
        for (int i = 0; i < 12; ++i) {
            Play::For(Play::frame);
            sight.Look();
        }
        return sight;
    }

    // Opens a popup. Returns what it looks like at first, and after `stay` seconds.
    static std::vector<Sight> Open(const std::string& name, double stay) {
        auto& manager = PopupManager::GetInstance();
        const Zuzivaz::PopupData data = GetSample(name);
        auto& popup = manager.TakePopup(GetType(name));
        manager.ShowPopup(popup, OpenFlags::None, data);
        if (!Play::Happens([&] { return popup.GetObject().IsActive(); }, 8)) return {};
        std::vector<Sight> sights;
        for (const double wait : {0.3, stay}) {
            Play::For(wait);
            sights.push_back(Look());
        }
        popup.Close();
        for (int i = 0; i < 6 && !manager.IsClear(); ++i) {
            Play::For(2);
            if (!manager.IsClear()) manager.ClosePopup();
        }
        Play::For(1);
        return sights;
    }

    static std::vector<Sight> OpenOften(const std::string& name, bool isNew) {
        const Play::SlowPhone evenFrames(0);   // on a slow phone, the frames of both runs would have different lengths
        Start();
        for (const double stay : {0.4, 8.0}) Open(name, stay);   // closes the popup during its animation, and after it
        // Empties the pool, so that the next popup is a new one.
        while (isNew && ObjectPool::GetInstance().GetPoolObjectIfExist(GetType(name))) {}
        Play::For(Play::frame);
        Engine::Random::Seed(8);   // other random numbers than the first time, but the same in both runs
        Extension::GenericEnumerableExtensions::GetRand() = Zuzivaz::Helper::Random(8);
        return Open(name, 3);
    }
};

TEST_P(ReusedPopups, ReusedPopupLooksLikeANewOne) {
    const char* only = getenv("ONLY");   // only tests popups whose names contain this text
    const auto names = GetPopupNames();
    EXPECT_GT(names.size(), 150u);
    for (std::size_t i = 0; i < names.size(); ++i) {
        const std::string& name = names[i];
        if (only ? name.find(only) == name.npos : static_cast<int>(i) % parts != GetParam()) continue;
        const auto reused = OpenOften(name, false), fresh = OpenOften(name, true);
        EXPECT_EQ(reused.size(), fresh.size()) << name;
        EXPECT_EQ(reused.empty(), std::ranges::count(withoutSample, name) > 0) << name;
        for (std::size_t look = 0; look < std::min(reused.size(), fresh.size()); ++look) {
            auto differences = reused[look].Compare(fresh[look]);
            std::erase_if(differences, IsByChance);
            EXPECT_TRUE(differences.empty()) << fmt::format("{}, {}:\n    {}", name, look ? "later" : "at first",
                                                            fmt::join(differences, "\n    "));
        }
    }
}
INSTANTIATE_TEST_SUITE_P(Popups, ReusedPopups, testing::Range(0, parts));

}  // namespace
}  // namespace Corvex::Popup
