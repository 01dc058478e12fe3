#include <benchmark/benchmark.h>

#include "NewPlayer.h"
#include "engine/graphics/Renderer.h"
#include "engine/graphics/Screen.h"
#include "engine/graphics/Texture.h"
#include "engine/ui/Button.h"
#include "game/maps/LevelEntry.h"
#include "game/maps/LevelMapBehaviour.h"
#include "game/play/GameController.h"
#include "game/play/ZuzivazSceneManager.h"
#include "game/popups/framework/PopupManager.h"
#include "game/start/TitleTransition.h"

using namespace Corvex;
using Engine::World;

namespace {

constexpr int cityCount = 4;
constexpr int level = 30;   // from there on all power-ups are open

// From title to map to board, as a player goes, and each frame is drawn.
class Tour {
public:
    Tour() { GetPlayer().GetSettings().SetIsPayer(true); }   // sees no ads
    void Visit(int city) {
        auto& progress = GetPlayer().GetProgress();
        progress.SetMaxWorld(city);
        progress.SetMaxLevel(level);
        progress.UnlockAllProgressBelowMaxLevel();
        World::Get().LoadScene("MenuScene");
        Step(5);
        World::Get().FindComponent<TitleTransition>()->PlayTitleTransition(city);
        const auto map = World::Get().FindComponent<LevelMapBehaviour>(true);
        auto& popups = Popup::PopupManager::GetInstance();
        StepUntil([&] {
            if (popups.HasOpenPu()) popups.ClosePU();   // of events that begin
            return map->IsActivated() && !map->IsInBlockingQueue();
        });
        Step(60);
        Engine::Texture::DropUnseen();
        Engine::Renderer::Draw(&screen);
        mapBytes = std::max(mapBytes, Engine::Texture::GetLoadedBytes());

        map->GetComponent<LevelEntry>()->PlayWorldLevel(level);
        StepUntil([&] { return popups.GetCurrentPopupName() == "PopupPlay"; });
        Step(60);
        popups.GetCurrentPopup()->GetObject().Find("Panel/Play")->GetComponent<Engine::Button>()->clicked();
        StepUntil([] { return !Zuzivaz::ZuzivazSceneManager::IsNull(); });
        Step(1200);
    }

    std::size_t mapBytes = 0;   // of the pages that the map needs to show itself

private:
    void Step(int frames) {
        for (int i = 0; i < frames; ++i) {
            World::Get().Step(1.0 / 60);
            if (++stepped % 4 == 0) Engine::Renderer::Draw(&screen);
        }
    }
    template <class Condition>
    void StepUntil(const Condition& isReached) {
        while (!isReached()) Step(1);
    }

    NewPlayer player;
    Engine::Texture screen{750, 1334};
    int stepped = 0;
};

// What the graphics card holds in the last city's level, compared with the first one's.
void TextureMemory(benchmark::State& state) {
    for (auto _ : state) {
        Tour tour;
        std::size_t first = 0, largest = 0;
        for (int city = 0; city < cityCount; ++city) {
            tour.Visit(city);
            const std::size_t loaded = Engine::Texture::GetLoadedBytes();
            if (city == 0) first = loaded;
            largest = std::max(largest, loaded);
        }
        state.counters["first_MB"] = static_cast<double>(first) / (1 << 20);
        state.counters["map_MB"] = static_cast<double>(tour.mapBytes) / (1 << 20);
        state.counters["ratio"] = static_cast<double>(largest) / static_cast<double>(first);
    }
}
BENCHMARK(TextureMemory)->Iterations(1)->Unit(benchmark::kMillisecond);

}  // namespace
