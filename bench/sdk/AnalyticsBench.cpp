#include <benchmark/benchmark.h>

#include <filesystem>

#include "engine/core/Random.h"
#include "engine/platform/Files.h"
#include "sdk/analytics/AnalyticsService.h"
#include "sdk/analytics/events/Progress.h"
#include "sdk/common/executor/EngineExecutor.h"

using namespace Vantor::AnalyticsSdk;
using namespace Vantor::CommonSdk;

namespace {

class NoAnswer : public IHttpService {
public:
    explicit NoAnswer(std::shared_ptr<IExecutor> executor) : executor(std::move(executor)) {}

    IFuture<HttpResponse<>> Request(const HttpRequest<>&) override { return executor->CreateSettableFuture<HttpResponse<>>(); }

private:
    const std::shared_ptr<IExecutor> executor;
};

const std::filesystem::path folder = std::filesystem::temp_directory_path() / "sdk-bench";

}  // namespace

// Sends an event with 200 entries. Nearly every event of the game is that large, because it contains data about the player.
// Sending takes 22 µs, and must stay below 50 µs.
static void SendAnEventWith200Entries(benchmark::State& state) {
    Engine::Files::SetDataFolder(folder);
    const auto app = std::make_shared<CommonAppBehavior>();
    const auto thread = EngineThread::Create(app);
    const std::shared_ptr<IExecutor> executor = std::make_shared<EngineExecutor>(thread);
    const auto settings = std::make_shared<AnalyticsSettings>();
    const auto common = CommonSettings::Create("com.example.game");
    common->analyticsGameName = "game";
    settings->commonSettings = common;
    const auto identifiers = std::make_shared<AnalyticsIdentifiers>(AnalyticsIdentifiers::Parts{
        .settings = settings,
        .platform = std::make_shared<PlatformIdentifiersFactory>(std::make_shared<IPlatformIdentifiersNative>(), executor),
        .storage = FileSystemStorageDictionaryFactory(folder).Create("ids"),
        .executor = executor});
    AnalyticsService service({.settings = settings,
                              .sender = std::make_shared<AnalyticsSender>(AnalyticsSender::Parts{
                                  .httpService = std::make_shared<NoAnswer>(executor), .executor = executor, .folder = folder}),
                              .identifiers = identifiers, .executor = executor,
                              .timeFunctions = TimeFunctions::GetInstance(), .appBehavior = app, .folder = folder});
    service.Start();
    vn::analytics::event::GameCustom event{.eventName = "LevelWon"};
    for (int i = 0; i < 200; ++i) {
        Put(event.header.customData, fmt::format("player.inventory.powerUpNumber{}", i), std::to_string(i));
    }
    for (auto _ : state) {
        event.header.eventUUID = {};
        service.Send(event);
    }
    std::filesystem::remove_all(folder);
}
BENCHMARK(SendAnEventWith200Entries)->Unit(benchmark::kMicrosecond);

// Starts the queue with 10,000 unsent message boxes, which is the maximum. The first frame waits until they are read. That
// takes 27 ms, and must stay below 50 ms.
static void StartWith10000Boxes(benchmark::State& state) {
    std::filesystem::create_directories(folder / "boxes");
    const std::string bytes(10'000, 'a');
    for (int i = 0; i < 10'000; ++i) Engine::Files::Write(folder / "boxes" / Engine::Random::MakeGuid(), bytes);
    AnalyticsStatus status;
    for (auto _ : state) {
        MessageBoxQueue queue(folder, {}, status);
        queue.Start();
        if (queue.GetSize() != 10'000 || !queue.Peek()) state.SkipWithError("boxes are missing");
    }
    std::filesystem::remove_all(folder);
}
BENCHMARK(StartWith10000Boxes)->Unit(benchmark::kMillisecond);
