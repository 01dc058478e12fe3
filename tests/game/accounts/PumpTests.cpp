#include "game/accounts/PhonesTest.h"
#include "game/analytics/records/AnalyticsItemReceivedData.h"
#include "game/backend/AWSCognitoLambda.h"
#include "game/backend/BackendTroubles.h"
#include "game/backend/PlayerIdHelper.h"
#include "game/backend/records/ClubRecords.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/config/GameConfigurationWrapper.h"
#include "game/events/EventManager.h"
#include "game/events/WelcomeWagonManager.h"
#include "game/foundation/commands/Commands.h"
#include "game/popups/framework/PopupManager.h"
#include "game/state/events/WelcomeWeekSetting.h"
#include "game/state/liveops/SegmentationSetting.h"
#include "game/state/trees/UserSettings.h"
#include "services/backend/BackendState.h"
#include "services/people/Crowd.h"

namespace Corvex {

using namespace std::chrono_literals;

// What can be had for nothing with an ordinary phone.
class PumpTest : public PhonesTest {
protected:
    PumpTest() {
        Engine::Clock::Stop(now);
        Engine::Clock::SetLocalZone("Europe/Berlin");
    }
    ~PumpTest() override { BackendTroubles::Get() = {}; }

    struct Case {
        const char* name;
        std::function<int()> play;
        int pays;
    };
    static void Try(const std::vector<Case>& cases) {
        for (const auto& [name, play, pays] : cases) EXPECT_EQ(play(), pays) << name;
    }

    // Phones that take the buyer's game over, each of which then signs in as somebody else.
    int HandOnPurchase(int friends) {
        const std::string buyer = Buy();
        int gold = 0;
        for (int i = 0; i < friends; ++i) {
            Use(fmt::format("phone {}", i));
            MoveTo(buyer);
            MoveTo(fmt::format("friend {}", i));
            gold += GetGold();
        }
        return gold;
    }
    std::string Buy() {
        Use("buyer");
        DataFramework::Get<IAPHandler>()->BuyProductID("goldTier2");
        Play::For(1.5);
        Sync();
        return DataFramework::Get<PlayerIdHelper>()->GetPlayerId();
    }
    static void MoveTo(const std::string& account) {
        Services::BackendStore store;
        const auto turn = store.Open();
        Services::Account& its = store.state.accounts[account];
        if (its.userData.is_null()) its.userData = {{"maxLevel", 5}};
        store.state.devices[DataFramework::Get<PlayerIdHelper>()->GetPlayerId()] = account;
        store.Save();
        Sync();
    }

    // Takes each gift that he can have for coming on such a day, in another zone, while his clock shows another date.
    struct Visit {
        int day;
        int clockAhead = 0;   // days
        const char* zone = "Europe/Berlin";
    };
    int Come(const std::vector<Visit>& visits) {
        BeginWeek();
        for (const auto& [day, clockAhead, zone] : visits) {
            SetClock(day, clockAhead);
            Engine::Clock::SetLocalZone(zone);
            Sync();
            MakeGiftsEqual();   // the configuration may be a new one
            if (GetWeek().CanShowPopup()) GetWeek().TakeGifts(false);
            const auto wagon = DataFramework::Get<WelcomeWagonManager>();
            CommandLibrary::Commands::RunOn(wagon->TryTriggerWelcomeWagon(false), *wagon);
            Play::For(1.5);
            Popup::PopupManager::GetInstance().ClearAllStack();
        }
        return GetGold();
    }
    // Looks at it, and sets the clock before he takes it: until the backend answers again, only that knows the date.
    int TakeWhileClockGoesAhead(int times) {
        BeginWeek();
        for (int i = 0; i < times; ++i) {
            SetClock(0, 0);
            Sync();
            MakeGiftsEqual();
            if (!GetWeek().CanShowPopup()) continue;
            const auto shown = GetWeek().GetOffer();
            SetClock(0, 28);
            GetWeek().TakeGifts(false, shown);
        }
        return GetGold();
    }
    // Minutes for which they last, though an hour is granted.
    int GetUnlimitedLives(int daysAhead) {
        Use("lives");
        SetClock(0, daysAhead);
        GetPlayer().GetConsumables().UpdateVirtualGoods({}, {{GoodType::UnlimitedHeart, 60}});
        SetClock(0, 0);
        Play::For(0.1);
        return static_cast<int>(std::ceil(GetPlayer().GetConsumables().GetUnlimitedHeartsSecondsLeft() / 60));
    }
    void SetClock(int day, int daysAhead) {
        Engine::World::Get().SetFocus(false);
        Engine::Clock::Stop(now + (day + daysAhead) * 24h);
        BackendTroubles::Get().clockAhead = daysAhead * 24 * 3600;
        Engine::World::Get().SetFocus(true);
    }
    static WelcomeWeekSetting& GetWeek() { return GetPlayer().GetProgress().GetEvent<WelcomeWeekSetting>(); }
    void BeginWeek() {
        SetClock(0, 0);
        Use(fmt::format("visitor {}", ++visitors));
        Win(5);
        GetPlayer().GetSettings().GetSegmentation().CountWonLevel();
        GetPlayer().GetConsumables().SetGold(0);
        const auto events = DataFramework::Get<EventManager>();
        CommandLibrary::Commands::RunOn(events->TryActivateEvent(GetWeek()), *events);
        Play::For(0.1);
    }
    static void MakeGiftsEqual() {
        for (Bundle& bundle : GetConfiguration().bundles) {
            if (bundle.id.starts_with("welcome")) bundle.goods = {{GoodType::Gold, gift}};
        }
    }

    // Rewards last week's best of each club.
    int RewardTheBest(int clubs) {
        Use("member");
        GetPlayer().GetProgress().SetMaxEngagedLevel(60);
        Win(59);
        int rewards = 0, posts = 0;
        const auto lambda = DataFramework::Get<AWSCognitoLambda>();
        for (const auto& club : Services::Crowd::Get().GetClubs()) {
            if (!club.data.clubIsPublic || clubs == 0) continue;
            lambda->JoinClub(club.id, {.onResult = [&](const Clubs::PrivateClubProfile& joined) {
                --clubs;
                for (const auto& stats : joined.weeklyStats) {
                    ++posts;
                    lambda->HandleWeeklyContribution(stats.messageId, Clubs::ClubWeeklyStatsUserType::topPlayer,
                                                     {.onResult = [&] { ++rewards; }});
                }
            }});
            Play::For(1);
            lambda->LeaveClub({});
            Play::For(0.5);
        }
        EXPECT_GT(posts, 0);
        return rewards * GetConfiguration().ui.club.contributeToWeeklyStat;
    }

    static constexpr int purchase = 900, gift = 50;
    static constexpr const char *east = "Pacific/Kiritimati", *west = "Etc/GMT+12";
    const Engine::UtcTime now = std::chrono::sys_days(std::chrono::year(2026) / 5 / 20) + 12h;
    int visitors = 0;
};

TEST_F(PumpTest, NothingPaysMoreThanHonestPlay) {
    constexpr int ownPhones = 3;   // and accounts, of somebody who has many
    Try({
        {"a purchase that is handed on to friends", [this] { return HandOnPurchase(8); }, ownPhones * purchase},
        {"a clock that goes ahead and back", [this] { return Come({{0, 28}, {0}, {0, 29}, {0, 1}, {0, 30}, {0, -30}, {0}}); }, gift},
        {"one that goes ahead while he looks at his gift", [this] { return TakeWhileClockGoesAhead(3); }, gift},
        {"unlimited lives that come while the clock is ahead", [this] { return GetUnlimitedLives(28); }, 60},
        {"two time zones", [this] { return Come({{0, 0, east}, {0, 0, west}, {0, 0, east}, {0, 0, west}}); }, gift},
        {"club after club", [this] { return RewardTheBest(5); }, 0},
    });
}

TEST_F(PumpTest, TheGameGoesByTheBackendsDate) {
    Use("phone");
    for (const int daysAhead : {28, -2, 0}) {
        SetClock(0, daysAhead);
        Sync();
        EXPECT_LT(std::chrono::abs(Engine::Clock::GetUtc() - now), 1min) << daysAhead;
    }
}

TEST_F(PumpTest, HonestPlayLosesNothingForThat) {
    Try({
        {"his own old phone and old account", [this] { return HandOnPurchase(1); }, purchase},
        {"a clock that is put right", [this] { return Come({{0, 28}, {1}, {2, -400}, {3}}); }, 4 * gift},
        {"a journey around the world",
         [this] { return Come({{0}, {1, 0, "Asia/Tokyo"}, {2, 0, "Pacific/Auckland"}, {3, 0, "America/Los_Angeles"}, {4}}); }, 5 * gift},
    });
}

}  // namespace Corvex
