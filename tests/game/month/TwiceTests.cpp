#include <gtest/gtest.h>

#include <algorithm>
#include <functional>
#include <map>
#include <optional>
#include <string>
#include <vector>

#include <fmt/format.h>

#include "engine/core/Random.h"
#include "engine/platform/Platform.h"
#include "engine/platform/Preferences.h"
#include "engine/scene/World.h"
#include "engine/ui/Button.h"
#include "game/Lives.h"
#include "game/analytics/records/AnalyticsItemReceivedData.h"
#include "game/backend/BackendTroubles.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/config/GameConfigurationWrapper.h"
#include "game/config/documents/Encryption.h"
#include "game/events/BattlePassManager.h"
#include "game/foundation/extensions/DateTimeExtension.h"
#include "game/foundation/extensions/GenericEnumerableExtensions.h"
#include "game/maps/MapTest.h"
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

constexpr Engine::UtcTime noon = std::chrono::sys_days(std::chrono::year(2027) / 1 / 19) + 11h;   // in Berlin, on a Tuesday

// A problem that lasts for an hour.
struct Trouble {
    std::string name;
    std::chrono::hours ahead{0};   // how far the device's clock is ahead; negative if it is behind
    bool isOnline = true;
    std::function<void(Json& game)> changeConfiguration;   // makes a mistake in the backend's configuration
    bool isSlow = false;           // the device is slow all day
    bool isUpdated = false;        // the game was just updated
    bool isRebooted = false;       // the device was just restarted, so only its own clock tells the date
};

struct Kind {
    const char* name;
    std::vector<Trouble> (*list)();
    bool restarts;   // restart the game when the problem begins, and when it ends
    bool wins;       // win a level during the problem
    void (*publish)(Json& game) = nullptr;   // changes the backend's configuration in all runs, but not the built-in configuration
    WorldLevelIndex place = {3, 21};   // the player's level

    friend void PrintTo(const Kind& kind, std::ostream* out) { *out << kind.name; }
};

// Allowed differences between the saved states of the two runs. An entry applies if the problem's name contains `trouble`, and the
// saved key contains `saved`.
struct {
    std::string_view trouble, saved;
    const char* reason;
} constexpr knownDifferences[] = {
    {"", "/impressionId", "a random ID"},
    {"", "/tileSetEvent/", "random"},
    {"", "tomorrow: /dailyChallenges/", "random"},
    {"", "/paidBattlePassEnds", "remembers paid passes, in case the date was wrong"},
    {"", "/_pE", "marks items that have ever been changed"},
    {"", "/eocTournamentId", "the player has seen the endless levels"},
    {"wrong date", "/dailyChallenges/", "each day has other tasks"},
    {"wrong date", "event /", "the event begins again"},
    {"wrong date", "/lastSuperBoosterType", "the event on the wrong date has another booster"},
    {"wrong date", "/tileSets/201/", "its season is over"},
    {"wrong date", "/microEvents/", "there is a pause before the task begins again"},
    {"slow phone", "/luckyWheel/currentSeed", "random"},
    {"offline", "/offers/", "some offers begin before a level, but need the store"},
    {"offline", "/piggyBankGold", "the piggy bank saves nothing without a store"},
    {"/events withdrawn", "event /", "the event begins again"},
    {"day's wheel withdrawn", "/luckyWheel/startedTimestamp", "the event begins again"},
    {"day's wheel withdrawn", "/luckyWheel/currentSeed", "random"},
    {"/events renamed", "event /", "the event begins again"},
    {"/events renamed", "/gold", "rewards are paid when the event ends"},
    {"/events ended", "event /", "the event begins again"},
    {"/offers ended", "/offers/", "the offer begins again"},
    {"/offers ended", "/seenOfferId", "the offer begins again"},
    {"/microEvents ended", "/microEvents/", "there is a pause before the task begins again"},
    {"updated, offline", "/gold", "the built-in gift boxes have random contents"},
    {"city 3 shorter", "/world/3/collection/", "the gates of the shorter city are behind the player, and stay open"},
};

// Plays the same day twice: once normally, and once with a problem that lasts for an hour. Before that day, the player has made
// some progress in all events and tasks. Both runs must end with the same saved state.
class Twice : public MapTest, public testing::WithParamInterface<Kind> {
protected:
    using Saved = std::map<std::string, Json>;

    // With FRAMES=50, the frames of the two runs would have different lengths, and the runs would draw different random numbers.
    const Play::SlowPhone evenFrames{0};

    Twice() {
        EndGame();
        Clock::SetLocalZone("Europe/Berlin");
        StartGame(noon - 24h);
        Reach(GetParam().place);
        GetProgress().SetMaxEngagedLevel(GetProgress().GetCurrentLevelIndex());
        GetPlayer().GetConsumables().SetGold(3000);
        GetPlayer().SaveNow();
        for (const auto hour : {-24h, 0h}) {
            Come({}, hour, true);
            Win();
        }
        BeginEverything();
        Outside::FoundClub();
        Play::Until([] { return GetPlayer().GetSettings().GetClubSettings().IsInClub(); });
        GetPlayer().SyncWithServer();
        Play::For(3);
        game.emplace();
    }
    ~Twice() override { errors.clear(); }   // ignores errors that the problems cause

    Saved Live(const Trouble& trouble) {
        SCOPED_TRACE(trouble.name);
        const bool restarts = GetParam().restarts;
        std::optional<Play::SlowPhone> phone;
        if (trouble.isSlow) phone.emplace();
        Saved saved;
        EndGame();
        game->Restore();
        Come({}, 1h, true);
        if (trouble.isUpdated) {   // simulates an update of the game, and the first start after it
            Engine::Preferences::SetText("gameVersion", "1.0.0");
            Come(trouble, 2h, true);
        }
        Come(trouble, 2h, restarts);
        TakeGifts();
        if (GetParam().wins) Win();
        Come({}, 3h, restarts);
        TakeGifts();
        Win();
        Note(saved, "today");
        Come({}, 24h, true);
        Note(saved, "tomorrow");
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
        goods.SetUnspunGoldenSpins(1);
        const UserConsumables::Goods bought = {
            {GoodType::UnlimitedBoostBomb, 600}, {GoodType::UnlimitedHeart, 60 * 24 * 4}, {GoodType::BattlePassTicket, 1}};
        goods.UpdateVirtualGoods(AnalyticsDataDispatching::AnalyticsItemReceivedData(), bought);
        settings.SetFreeGoldTimeoutSeconds(3000);
        GetProgress().GetTileSet(101).SetCount(45);
        GetProgress().GetTileSet(103).SetOwned(true);
        GetProgress().GetTileSet(201).SetCount(50);   // the winter tile set
        settings.SetSelectedTileSetId(103);

        const auto pass = DataFramework::Get<BattlePassManager>();
        pass->AddCollectedPoints(50);
        BattlePassSetting& gifts = GetProgress().GetEvent<BattlePassSetting>();
        for (int level = 0; level <= pass->GetCurrentLevel(); ++level) {
            gifts.CollectFreeRewardAt(level);
            gifts.CollectPaidRewardAt(level);
        }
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
        for (int i = 0; tower.IsActive() && i < 9; ++i) tower.ClimbOneFloor();
        GetProgress().GetEvent<MiniTournamentSetting>().SetPlayerCurrentStreak(1);
        GetProgress().GetDailyChallenges()[0].SetCollected(99999);
    }
    static bool Begin(auto& state, const auto& record) {
        if (state.CanActivate(record)) {
            state.MakeAvailable();
            state.Activate(record, Placements::None, "New");
        }
        return state.IsActive(record);
    }

    // Leaves the game, and resumes or restarts it with this problem.
    void Come(const Trouble& trouble, std::chrono::hours hour, bool restarts) {
        World::Get().SetFocus(false);
        World::Get().SetPaused(true);
        if (restarts) EndGame();
        if (trouble.isRebooted) Engine::Preferences::SetText("knownDate", "");
        Clock::Stop(noon + hour + std::exchange(ahead, trouble.ahead));
        Clock::SetPhoneUtc(noon + hour + ahead);
        BackendTroubles::Get().clockAhead = std::chrono::duration<double>(ahead).count();
        Outside::ChangeConfiguration([change = trouble.changeConfiguration](Json& own) {
            FixRandomGifts(own);
            if (GetParam().publish) GetParam().publish(own);
            if (change) change(own);
        });
        SeedRandom();
        if (restarts) {
            Services::Install();
            Outside::Install();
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
        EXPECT_TRUE(Tour::CloseNews()) << Play::DescribeScreen();
        map = World::Get().FindComponent<LevelMapBehaviour>();
    }

    // Makes all random draws the same in both runs.
    static void SeedRandom() {
        Engine::Random::Seed(1);
        Extension::GenericEnumerableExtensions::GetRand() = Zuzivaz::Helper::Random(1);
    }
    // Gives gift boxes fixed contents. Otherwise these would depend on the time, even with the same seed. Hard levels get
    // the same gifts as others, because these tests change the list of cities, and with it which endless levels are hard.
    static void FixRandomGifts(Json& own) {
        own["ui"]["hardLevelGifts"] = own["ui"]["levelGifts"].back();
        for (Json& event : own["events"]) {
            if (event.contains("hardLevelMultiplier")) event["hardLevelMultiplier"] = 1;
        }
        for (Json& bundle : own["bundles"]) {
            if (!bundle.contains("randomizer")) continue;
            Json& lot = bundle["randomizer"];
            lot["goodWeights"] = {{"Gold", 1}};
            lot["minValue"] = lot["maxValue"];
            if (lot.contains("maxPiggyGoldValue")) lot["minPiggyGoldValue"] = lot["maxPiggyGoldValue"];
        }
    }

    void Win() {
        SeedRandom();
        TapOn(*map->GetComponentInChildren<InterfaceQuickStartButton>());
        PlayFromPopup();
        if (HasFatalFailure()) return;
        GetModel().ForceGameState(Zuzivaz::GameState::Won);
        GetModel().SetGameScore(1000);
        controller->GetLevelEnd().Win();
        controller->GetView()->ClearView(false);
        SeedRandom();
        LeaveWonLevel();
        EXPECT_TRUE(Tour::CloseNews()) << Play::DescribeScreen();
    }

    // Collects the rewards for one finished daily task and for up to two landmarks.
    void TakeGifts() {
        for (const char* place : {"Tasks", "Landmark", "Landmark"}) {
            const auto buttons = map->GetMenuSceneRoot()->GetComponentsInChildren<Engine::Button>();
            const auto button = std::ranges::find_if(buttons, [&](const auto& each) {
                return each->GetObject().GetPath().ends_with(fmt::format("/{}/Look", place)) && Play::FindTouchPoint(*each);
            });
            if (button == buttons.end()) continue;
            SeedRandom();
            TapOn(**button);
            Play::For(4);
            for (const auto& each : World::Get().FindComponents<Engine::Button>()) {
                if (each->GetObject().GetName() != "Claim" || !Play::FindTouchPoint(*each)) continue;
                TapOn(*each);
                break;
            }
            Play::For(2);
            EXPECT_TRUE(Tour::CloseNews()) << Play::DescribeScreen();
        }
    }

    static void Note(Saved& saved, const char* when) {
        const Json all = Setting<>::MergeSettingsToJsonDataLocally(GetPlayer().GetSavedTrees()).flatten();
        for (const auto& [key, value] : all.items()) {
            const bool isEvent = std::ranges::any_of(GetProgress().GetEvents(), [&](const auto& event) {
                return key.starts_with("/" + event->GetName() + "/");
            });
            if (!value.is_null()) saved[fmt::format("{}: {}{}", when, isEvent ? "event " : "", key)] = value;
        }
    }

    std::optional<SavedGame> game;   // the state before the day that is played twice
    std::chrono::hours ahead{0};
};

// Times may differ by some minutes, because popups can take longer in one of the runs.
bool IsSame(const Json& one, const Json& other) {
    constexpr std::int64_t anyDate = 1'500'000'000'000, minutes = 600'000;
    const bool areDates = one.is_number_integer() && other.is_number_integer() && one > anyDate && other > anyDate;
    return areDates ? std::abs(one.get<std::int64_t>() - other.get<std::int64_t>()) < minutes : one == other;
}

TEST_P(Twice, ProblemForAnHourDoesntChangeTheSavedState) {
    auto usual = Live({});
    for (const Trouble& trouble : GetParam().list()) {
        if (HasFatalFailure()) return;
        auto saved = Live(trouble);
        for (const auto& [key, value] : usual) saved.try_emplace(key);
        for (const auto& [key, value] : saved) {
            const bool lasts = std::ranges::any_of(knownDifferences, [&](const auto& each) {
                return trouble.name.find(each.trouble) != trouble.name.npos && key.find(each.saved) != key.npos;
            });
            if (lasts || IsSame(value, usual[key])) continue;
            ADD_FAILURE() << trouble.name << ", " << key << ": " << value.dump() << ", usually " << usual[key].dump();
        }
    }
}

// --- Lists of problems for the test `Twice`

std::vector<Trouble> ListClocks() {
    return {{"3 hours back", -3h}, {"3 hours ahead", 3h}, {"2 days back", -48h}, {"2 days ahead", 48h}, {"40 days ahead", 960h}};
}
std::vector<Trouble> ListClocksOffline() {
    std::vector<Trouble> all = ListClocks();
    all.push_back({"right"});
    for (Trouble& each : all) {
        each.name += ", offline";
        each.isOnline = false;
    }
    return all;
}
std::vector<Trouble> ListWrongDates() {
    return {{.name = "wrong date, offline", .ahead = 960h, .isOnline = false, .isRebooted = true}};
}

void FindLists(const Json& part, const std::string& path, std::vector<std::string>& lists) {
    for (const auto& [key, value] : part.items()) {
        if (value.is_object()) FindLists(value, path + "/" + key, lists);
        if (value.is_array() && !value.empty() && value[0].is_object()) lists.push_back(path + "/" + key);
    }
}

// Returns a problem for each list in the configuration whose rows have this field.
std::vector<Trouble> ListRows(const char* what, const char* field, void (*change)(Json& rows)) {
    const Json game = Encryption::GetCheckedJsonData("gameConfiguration").value_or(Json::object());
    std::vector<std::string> lists;
    FindLists(game, "", lists);
    std::vector<Trouble> all;
    for (const std::string& list : lists) {
        const Json::json_pointer place(list);
        const bool hasField = std::ranges::any_of(game[place], [&](const Json& row) { return row.contains(field); });
        if (hasField) all.push_back({.name = list + what, .changeConfiguration = [=](Json& own) { change(own[place]); }});
    }
    return all;
}
std::vector<Trouble> ListWithdrawn() {
    std::vector<Trouble> all = ListRows(" withdrawn", "id", [](Json& rows) { rows = Json::array(); });
    all.push_back({.name = "only the day's wheel withdrawn", .changeConfiguration = [](Json& own) {
        std::erase_if(own["events"].get_ref<Json::array_t&>(), [](const Json& event) { return event["id"] == "dailySpin"; });
    }});
    return all;
}
void Rename(Json& rows) {
    for (Json& row : rows) {
        if (row["id"].is_string()) row["id"] = row["id"].get<std::string>() + "B";
        if (row.contains("numericId")) row["numericId"] = row["numericId"].get<int>() + 700;
    }
}
std::vector<Trouble> ListRenamed() { return ListRows(" renamed", "id", Rename); }
std::vector<Trouble> ListEnded() {
    return ListRows(" ended", "end", [](Json& rows) {
        for (Json& row : rows) {
            if (row.contains("end")) row["end"] = {{"endTimestamp", Extension::DateTimeExtension::ToUnixMS(noon - 48h)}};
        }
    });
}

std::vector<Trouble> ListCities(std::initializer_list<int> cities) {
    std::vector<Trouble> all;
    for (const int i : cities) {
        const auto add = [&](const char* what, void (*change)(Json& cities, int i)) {
            all.push_back({.name = fmt::format("city {} {}", i, what),
                           .changeConfiguration = [=](Json& own) { change(own["contentContainer"]["cities"], i); }});
        };
        add("withdrawn", [](Json& cities, int i) { cities.erase(static_cast<std::size_t>(i)); });
        add("postponed", [](Json& cities, int i) { cities[i]["releaseTimestamp"] = 1'900'000'000'000; });
        add("shorter", [](Json& cities, int i) {
            cities[i]["levelCount"] = 20;
            cities[i]["gates"] = Json::array({cities[i]["gates"][0]});
        });
    }
    return all;
}

std::vector<Trouble> ListPhones() { return {{.name = "slow phone", .isSlow = true}}; }
std::vector<Trouble> ListUpdates() {
    return {{.name = "updated", .isUpdated = true}, {.name = "updated, offline", .isOnline = false, .isUpdated = true}};
}
void PublishNewEvents(Json& game) {
    Rename(game["events"]);
    for (Json& event : game["events"]) {
        if (event.contains("superLuckyWheelId")) event["superLuckyWheelId"] = event["superLuckyWheelId"].get<int>() + 700;
    }
}

constexpr Kind kinds[] = {
    // name, troubles, restarts, wins
    {"Clock", ListClocks, false, true},
    {"ClockRestarted", ListClocks, true, true},
    {"ClockOffline", ListClocksOffline, false, true},
    {"ClockOfflineRestarted", ListClocksOffline, true, true},
    {"WrongDateRestarted", ListWrongDates, true, false},
    {"RowsWithdrawn", ListWithdrawn, false, false},   // levels that are won while an event is missing don't count towards the event
    {"RowsRenamed", ListRenamed, true, false},
    {"RowsEnded", ListEnded, false, false},
    {"RowsEndedRestarted", ListEnded, true, false},
    {"CityRestarted", [] { return ListCities({0, 3}); }, true, false},   // the first city, and the player's city
    // The Lantern Festival has levels from these cities.
    {"FestivalRestarted", [] { return ListCities({0, 1, 2}); }, true, true, nullptr, {WorldLevelIndex::endOfContentWorld, 0}},
    {"Phone", ListPhones, true, true},
    {"Updated", ListUpdates, true, true, PublishNewEvents},
};
INSTANTIATE_TEST_SUITE_P(, Twice, testing::ValuesIn(kinds));

}  // namespace
}  // namespace Corvex
