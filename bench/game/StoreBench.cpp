#include <benchmark/benchmark.h>

#include "engine/core/Clock.h"
#include "engine/core/Log.h"
#include "engine/graphics/Canvas.h"
#include "engine/scene/World.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/config/GameConfigurationWrapper.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/store/page/Store.h"
#include "game/store/purchases/ShopProductManager.h"
#include "services/Services.h"

using namespace Corvex;

namespace {

// The expanded shop with 30 products. It is rebuilt after each purchase and each video, which must take less than 8 ms.
void RebuildShop(benchmark::State& state) {
    Engine::Log::SetPrinting(false);
    Services::Install();
    Engine::Clock::Stop();
    DataFramework::GetInstance()->Init();
    while (!DataFramework::Get<ShopProductManager>()->IsReady()) Engine::World::Get().Step(1.0 / 60);
    auto& listed = GetConfiguration().ui.shopPopup.products;
    while (listed.size() < 30) listed.insert(listed.end(), listed.front());

    Engine::SceneObject& canvas = Engine::SceneObject::Create("Canvas");
    canvas.AddComponent<Engine::Canvas>();
    const auto store = Engine::SceneObject::Instantiate("Store", &canvas.GetTransform()).GetComponent<Purchasable::Store>();
    for (auto _ : state) store->UpdateItems(Purchasable::ShopViewStat::Expanded);
    Engine::World::Reset();
}
BENCHMARK(RebuildShop)->Unit(benchmark::kMillisecond);

}  // namespace
