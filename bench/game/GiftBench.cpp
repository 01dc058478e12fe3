#include <benchmark/benchmark.h>

#include <algorithm>
#include <ctime>

#include "engine/core/Clock.h"
#include "engine/core/Log.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/Renderer.h"
#include "engine/scene/World.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/popups/framework/PopupManager.h"
#include "game/popups/rewards/GiftEffect.h"
#include "game/state/storage/UserDataBehaviour.h"

using namespace Corvex::Zuzivaz;
using Corvex::DataFramework;
using Corvex::Popup::OpenFlags;
using Corvex::Popup::PopupManager;
using Engine::World;

namespace {

constexpr double frame = 1.0 / 60;
constexpr int frameCount = 7 * 60;   // until 32 coins have been counted

double GetWorkedMilliseconds() {   // by this thread, whatever else the machine does
    timespec time;
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return time.tv_sec * 1e3 + time.tv_nsec * 1e-6;
}

std::vector<double> OpenBox() {
    GiftEffectData data;
    data.gift.giftType = Corvex::GiftType::IAP;
    data.gift.goods.Set(Corvex::GoodType::Gold, 5000);
    auto& popup = PopupManager::GetInstance().ShowPU<GiftEffect>(OpenFlags::None, data);
    std::vector<double> frames;
    for (int i = 0; i < frameCount; ++i) {
        const double begin = GetWorkedMilliseconds();
        World::Get().Step(frame);
        Engine::Renderer::Prepare();
        frames.push_back(GetWorkedMilliseconds() - begin);
    }
    popup.ClosePU();
    for (int i = 0; i < 60; ++i) World::Get().Step(frame);
    return frames;
}

void GiftOf5000Gold(benchmark::State& state) {
    Engine::Log::SetPrinting(false);
    Engine::Clock::Stop();
    DataFramework::GetInstance()->Init();
    while (!DataFramework::Get<Corvex::UserDataBehaviour>()->IsInitialized()) World::Get().Step(frame);
    OpenBox();   // templates, pictures and sounds are loaded once
    std::vector<double> frames;
    for (auto _ : state) {
        const auto opening = OpenBox();
        frames.insert(frames.end(), opening.begin(), opening.end());
    }
    std::ranges::sort(frames);
    state.counters["median_ms"] = frames[frames.size() / 2];
    state.counters["worst_ms"] = frames.back();
}
BENCHMARK(GiftOf5000Gold)->Iterations(5)->Unit(benchmark::kMillisecond);

}  // namespace
