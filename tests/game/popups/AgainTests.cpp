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
#include "game/foundation/hub/DataFramework.h"
#include "game/foundation/settings/PreferenceStoreExtension.h"
#include "game/month/Sight.h"
#include "game/popups/framework/PopupManager.h"
#include "game/popups/pool/ObjectPool.h"
#include "game/state/storage/EncryptedJsonFileStorage.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "services/Services.h"

namespace Corvex::Popup {
namespace {

struct Again : testing::Test {
    void Start() {
        Engine::World::Reset();
        EncryptedJsonFileStorage::Wait();
        Extension::PreferenceStoreExtension::WaitForBackup();
        Engine::Preferences::Close();
        std::filesystem::remove_all(Engine::Files::GetDataFolder());
        Engine::Platform::SetNetworkReachability(Engine::NetworkReachability::ReachableViaLocalAreaNetwork);
        Services::Install();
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

    std::optional<Sight> See(const std::string& name, double after, double wait, bool isFresh) {
        const std::string type = name.substr(0, name.find('.'));
        const auto data = GetSample(name);
        if (isFresh) {
            while (auto copy = Zuzivaz::ObjectPool::GetInstance().GetPoolObjectIfExist(type)) {
                copy->GetObject().Destroy();
                if (!alwaysOne.insert(copy.Get()).second) break;
            }
        }
        auto& manager = PopupManager::GetInstance();
        auto& popup = manager.GetPu(type);
        manager.ShowPU(popup, OpenFlags::None, data);
        if (!Play::Happens([&] { return popup.GetObject().IsActive(); }, 8)) return {};
        Play::For(after);
        std::optional<Sight> sight = Sight();
        for (int i = 0; i < 12; ++i) {
            Engine::World::Get().Step(Play::frame);
            sight->Look();
        }
        Play::For(wait);
        popup.Close();
        if (!Play::Happens([&] { return !popup.GetObject().IsActive(); }, 5)) {
            manager.ClosePU();
            Play::For(2);
        }
        Play::For(1);
        while (!manager.IsClear()) { manager.ClosePU(); Play::For(2); if (++tries > 5) break; }
        tries = 0;
        return sight;
    }
    int tries = 0;
    std::set<void*> alwaysOne;
};

TEST_F(Again, DISABLED_Explore) {
    const char* only = getenv("ONLY");
    const char* at = getenv("AT");
    const double after = at ? atof(at) : 0.5;
    std::vector<std::string> names;
    for (const std::string& name : GetSampleNames()) names.push_back(name);
    for (const std::string& name : Engine::Templates::GetNames()) {
        if (!Engine::Templates::Get(name).GetComponent<Zuzivaz::PopupBase>()) continue;
        if (std::ranges::find(names, name) == names.end()) names.push_back(name);
    }
    for (const std::string& name : names) {
        if (only && name.find(only) == name.npos) continue;
        if (!Engine::Templates::Find(name.substr(0, name.find('.')))) continue;
        Start();
        const double begin = Engine::Clock::GetUnscaledTime();
        See(name, after, 4, true);
        const auto again = See(name, after, 0.5, false), anew = See(name, after, 0.5, true), control = See(name, after, 0.5, true);
        if (!again || !anew || !control) {
            fmt::print("{}: can't open {} {} {}\n", name, !!again, !!anew, !!control);
            continue;
        }
        const auto noise = anew->Compare(*control);
        auto differences = again->Compare(*anew);
        const auto getPath = [](const std::string& line) { return line.substr(0, line.find(' ', line.starts_with("only") ? 11 : 0)); };
        std::set<std::string> noisy;
        for (auto& line : noise) noisy.insert(getPath(line));
        std::erase_if(differences, [&](auto& line) { return noisy.contains(getPath(line)); });
        fmt::print("{}: {} ({} noise) {:.0f} s\n", name, differences.size(), noise.size(), Engine::Clock::GetUnscaledTime() - begin);
        for (auto& line : differences) fmt::print("    {}\n", line);
        fflush(stdout);
    }
}

}  // namespace
}  // namespace Corvex::Popup
