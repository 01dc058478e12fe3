#include <benchmark/benchmark.h>
#include <unistd.h>

#include "engine/core/Log.h"
#include "engine/platform/Files.h"
#include "engine/platform/Preferences.h"
#include "game/foundation/settings/PreferenceStoreExtension.h"
#include "game/state/storage/EncryptedJsonFileStorage.h"
#include "game/state/trees/UserConsumables.h"
#include "game/state/trees/UserProgress.h"

namespace Corvex {
namespace {

using Extension::PreferenceStoreExtension;

// A player who has won 600 levels, or none.
class Player {
public:
    explicit Player(bool hasPlayed) {
        Engine::Log::SetPrinting(false);
        Engine::Files::SetDataFolder(std::filesystem::temp_directory_path() /
                                     ("state-bench-" + std::to_string(getpid())));
        for (int index = 0; hasPlayed && index < 600; ++index) {
            LevelSetting& level = progress.GetLevel({index / 60, index % 60});
            level.SetMaxScore(1000 + index);
            level.SetStarCount(3);
            level.SetWinCount(1);
            level.GetTournamentScore(TournamentTypes::UserBlueStar).SetScore(3);
        }
        progress.SetMaxWorld(9);
        Engine::Log::SetPrinting(true);
    }

    UserProgress progress;
    UserConsumables consumables{progress};
    Setting<>::Roots trees = {&progress, &consumables};
};

// Only measures the work on the main thread.
void SaveToFile(benchmark::State& state) {
    Player player(true);
    for (auto _ : state) {
        EncryptedJsonFileStorage::Save(player.trees);
        state.PauseTiming();
        EncryptedJsonFileStorage::Wait();
        state.ResumeTiming();
    }
}
BENCHMARK(SaveToFile)->Unit(benchmark::kMillisecond);

void LoadFromFile(benchmark::State& state) {
    Player player(true);
    EncryptedJsonFileStorage::Save(player.trees);
    for (auto _ : state) {
        state.PauseTiming();
        Player fresh(false);
        state.ResumeTiming();
        EncryptedJsonFileStorage::Load(fresh.trees);
    }
}
BENCHMARK(LoadFromFile)->Unit(benchmark::kMillisecond);

// Saves the changes after a won level.
void SaveToPrefs(benchmark::State& state) {
    Player player(true);
    SettingTexts changes;
    player.progress.changed.Add([&](Setting<>& leaf) { changes[leaf.GetStringIdentifier()] = leaf.ValueString(); });
    int score = 5000;
    for (auto _ : state) {
        LevelSetting& level = player.progress.GetLevel({3, ++score % 60});
        level.SetMaxScore(score);
        level.SetWinCount(score);
        PreferenceStoreExtension::SaveToPrefs(std::exchange(changes, {}), 600);
    }
    PreferenceStoreExtension::WaitForBackup();
}
BENCHMARK(SaveToPrefs)->Unit(benchmark::kMillisecond);

void SaveEverythingToPrefs(benchmark::State& state) {
    Player player(true);
    for (auto _ : state) {
        SettingTexts everything;
        for (const Setting<>* tree : player.trees) tree->SaveToDictionary(everything);
        PreferenceStoreExtension::SaveToPrefs(everything, 600);
        state.PauseTiming();
        Engine::Preferences::DeleteAll();
        state.ResumeTiming();
    }
}
BENCHMARK(SaveEverythingToPrefs)->Unit(benchmark::kMillisecond);

void LoadFromPrefs(benchmark::State& state) {
    Player player(true);
    SettingTexts everything;
    for (const Setting<>* tree : player.trees) tree->SaveToDictionary(everything);
    PreferenceStoreExtension::SaveToPrefs(everything, 600);
    for (auto _ : state) {
        state.PauseTiming();
        Player fresh(false);
        Engine::Preferences::Close();
        state.ResumeTiming();
        for (Setting<>* tree : fresh.trees) tree->LoadFromPrefs();
    }
}
BENCHMARK(LoadFromPrefs)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace Corvex
