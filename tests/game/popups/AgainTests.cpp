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
#include "engine/scene/Templates.h"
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

constexpr int parts = 8;   // that run side by side

constexpr std::string_view withoutSample[] = {"PopUpImmediateOffer", "PopupSurvey"};   // they don't open for nothing

bool IsByChance(const std::string& difference) {
    constexpr std::string_view places[] = {
        "/Helm/",              // other captains race each time
        "/Card/Shine/",        // the golden ticket chooses what it does next
        "/GiftBox/",           // one of them hops
        "/RewardFlyObject/",   // all that fly bear this name, and are taken for each other
    };
    return std::ranges::any_of(places, [&](std::string_view place) { return difference.find(place) != difference.npos; });
}

// Popups are kept, and may show something of last time. So the same minute is lived twice: in one life he opens a popup again, in the
// other it has been made anew by then.
struct Again : testing::TestWithParam<int> {
    ~Again() override { Reset(); }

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

    // He sees it when it has just come, and a while later.
    static std::vector<Sight> Open(const std::string& name, double stay) {
        auto& manager = PopupManager::GetInstance();
        const Zuzivaz::PopupData data = GetSample(name);
        auto& popup = manager.GetPu(GetType(name));
        manager.ShowPU(popup, OpenFlags::None, data);
        if (!Play::Happens([&] { return popup.GetObject().IsActive(); }, 8)) return {};
        std::vector<Sight> sights;
        for (const double wait : {0.3, stay}) {
            Play::For(wait);
            sights.push_back(Look());
        }
        popup.Close();
        for (int i = 0; i < 6 && !manager.IsClear(); ++i) {
            Play::For(2);
            if (!manager.IsClear()) manager.ClosePU();
        }
        Play::For(1);
        return sights;
    }

    static std::vector<Sight> OpenOften(const std::string& name, bool isAnew) {
        Start();
        for (const double stay : {0.4, 8.0}) Open(name, stay);   // he leaves in the middle of what it shows, and after that
        while (isAnew && ObjectPool::GetInstance().GetPoolObjectIfExist(GetType(name))) {}   // which gives away all copies
        Play::For(Play::frame);
        Engine::Random::Seed(8);   // chances are others than the first time, and the same in both lives
        Extension::GenericEnumerableExtensions::GetRand() = Zuzivaz::Helper::Random(8);
        return Open(name, 3);
    }

    static std::vector<std::string> GetNames() {
        std::vector<std::string> names = GetSampleNames();
        for (const std::string& name : Engine::Templates::GetNames()) {
            if (Engine::Templates::Get(name).GetComponent<Zuzivaz::PopupBase>()) names.push_back(name);
        }
        std::erase_if(names, [](const std::string& name) { return !Engine::Templates::Find(GetType(name)); });
        std::ranges::sort(names);
        names.erase(std::ranges::unique(names).begin(), names.end());
        return names;
    }
};

TEST_P(Again, APopupLooksLikeANewOne) {
    const char* only = getenv("ONLY");   // the popups whose names contain it
    const auto names = GetNames();
    EXPECT_GT(names.size(), 150u);
    for (std::size_t i = 0; i < names.size(); ++i) {
        const std::string& name = names[i];
        if (only ? name.find(only) == name.npos : static_cast<int>(i) % parts != GetParam()) continue;
        const auto again = OpenOften(name, false), anew = OpenOften(name, true);
        EXPECT_EQ(again.size(), anew.size()) << name;
        EXPECT_EQ(again.empty(), std::ranges::count(withoutSample, name) > 0) << name;
        for (std::size_t look = 0; look < std::min(again.size(), anew.size()); ++look) {
            auto differences = again[look].Compare(anew[look]);
            std::erase_if(differences, IsByChance);
            EXPECT_TRUE(differences.empty()) << fmt::format("{}, {}:\n    {}", name, look ? "later" : "at first", fmt::join(differences, "\n    "));
        }
    }
}
INSTANTIATE_TEST_SUITE_P(Popups, Again, testing::Range(0, parts));

}  // namespace
}  // namespace Corvex::Popup
