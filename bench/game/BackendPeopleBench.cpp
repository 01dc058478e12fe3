#include <benchmark/benchmark.h>

#include "engine/core/Log.h"
#include "engine/platform/Files.h"
#include "game/backend/CompressionWrapper.h"
#include "game/backend/Lambdas.h"
#include "game/config/documents/Encryption.h"
#include "game/foundation/credentials/CredentialsObject.h"
#include "services/backend/Backend.h"
#include "services/people/Crowd.h"

namespace Corvex {
namespace {

using Engine::Json;

const Lambdas paths = Lambdas::CreateFromJson(*Encryption::GetCheckedJsonData("lambdaAsset"));

Json Ask(Services::Backend& backend, std::string Lambdas::*function, const Json& parameters) {
    const auto request = Engine::WebRequest::Make("POST", "https://within/" + paths.*function);
    request->headers = {{"cognito-identity-id", "bench"}, {"x-api-key", CredentialsObject::GetData().apiGatewayApiKey}};
    request->body = CompressionWrapper::Wrap(parameters).dump();
    return Json::parse(backend.Answer(*request, paths.*function).body);
}

// Returns a backend with a player who has won all cities, and has joined a lively club.
Services::Backend& GetBackend() {
    static Services::Backend backend;
    static const bool isReady = [] {
        Engine::Log::SetPrinting(false);
        const auto folder = std::filesystem::temp_directory_path() / "people-bench";
        std::filesystem::remove_all(folder);
        Engine::Files::SetDataFolder(folder);
        Json worlds = Json::object();
        for (int world = 0; world < 4; ++world) {
            for (int level = 0; level < 60; ++level) {
                worlds[std::to_string(world)]["levels"][std::to_string(level)] = {
                    {"maxScore", 9000}, {"starCount", 3}, {"winCount", 1}};
            }
        }
        Ask(backend, &Lambdas::SyncUser,
            {{"userData", {{"maxEngagedLevel", 240}, {"maxWorld", 3}, {"maxLevel", 59}, {"worlds", worlds}}}});
        Ask(backend, &Lambdas::GetConfiguration, Json::object());   // the game does this early in each session
        const auto& clubs = Services::Crowd::Get().GetClubs();
        const auto club = std::ranges::find_if(clubs, [](const auto& each) {
            return each.data.clubIsPublic && each.linesPerDay > 25 && each.seatCount > 24 && each.seatCount < 29;
        });
        Ask(backend, &Lambdas::ClubsApiJoinClub, {{"clubId", club->id}});
        return true;
    }();
    static_cast<void>(isReady);
    return backend;
}

}  // namespace

// Pages request answers from the backend while they slide in. So each answer must be ready in less than 8 ms, including
// the first one.
static void Answer(benchmark::State& state, std::string Lambdas::*function, Json parameters) {
    Services::Backend& backend = GetBackend();
    const auto begin = std::chrono::steady_clock::now();
    Ask(backend, function, parameters);
    const std::chrono::duration<double, std::milli> first = std::chrono::steady_clock::now() - begin;
    for (auto _ : state) benchmark::DoNotOptimize(Ask(backend, function, parameters));
    state.counters["first ms"] = first.count();
}
BENCHMARK_CAPTURE(Answer, LevelRanking, &Lambdas::GetLevelRanking, Json{{"absoluteLevelIndex", 100}, {"count", 20}})
    ->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(Answer, SuitableClubs, &Lambdas::ClubsApiFetchSuitableClubs, Json::object())
    ->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(Answer, SearchedClubs, &Lambdas::ClubsApiSearchClubs, Json{{"searchFilter", {{"countryCode", "US"}}}})
    ->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(Answer, OwnClub, &Lambdas::ClubsApiGetPrivateClubProfile, Json::object())
    ->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(Answer, TopPlayers, &Lambdas::GetRanking, Json{{"zone", 0}, {"type", 0}})
    ->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(Answer, TopClubs, &Lambdas::GetRanking, Json{{"zone", 0}, {"type", 1}})
    ->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(Answer, Division, &Lambdas::GetLeaderboardRanking, Json{{"tournamentType", 0}, {"limit", 100}})
    ->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(Answer, Sea, &Lambdas::GetLeaderboardRanking, Json{{"tournamentType", 2}, {"limit", 100}})
    ->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(Answer, HallOfFame, &Lambdas::GetHallOfFame, Json::object())->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(Answer, Inbox, &Lambdas::GetInbox, Json{{"excludedCodes", Json::array()}})
    ->Unit(benchmark::kMillisecond);

// Most backend functions calculate the progress of all invented players. This measures only that part.
static void CalculateProgressOfAllPeople(benchmark::State& state) {
    const auto& crowd = Services::Crowd::Get();
    std::int64_t time = 20'600LL * 86'400'000;
    for (auto _ : state) {
        int sum = 0;
        time += 3'600'000;
        for (int seat = 0; seat < crowd.GetSeatCount(); ++seat) sum += crowd.GetBot(seat, time).CountWonLevels(time);
        benchmark::DoNotOptimize(sum);
    }
}
BENCHMARK(CalculateProgressOfAllPeople)->Unit(benchmark::kMillisecond);

}  // namespace Corvex
