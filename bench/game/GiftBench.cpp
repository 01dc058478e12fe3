#include <benchmark/benchmark.h>

#include "WorkedTime.h"
#include "engine/core/Clock.h"
#include "engine/core/Log.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/Canvas.h"
#include "engine/graphics/Renderer.h"
#include "engine/scene/World.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/maps/MainScreenRewardItem.h"
#include "game/popups/framework/PopupManager.h"
#include "game/popups/rewards/GiftEffect.h"
#include "game/state/storage/UserDataBehaviour.h"

using namespace Corvex::Zuzivaz;
using Corvex::DataFramework;
using Corvex::GetWorkedMilliseconds;
using Corvex::ReportFrames;
using Corvex::Popup::OpenFlags;
using Corvex::Popup::PopupManager;
using Engine::World;

namespace {

constexpr double frame = 1.0 / 60;

std::vector<double> Measure(int frameCount) {
    std::vector<double> frames;
    for (int i = 0; i < frameCount; ++i) {
        const double begin = GetWorkedMilliseconds();
        World::Get().Step(frame);
        Engine::Renderer::Prepare();
        frames.push_back(GetWorkedMilliseconds() - begin);
    }
    return frames;
}

// `show` returns the duration of each frame.
template <class Show>
void Report(benchmark::State& state, const Show& show) {
    std::vector<double> frames;
    for (auto _ : state) {
        const auto shown = show();
        frames.insert(frames.end(), shown.begin(), shown.end());
    }
    ReportFrames(state, std::move(frames));
}

std::vector<double> OpenBox() {
    GiftEffectData data;
    data.gift.giftType = Corvex::GiftType::IAP;
    data.gift.goods.Set(Corvex::GoodType::Gold, 5000);
    auto& popup = PopupManager::GetInstance().ShowPopup<GiftEffect>(OpenFlags::None, data);
    const auto frames = Measure(7 * 60);   // 7 seconds, until all 32 coins have been counted
    popup.ClosePopup();
    Measure(60);
    return frames;
}

void GiftOf5000Gold(benchmark::State& state) {
    Engine::Log::SetPrinting(false);
    Engine::Clock::Stop();
    DataFramework::GetInstance()->Init();
    while (!DataFramework::Get<Corvex::UserDataBehaviour>()->IsInitialized()) World::Get().Step(frame);
    OpenBox();   // the first box isn't measured, because it loads templates, pictures and sounds
    Report(state, OpenBox);
}
BENCHMARK(GiftOf5000Gold)->Iterations(5)->Unit(benchmark::kMillisecond);

// Shows 250 gold, the largest reward of a hard level. The coins leave the level's tile on the map within half a second.
void TrailOf250Gold(benchmark::State& state) {
    using Corvex::MainScreenRewardItem;
    Engine::Clock::Stop();
    auto& camera = Engine::SceneObject::Create("Camera");
    camera.SetTag("MainCamera");
    camera.AddComponent<Engine::Camera>();
    auto& canvas = Engine::SceneObject::Create("Canvas");
    canvas.AddComponent<Engine::Canvas>();
    auto& end = Engine::SceneObject::Create("End", &canvas);
    end.GetTransform().SetLocalPosition({-200, 600, 0});

    const auto fly = [&] {
        auto& tile = Engine::SceneObject::Instantiate("MapReward", &canvas.GetTransform());
        const auto item = tile.GetComponent<MainScreenRewardItem>();
        item->Setup({.type = MainScreenRewardItem::RewardType::Gold, .count = 250, .trailEnd = end.GetTransform()});
        tile.SetActive(true);
        item->PlayTrailAnimation();
        const auto frames = Measure(90);
        tile.Destroy();
        return frames;
    };
    fly();
    Report(state, fly);
}
BENCHMARK(TrailOf250Gold)->Iterations(5)->Unit(benchmark::kMillisecond);

}  // namespace
