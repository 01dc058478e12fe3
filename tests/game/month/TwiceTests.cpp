#include <gtest/gtest.h>

#include <algorithm>
#include <cstdlib>
#include <ctime>
#include <functional>
#include <map>
#include <optional>
#include <string>
#include <vector>

#include <fmt/format.h>

#include "engine/core/Random.h"
#include "engine/platform/Platform.h"
#include "engine/scene/World.h"
#include "engine/ui/Button.h"
#include "game/Lives.h"
#include "game/analytics/records/AnalyticsItemReceivedData.h"
#include "game/backend/BackendTroubles.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/config/GameConfigurationWrapper.h"
#include "game/config/documents/Encryption.h"
#include "game/events/BattlePassManager.h"
#include "game/foundation/extensions/GenericEnumerableExtensions.h"
#include "game/maps/MapTest.h"
#include "game/maps/hud/InterfaceLandmarkUi.h"
#include "game/maps/hud/InterfaceQuickStartButton.h"
#include "game/month/Outside.h"
#include "game/month/Tour.h"
#include "game/play/controller/LevelEnd.h"
#include "game/play/views/GameView.h"
#include "game/state/events/BattlePassSetting.h"
#include "game/state/events/ClubSettings.h"
#include "game/state/events/DailyChallengeSetting.h"
#include "game/state/events/MiniTournamentSetting.h"
#include "game/state/events/StreakEventSetting.h"
#include "game/state/liveops/MicroEventsSetting.h"
#include "game/state/liveops/OffersSetting.h"
#include "game/state/trees/UserConsumables.h"
#include "game/state/trees/UserSettings.h"
#include "services/Services.h"

namespace Corvex {
namespace {

using Engine::Clock;
using Engine::Json;
using Engine::World;
using namespace std::chrono_literals;

// What is wrong for an hour.
struct Trouble {
    std::string name;
    std::chrono::hours ahead{0};                // the phone's clock
    bool isOnline = true;
    std::function<void(Json& game)> misprint;   // of the configuration
};
using Troubles = std::vector<Trouble>;

struct Kind {
    const char* name;
    std::function<Troubles()> list;
    bool wins = false;       // a level meanwhile; without an event none of it counts for that
    bool restarts = false;   // the game, when something goes wrong and when it is right again

    friend void PrintTo(const Kind& kind, std::ostream* out) { *out << kind.name; }
};

// What may last, and why.
constexpr std::pair<std::string_view, const char*> mayLast[] = {
    {"impressionId", "each has a name of its own"},
    {"/tileSetEvent/first", "drawn by lot"},
    {"/tileSetEvent/second", "drawn by lot"},
    {"/tileSetEvent/third", "drawn by lot"},
    {"tomorrow: /dailyChallenges/", "drawn by lot"},
    {"/endedRuns", "notes of what a wrong date has ended"},
    {"/paidBattlePassEnds", "notes of what he has paid for"},
};

void Say(const std::string& what) {
    fmt::print("{:6.1f} s: {}\n", static_cast<double>(std::clock()) / CLOCKS_PER_SEC, what);
    std::fflush(stdout);
}

// Somebody who has everything half done lives the same day twice: once all is well, and once something is wrong for an hour, in which
// he plays, too. He ends with the same, no less and no more.
class Twice : public MapTest, public testing::WithParamInterface<Kind> {
protected:
    using Saved = std::map<std::string, Json>;

    Twice() {
        EndGame();
        Clock::SetLocalZone("Europe/Berlin");
        StartGame(noon - 24h);
        Reach({3, 21});
        GetProgress().SetMaxEngagedLevel(GetProgress().GetCurrentLevelIndex());
        GetPlayer().GetConsumables().SetGold(3000);
        GetPlayer().SaveNow();
        Come({}, -24h, true);
        Win();
        Come({}, 0h, true);
        Win();
        BeginEverything();
        Outside::FoundClub();
        Play::Until([] { return GetPlayer().GetSettings().GetClubSettings().IsInClub(); });
        GetPlayer().SyncWithServer();
        Play::For(3);
        game.emplace();
        Say("begun");
    }
    ~Twice() override { errors.clear(); }   // he may read of what is missing

    Saved Live(const Trouble& trouble) {
        const bool restarts = GetParam().restarts;
        EndGame();
        game->Restore();
        ahead = 0h;
        Come({}, 1h, true);
        Come(trouble, 2h, restarts);
        TakeGifts();
        if (GetParam().wins) Win();
        Come({}, 3h, restarts);
        TakeGifts();
        Win();
        Saved saved;
        Note(saved, "today");
        Come({}, 24h, true);
        Note(saved, "tomorrow");
        Say(fmt::format("{}: gold {} level {}/{}", trouble.name, GetPlayer().GetConsumables().GetGold(), GetProgress().GetMaxWorld(), GetProgress().GetMaxLevel()));
        return saved;
    }

private:
    void BeginEverything() {
        UserConsumables& goods = GetPlayer().GetConsumables();
        UserSettings& settings = GetPlayer().GetSettings();
        goods.SetPiggyBankGold(1500);
        goods.SetHearts(3);
        goods.SetLastHeartAt(Clock::GetUtc() - 10min);
        goods.SetFreeHeartCooldownSeconds(1500);
        goods.UpdateVirtualGoods(AnalyticsDataDispatching::AnalyticsItemReceivedData(),
                                 UserConsumables::Goods{{GoodType::UnlimitedBoostBomb, 600}, {GoodType::UnlimitedHeart, 60 * 24 * 4}, {GoodType::BattlePassTicket, 1}});
        goods.SetUnspunGoldenSpins(1);
        settings.SetFreeGoldTimeoutSeconds(3000);
        GetProgress().GetTileSet(101).SetCount(45);
        GetProgress().GetTileSet(103).SetOwned(true);
        settings.SetSelectedTileSetId(103);
        const auto pass = DataFramework::Get<BattlePassManager>();
        pass->AddCollectedPoints(50);
        BattlePassSetting& gifts = GetProgress().GetEvent<BattlePassSetting>();
        for (int level = 0; level <= pass->GetCurrentLevel(); ++level) gifts.CollectFreeRewardAt(level), gifts.CollectPaidRewardAt(level);
        for (const auto& offer : GetConfiguration().offers) {
            OfferSetting& state = settings.GetOffers()[offer];
            if (!Begin(state, offer) || offer.bundleIds.empty()) continue;
            if (const auto bundle = GetConfiguration().GetBundleById(offer.bundleIds.front())) state.PurchaseBundle(*bundle);
        }
        for (const auto& task : GetConfiguration().microEvents) {
            MicroEventSetting& state = settings.GetMicroEvents()[task];
            if (Begin(state, task)) state.ProgressFor(task, 1);
        }
        StreakEventSetting& tower = GetProgress().GetEvent<StreakEventSetting>();
        for (int i = 0; tower.IsActive() && i < 9; ++i) tower.IncreaseCurrentNode();
        MiniTournamentSetting& race = GetProgress().GetEvent<MiniTournamentSetting>();
        if (race.IsActive()) race.SetPlayerCurrentStreak(1);
        GetProgress().GetDailyChallenges()[0].SetCollected(99999);
        for (const auto& event : GetProgress().GetEvents()) Say(fmt::format("event {} {}", static_cast<int>(event->GetEventType()), event->IsConfigurableActive()));
    }
    static bool Begin(auto& state, const auto& record) {
        if (state.CanActivate(record)) {
            state.MakeAvailable();
            state.Activate(record, Placements::None, "New");
        }
        Say(fmt::format("{} {}", record.id, state.IsActive(record)));
        return state.IsActive(record);
    }

    // He has put the phone away, and comes back to a world in which this is wrong.
    void Come(const Trouble& trouble, std::chrono::hours hour, bool restarts) {
        World::Get().SetFocus(false);
        World::Get().SetPaused(true);
        if (restarts) EndGame();
        Clock::Stop(noon + hour + ahead);
        Clock::SetPhone(noon + hour + trouble.ahead);
        ahead = trouble.ahead;
        BackendTroubles::Get().clockAhead = std::chrono::duration<double>(ahead).count();
        Outside::Misprint([misprint = trouble.misprint](Json& own) {
            DrawNoGifts(own);
            if (misprint) misprint(own);
        });
        DrawAnew();
        if (restarts) {
            Services::Install();
            Outside::Open();
        }
        Engine::Platform::SetNetworkReachability(trouble.isOnline ? Engine::NetworkReachability::ReachableViaLocalAreaNetwork
                                                                  : Engine::NetworkReachability::NotReachable);
        if (restarts) {
            World::Get().LoadScene("LoadingScene");
            ASSERT_TRUE(Play::Happens([] { return GetPlayer().IsInitialized(); }));
        } else {
            World::Get().SetPaused(false);
            World::Get().SetFocus(true);
        }
        EXPECT_TRUE(Tour::Rest()) << Play::DescribeScreen();
        map = World::Get().FindComponent<LevelMapBehaviour>();
    }

    // What boxes hold is drawn by lot, and that by the moment.
    static void DrawNoGifts(Json& own) {
        for (Json& bundle : own["bundles"]) {
            if (!bundle.contains("randomizer")) continue;
            Json& lot = bundle["randomizer"];
            lot["goodWeights"] = {{"Gold", 1}};
            lot["minValue"] = lot["maxValue"];
            if (lot.contains("maxPiggyGoldValue")) lot["minPiggyGoldValue"] = lot["maxPiggyGoldValue"];
        }
    }

    // The same lots come in both lives.
    static void DrawAnew() {
        Engine::Random::Seed(1);
        Extension::GenericEnumerableExtensions::GetRand() = Zuzivaz::Helper::Random(1);
    }

    void Win() {
        DrawAnew();
        TapOn(*map->GetComponentInChildren<InterfaceQuickStartButton>());
        PlayFromPopup();
        if (HasFatalFailure()) return;
        GetModel().SetDebugButtonTriggered(Zuzivaz::GameState::Won);
        GetModel().SetGameScore(1000);
        controller->GetEnd().Win();
        controller->GetView()->ClearView(false);
        DrawAnew();
        LeaveWonLevel();
        EXPECT_TRUE(Tour::Rest()) << Play::DescribeScreen();
    }

    // The day's tasks, and landmarks.
    void TakeGifts() {
        for (const char* place : {"Left/Tasks", "Right/Landmark", "Right/Landmark", "Right/Landmark"}) {
            const auto button = Play::Find(fmt::format("Menu/MainMenu/Pages/Map/LevelMap/Controls/{}/Look", place));
            const bool isLandmark = place[0] == 'R';
            if (isLandmark && (!InterfaceLandmarkUi::GetInstance() || !InterfaceLandmarkUi::GetInstance()->IsClaimable())) continue;
            if (!button || !Play::FindTouchPoint(button->GetTransform())) {
                Say(std::string("no ") + place);
                continue;
            }
            DrawAnew();
            Play::Tap(button->GetTransform());
            Play::For(4);
            for (const auto& each : World::Get().FindComponents<Engine::Button>()) {
                if (!each || each->GetObject().GetName() != "Claim" || !Play::FindTouchPoint(*each)) continue;
                Play::Tap(each->GetTransform());
                Play::For(2);
                Say("claimed");
                break;
            }
            EXPECT_TRUE(Tour::Rest()) << Play::DescribeScreen();
        }
    }

    static void Note(Saved& saved, std::string_view when) {
        const Json all = Setting<>::MergeSettingsToJsonDataLocally(GetPlayer().GetSavedTrees()).flatten();
        for (const auto& [key, value] : all.items()) {
            const std::string name = fmt::format("{}: {}", when, key);
            const bool lasts = std::ranges::any_of(mayLast, [&](const auto& each) { return name.find(each.first) != name.npos; });
            if (!value.is_null() && !lasts) saved[name] = value;
        }
    }

    const Engine::UtcTime noon = std::chrono::sys_days(std::chrono::year(2027) / 1 / 19) + 11h;   // a Tuesday
    std::optional<SavedGame> game;   // before that day
    std::chrono::hours ahead{0};
};

// Moments may be some minutes apart: he reads more or less on the way.
bool IsSame(const Json& one, const Json& other) {
    constexpr std::int64_t anyDate = 1'500'000'000'000, minutes = 600'000;
    const bool areDates = one.is_number_integer() && other.is_number_integer() && one > anyDate && other > anyDate;
    return areDates ? std::abs(one.get<std::int64_t>() - other.get<std::int64_t>()) < minutes : one == other;
}

TEST_P(Twice, EndsWithTheSame) {
    auto usual = Live({.name = "usual"});
    for (const Trouble& trouble : GetParam().list()) {
        if (const char* only = std::getenv("ONLY"); only && trouble.name.find(only) == trouble.name.npos) continue;
        if (HasFatalFailure()) return;
        auto saved = Live(trouble);
        for (const auto& [key, value] : usual) {
            if (!IsSame(saved[key], value)) ADD_FAILURE() << trouble.name << ": " << key << " is " << saved[key].dump() << ", usually " << value.dump();
        }
        for (const auto& [key, value] : saved) {
            if (!usual.contains(key) && !value.is_null()) ADD_FAILURE() << trouble.name << ": " << key << " is " << value.dump() << ", usually nothing";
        }
    }
}

Troubles ListClocks(bool isOnline) {
    return {{"none", 0h, isOnline}, {"3 hours back", -3h, isOnline}, {"3 hours ahead", 3h, isOnline},
            {"2 days back", -48h, isOnline}, {"2 days ahead", 48h, isOnline}, {"40 days ahead", 960h, isOnline}};
}
Troubles ListClocksOnline() { return ListClocks(true); }
Troubles ListClocksOffline() { return ListClocks(false); }

void FindLists(const Json& part, const std::string& path, std::vector<std::string>& lists) {
    for (const auto& [key, value] : part.items()) {
        if (value.is_object()) FindLists(value, path + "/" + key, lists);
        if (value.is_array() && !value.empty() && value[0].is_object()) lists.push_back(path + "/" + key);
    }
}

// One for each list of the configuration whose rows have that field, or for each list.
Troubles ListRows(const char* field, void (*change)(Json& row)) {
    const Json game = Encryption::GetCheckedJsonData("gameConfiguration").value_or(Json::object());
    std::vector<std::string> lists;
    FindLists(game, "", lists);
    Troubles all;
    for (const std::string& list : lists) {
        const Json::json_pointer place(list);
        if (std::ranges::none_of(game[place], [&](const Json& row) { return !field || row.contains(field); })) continue;
        all.push_back({.name = list, .misprint = [=](Json& own) {
            if (!field) own[place] = Json::array();
            for (Json& row : own[place]) {
                if (row.contains(field)) change(row);
            }
        }});
    }
    return all;
}
Troubles ListWithdrawn() { return ListRows(nullptr, nullptr); }
Troubles ListRenamed() {
    return ListRows("id", [](Json& row) { row["id"] = row["id"].is_string() ? Json(row["id"].get<std::string>() + "B") : Json(row["id"].get<int>() + 700); });
}
Troubles ListRenumbered() { return ListRows("numericId", [](Json& row) { row["numericId"] = row["numericId"].get<int>() + 700; }); }
Troubles ListEnded() { return ListRows("end", [](Json& row) { row["end"] = {{"endTimestamp", 1'800'000'000'000 - 86'400'000}}; }); }   // 2027-01-14

Troubles ListCities() {
    Troubles all;
    for (int i = 0; i < 4; ++i) {
        const auto change = [&](const char* how, void (*misprint)(Json& cities, int i)) {
            all.push_back({.name = fmt::format("city {} {}", i, how), .misprint = [=](Json& own) { misprint(own["contentContainer"]["cities"], i); }});
        };
        change("withdrawn", [](Json& cities, int i) { cities.erase(static_cast<std::size_t>(i)); });
        change("postponed", [](Json& cities, int i) { cities[i]["releaseTimestamp"] = 1'900'000'000'000; });
        change("shorter", [](Json& cities, int i) {
            cities[i]["levelCount"] = 20;
            cities[i]["gates"] = Json::array({cities[i]["gates"][0]});
        });
    }
    return all;
}

constexpr bool restarts = true;
INSTANTIATE_TEST_SUITE_P(, Twice, testing::Values(Kind{"Clock", ListClocksOnline, true}, Kind{"ClockRestarted", ListClocksOnline, true, restarts},
        Kind{"ClockOffline", ListClocksOffline, true}, Kind{"ClockOfflineRestarted", ListClocksOffline, true, restarts},
        Kind{"Withdrawn", ListWithdrawn}, Kind{"WithdrawnRestarted", ListWithdrawn, false, restarts},
        Kind{"Renamed", ListRenamed}, Kind{"Renumbered", ListRenumbered}, Kind{"Ended", ListEnded}, Kind{"EndedRestarted", ListEnded, false, restarts},
        Kind{"City", ListCities}, Kind{"CityRestarted", ListCities, false, restarts}),
    [](const auto& each) { return std::string(each.param.name); });

}  // namespace
}  // namespace Corvex
