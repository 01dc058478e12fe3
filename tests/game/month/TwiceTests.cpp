#include <gtest/gtest.h>

#include <algorithm>
#include <cctype>
#include <cstdlib>
#include <ctime>
#include <fstream>
#include <functional>
#include <map>
#include <optional>
#include <string>
#include <vector>

#include <fmt/format.h>

#include "engine/core/Clock.h"
#include "engine/core/Random.h"
#include "engine/graphics/Screen.h"
#include "engine/platform/Platform.h"
#include "engine/platform/WebRequest.h"
#include "engine/scene/World.h"
#include "engine/ui/Button.h"
#include "game/Lives.h"
#include "game/analytics/records/AnalyticsItemReceivedData.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/config/GameConfigurationWrapper.h"
#include "game/config/documents/Encryption.h"
#include "game/events/BattlePassManager.h"
#include "game/events/Challenges.h"
#include "game/foundation/credentials/CredentialsObject.h"
#include "game/maps/MapTest.h"
#include "game/maps/city/LevelButton.h"
#include "game/maps/hud/InterfaceLandmarkUi.h"
#include "game/maps/hud/InterfaceQuickStartButton.h"
#include "game/month/Outside.h"
#include "game/month/Tour.h"
#include "game/state/events/BattlePassSetting.h"
#include "game/state/events/ClubSettings.h"
#include "game/state/events/DailyChallengeSetting.h"
#include "game/state/events/LuckyWheelSetting.h"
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

// What is wrong for a while.
struct Trouble {
    std::string name;
    std::chrono::hours ahead{0};                // the phone's clock
    bool isOnline = true, restarts = false;
    std::function<void(Json& game)> misprint;   // of the configuration
};

int GetNumber(const char* variable, int usual) {
    const char* value = std::getenv(variable);
    return value ? std::atoi(value) : usual;
}
std::string GetText(const char* variable, const char* usual) {
    const char* value = std::getenv(variable);
    return value ? value : usual;
}

class Twice : public MapTest, public testing::WithParamInterface<Trouble> {
protected:
    struct Saved : std::map<std::string, Json> {
        std::optional<Tour> tour;
    };

    Twice() {
        EndGame();
        Clock::SetLocalZone("Europe/Berlin");
        Outside::Misprint({});
        Engine::Platform::SetNetworkReachability(Engine::NetworkReachability::ReachableViaLocalAreaNetwork);
        StartGame(noon);
        Reach({GetNumber("CITY", 3), GetNumber("LEVEL", 21)});
        GetProgress().SetMaxEngagedLevel(GetProgress().GetCurrentLevelIndex());
        GetPlayer().GetConsumables().SetGold(3000);
        GetPlayer().SaveNow();
        EndGame();
        Start();
        EXPECT_TRUE(Tour::Rest()) << Play::DescribeScreen();
        Win();
        EXPECT_TRUE(Tour::Rest()) << Play::DescribeScreen();
        BeginEverything();
        if (GetPlayer().GetSettings().GetClubSettings().HasClubsAccess()) {
            Outside::FoundClub();
            Play::Until([] { return GetPlayer().GetSettings().GetClubSettings().IsInClub(); });
        }
        GetPlayer().SyncWithServer();
        Play::For(3);
        game.emplace();
        EndGame();
        Say("begun");
    }
    ~Twice() override { errors.clear(); }   // he may read of what is missing

    // w: wins a level, g: takes gifts, !: something goes wrong, o: it is right again, d: the next day
    Saved Live(const Trouble& trouble, const std::string& who) {
        game->Restore();
        ahead = 0h;
        Clock::SetAhead({});
        Clock::Stop(noon + 1h);
        Start();
        EXPECT_TRUE(Tour::Rest()) << Play::DescribeScreen();
        Saved saved;
        int step = 0;
        for (const char what : GetText("LIFE", "w!gwogwd")) {
            if (what == 'w') Win();
            if (what == 'g') TakeGifts();
            if (what == '!') Come(trouble, 1h, trouble.restarts);
            if (what == 'o') Come({}, 1h, trouble.restarts);
            if (what == 'd') Come({}, 20h, true);
            if (HasFatalFailure()) return saved;
            EXPECT_TRUE(Tour::Rest()) << what << ' ' << Play::DescribeScreen();
            saved = GetSaved();
            Say(fmt::format("{} {} {} gold {} hearts {} level {}/{}", who, step, what, GetPlayer().GetConsumables().GetGold(), GetPlayer().GetConsumables().GetHearts(), GetProgress().GetMaxWorld(), GetProgress().GetMaxLevel()));
            if (const char* folder = std::getenv("DUMP")) {
                const std::string name = fmt::format("{}/{}-{}-{}{}", folder, GetParam().name, who, step, what == '!' ? 'x' : what);
                Json all = static_cast<const std::map<std::string, Json>&>(saved);
                all["now"] = Clock::GetUnixMilliseconds();
                std::ofstream(name + ".json") << all.dump(1);
                if (std::getenv("PICTURES")) Engine::Screen::Save(name + ".png");
            }
            ++step;
        }
        saved.tour.emplace([](const std::string&) { return GetNumber("TOUR", 1) > 0; });
        Say("looked");
        EndGame();
        return saved;
    }
    static void Say(const std::string& what) {
        fmt::print("{:6.1f} s: {}\n", static_cast<double>(std::clock()) / CLOCKS_PER_SEC, what);
        std::fflush(stdout);
    }

    const Engine::UtcTime noon = std::chrono::sys_days(std::chrono::year(2027) / 1 / 1) + std::chrono::days(GetNumber("DAY", 19) - 1) + 11h;   // a Tuesday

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
            if (state.CanActivate(offer)) {
                state.MakeAvailable();
                state.Activate(offer, Placements::None, "NewOffer");
            }
            Say(fmt::format("offer {} {}", offer.id, state.IsActive(offer)));
            if (!state.IsActive(offer) || offer.bundleIds.empty()) continue;
            if (const auto bundle = GetConfiguration().GetBundleById(offer.bundleIds.front())) state.PurchaseBundle(*bundle);
        }
        for (const auto& task : GetConfiguration().microEvents) {
            MicroEventSetting& state = settings.GetMicroEvents()[task];
            if (state.CanActivate(task)) {
                state.MakeAvailable();
                state.Activate(task, Placements::None, "New");
            }
            Say(fmt::format("task {} {}", task.id, state.IsActive(task)));
            if (state.IsActive(task)) state.ProgressFor(task, 1);
        }
        StreakEventSetting& tower = GetProgress().GetEvent<StreakEventSetting>();
        for (int i = 0; tower.IsActive() && i < 9; ++i) tower.IncreaseCurrentNode();
        MiniTournamentSetting& race = GetProgress().GetEvent<MiniTournamentSetting>();
        if (race.IsActive()) race.SetPlayerCurrentStreak(1);
        GetProgress().GetDailyChallenges()[0].SetCollected(99999);
        goods.SetUnspunGoldenSpins(1);
        for (const auto& event : GetProgress().GetEvents()) Say(fmt::format("event {} {}", static_cast<int>(event->GetEventType()), event->IsConfigurableActive()));
    }

    void Start() {
        Engine::Random::Seed(1);
        Services::Install();
        Outside::Open();
        AnswerByTrueTime();
        World::Get().LoadScene("LoadingScene");
        ASSERT_TRUE(Play::Happens([] { return GetPlayer().IsInitialized(); }));
    }

    // Whatever the phone says.
    void AnswerByTrueTime() {
        const std::string address = fmt::format("https://{}/", JsonCredentials::hostWithin);
        const auto backend = std::make_shared<Engine::WebService>(Engine::WebRequest::Serve(address, {}));
        Engine::WebRequest::Serve(address, [this, backend](const Engine::WebRequest& request, const std::string& path) {
            const auto known = Clock::GetPhoneUtc() - Clock::GetUtc();
            Clock::SetAhead(ahead);
            auto answer = (*backend)(request, path);
            Clock::SetAhead(known);
            return answer;
        });
    }

    // He has put the phone away, and comes back to a world in which this is wrong.
    void Come(const Trouble& trouble, std::chrono::hours later, bool restarts) {
        World::Get().SetFocus(false);
        World::Get().SetPaused(true);
        if (restarts) EndGame();
        Clock::Stop(Clock::GetPhoneUtc() + later);
        Clock::SetPhone(Clock::GetPhoneUtc() + trouble.ahead - std::exchange(ahead, trouble.ahead));
        Engine::Platform::SetNetworkReachability(trouble.isOnline ? Engine::NetworkReachability::ReachableViaLocalAreaNetwork
                                                                  : Engine::NetworkReachability::NotReachable);
        Outside::Misprint(trouble.misprint);
        Engine::Random::Seed(1);
        if (restarts) return Start();
        World::Get().SetPaused(false);
        World::Get().SetFocus(true);
    }

    void Win() {
        map = World::Get().FindComponent<LevelMapBehaviour>();
        const int level = GetProgress().GetMaxLevel();
        if (!map->IsEOC()) {
            GetProgress().GetLevel({map->GetCityId(), level}).SetRetries(50);
            map->GetButton(level)->GetData()->curveValue = 1;
        }
        Engine::Random::Seed(level);
        TapOn(*map->GetComponentInChildren<InterfaceQuickStartButton>());
        PlayFromPopup();
        if (HasFatalFailure()) return;
        const auto play = [&] {
            for (int moves = 0; !IsOver() && !HasFailure() && moves < 500; ++moves) {
                Engine::Random::Seed(moves);
                PlayMove();
                WaitForPlayer();
            }
        };
        for (play(); GetModel().GetGameState() == Zuzivaz::GameState::Lost && !HasFailure(); play()) {
            Say("lost");
            if (std::getenv("PICTURES")) Play::For(5), Engine::Screen::Save(std::string(std::getenv("DUMP")) + "/" + GetParam().name + "-lost.png");
            TryAgain();
        }
        Engine::Random::Seed(level);
        LeaveWonLevel();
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
            Engine::Random::Seed(1);
            Play::Tap(button->GetTransform());
            Play::For(4);
            for (const auto& each : World::Get().FindComponents<Engine::Button>()) {
                if (!each || each->GetObject().GetName() != "Claim" || !Play::FindTouchPoint(*each)) continue;
                Play::Tap(each->GetTransform());
                Play::For(2);
                break;
            }
            EXPECT_TRUE(Tour::Rest()) << Play::DescribeScreen();
        }
    }

    static Saved GetSaved() {
        Saved saved;
        const Json all = Setting<>::MergeSettingsToJsonDataLocally(GetPlayer().GetSavedTrees()).flatten();
        for (const auto& [key, value] : all.items()) {
            if (!value.is_null()) saved[key] = value;
        }
        return saved;
    }

    std::optional<SavedGame> game;   // before those days
    std::chrono::hours ahead{0};
};

TEST_P(Twice, LosesNothing) {
    const Saved usual = Live({.restarts = GetParam().restarts}, "usual");
    if (HasFailure()) return;
    const Saved saved = Live(GetParam(), "other");
    if (HasFailure()) return;
    for (const auto& [key, value] : usual) {
        const auto other = saved.find(key);
        if (other == saved.end()) fmt::print("GONE {} {}\n", key, value.dump());
        else if (other->second != value) fmt::print("DIFFERS {}: {}, usually {}\n", key, other->second.dump(), value.dump());
    }
    for (const auto& [key, value] : saved) if (!usual.contains(key)) fmt::print("NEW {} {}\n", key, value.dump());
    for (const auto& each : saved.tour->Compare(*usual.tour)) fmt::print("SEES {}\n", each);
}

void FindLists(const Json& part, const std::string& path, std::vector<std::string>& lists) {
    for (const auto& [key, value] : part.items()) {
        if (value.is_object()) FindLists(value, path + "/" + key, lists);
        if (value.is_array() && !value.empty() && value[0].is_object()) lists.push_back(path + "/" + key);
    }
}

std::vector<Trouble> GetTroubles() {
    std::vector<Trouble> all{{.name = "None"}, {.name = "NoneRestarted", .restarts = true}, {.name = "Offline", .isOnline = false}, {.name = "OfflineRestarted", .isOnline = false, .restarts = true}};
    if (!std::getenv("SWEEP")) return all;
    constexpr std::pair<const char*, std::chrono::hours> clocks[] = {
        {"Back3Hours", -3h}, {"Forth3Hours", 3h}, {"Back2Days", -48h}, {"Forth2Days", 48h}, {"Forth40Days", 960h}};
    for (const auto& [name, ahead] : clocks) {
        for (const bool isOnline : {true, false}) {
            for (const bool restarts : {false, true}) {
                all.push_back({std::string(name) + (isOnline ? "" : "Offline") + (restarts ? "Restarted" : ""), ahead, isOnline, restarts});
            }
        }
    }
    const auto add = [&](const std::string& name, std::function<void(Json&)> misprint) {
        std::string letters;
        std::ranges::copy_if(name, std::back_inserter(letters), [](char c) { return std::isalnum(static_cast<unsigned char>(c)); });
        for (const bool restarts : {false, true}) all.push_back({.name = letters + (restarts ? "Restarted" : ""), .restarts = restarts, .misprint = misprint});
    };
    const Json game = Encryption::GetCheckedJsonData("gameConfiguration").value_or(Json::object());
    std::vector<std::string> lists;
    FindLists(game, "", lists);
    for (const std::string& list : lists) {
        const Json::json_pointer place(list);
        add(list + "Withdrawn", [place](Json& own) { own[place] = Json::array(); });
        if (game[place][0].contains("id")) {
            add(list + "Renamed", [place](Json& own) {
                for (Json& row : own[place]) {
                    if (row["id"].is_string()) row["id"] = row["id"].get<std::string>() + "B";
                }
            });
        }
        if (game[place][0].contains("numericId")) {
            add(list + "Renumbered", [place](Json& own) {
                for (Json& row : own[place]) row["numericId"] = row.value("numericId", 0) + 7;
            });
        }
        if (std::ranges::any_of(game[place], [](const Json& row) { return row.contains("end"); })) {
            add(list + "Ended", [place](Json& own) {
                for (Json& row : own[place]) {
                    if (row.contains("end")) row["end"] = {{"endTimestamp", 1'800'000'000'000 - 3'600'000 * 24ll}};   // 2027-01-14
                }
            });
            add(list + "Past", [place](Json& own) {
                for (Json& row : own[place]) {
                    if (!row.contains("end")) continue;
                    row["start"] = {{"startTimestamp", 1'700'000'000'000}};
                    row["end"] = {{"endTimestamp", 1'700'100'000'000}};
                }
            });
        }
    }
    for (int i = 0; i < 4; ++i) {
        const std::string name = fmt::format("City{}", i);
        const Json::json_pointer place(fmt::format("/contentContainer/cities/{}", i));
        add(name + "Shorter", [place](Json& own) {
            Json& city = own[place];
            city["levelCount"] = 20;
            city["gates"] = Json::array({city["gates"][0]});
        });
        add(name + "Missing", [i](Json& own) { own["contentContainer"]["cities"].erase(static_cast<std::size_t>(i)); });
        add(name + "Postponed", [place](Json& own) { own[place]["releaseTimestamp"] = 1'900'000'000'000; });
    }
    return all;
}

INSTANTIATE_TEST_SUITE_P(, Twice, testing::ValuesIn(GetTroubles()), [](const auto& each) { return each.param.name; });

}  // namespace
}  // namespace Corvex
