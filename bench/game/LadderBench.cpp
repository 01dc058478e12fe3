#include <benchmark/benchmark.h>

#include "engine/core/Clock.h"
#include "engine/core/Log.h"
#include "engine/graphics/Canvas.h"
#include "engine/scene/World.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/config/GameConfigurationWrapper.h"
#include "game/events/offers/PopupLadderOffer.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/popups/framework/PopupManager.h"
#include "game/state/liveops/OffersSetting.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserSettings.h"
#include "services/Services.h"

using namespace Corvex;

namespace {

struct Ladder : Zuzivaz::PopupLadderOffer {
    static constexpr void (PopupBaseOffer::*rebuild)() = &Ladder::RebuildView;
};

// An offer with 15 steps. It is rebuilt after each purchase, which must take less than 16 ms.
void RebuildLadder(benchmark::State& state) {
    Engine::Log::SetPrinting(false);
    Services::Install();
    Engine::Clock::Stop();
    DataFramework::GetInstance()->Init();
    while (!IAPHandler::IsInitialized() || !GetPlayer().IsInitialized()) Engine::World::Get().Step(1.0 / 60);

    GameConfigurationWrapper& configuration = GetConfiguration();
    const auto offer = std::make_shared<CorvexOffer>(*std::ranges::find(configuration.offers, "ladder", &CorvexOffer::id));
    offer->bundleIds.clear();
    offer->bundleConfigs.assign(15, {.locks = 2, .frame = CorvexOffer::FrameType::Silver});
    for (int i = 0; i < 15; ++i) {
        Bundle bundle = *configuration.GetBundleById("ladder" + std::to_string(i % 5 + 1));
        offer->bundleIds.push_back(bundle.id = "step" + std::to_string(i));
        configuration.bundles.push_back(bundle);
    }
    configuration.PrepareData();

    Zuzivaz::OfferData data;
    data.offer = offer;
    data.offerSetting = &GetPlayer().GetSettings().GetOffers()[*offer];
    data.offerSetting->Assign(*offer);
    data.offerSetting->MakeAvailable();
    auto& popup = Popup::PopupManager::GetInstance().ShowPopup<Zuzivaz::PopupLadderOffer>(Popup::OpenFlags::None, data);
    for (int i = 0; i < 120; ++i) Engine::World::Get().Step(1.0 / 60);
    for (auto _ : state) {
        (popup.*Ladder::rebuild)();
        Engine::World::Get().Step(0);
    }
    Engine::World::Reset();
}
BENCHMARK(RebuildLadder)->Unit(benchmark::kMillisecond);

}  // namespace
