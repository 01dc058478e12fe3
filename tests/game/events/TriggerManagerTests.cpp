#include <algorithm>

#include <gtest/gtest.h>

#include "engine/core/Clock.h"
#include "engine/core/JsonRecord.h"
#include "engine/core/Log.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/Canvas.h"
#include "engine/graphics/Image.h"
#include "engine/graphics/Screen.h"
#include "engine/scene/World.h"
#include "engine/ui/Button.h"
#include "game/Play.h"
#include "game/analytics/AnalyticsSpy.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/config/GameConfigurationWrapper.h"
#include "game/content/AddressableManager.h"
#include "game/events/TriggerManager.h"
#include "game/foundation/commands/Commands.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/maps/EmptyMap.h"
#include "game/play/popups/LevelEndAd.h"
#include "game/popups/framework/PopupManager.h"
#include "game/popups/messages/PopupMessage.h"
#include "game/state/liveops/OffersSetting.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserSettings.h"
#include "game/store/purchases/IAPHandler.h"
#include "game/store/purchases/StoreTroubles.h"
#include "game/tutorials/EventTutorials.h"
#include "game/tutorials/FTUEManager.h"
#include "services/Services.h"

namespace Corvex {
namespace {

using AnalyticsDataDispatching::AnalyticsDataDispatcher;
using AnalyticsDataDispatching::AnalyticsSpy;
using CommandLibrary::CommandEnumerator;
using CommandLibrary::Commands;
using Popup::PopupManager;
using Zuzivaz::ShowLevelEndAd;
using Action = std::function<void()>;

// At most two of these offers can be active at the same time.
constexpr const char* configured = R"([
    {"id": "level1", "numericId": 1, "triggers": {"onLevelStart": true}},
    {"id": "level2", "numericId": 2, "triggers": {"onLevelStart": true}},
    {"id": "rescue", "numericId": 0, "type": "Immediate", "triggers": {"onLevelStart": true}},
    {"id": "won", "numericId": 4, "triggers": {"returnToMenu": {"onLevelWon": true}}},
    {"id": "watched", "numericId": 5, "triggers": {"returnToMenu": {"onWatchedInterstitial": true}}},
    {"id": "poor", "numericId": 6, "triggers": {"outOfGold": {"onAnything": true}}},
    {"id": "left", "numericId": 7, "triggers": {"shop": {"closeShopNoBuy": true}}},
    {"id": "gate", "numericId": 8, "triggers": {"progress": {"onLastClosedGateReached": true}}},
    {"id": "alone", "numericId": 9, "triggers": {"returnToMenu": {"onLevelLost": true}}, "notShowWithAnyOther": true},
    {"id": "again", "numericId": 10, "placement": {"popup": {"reminder": {"foreground": true}}}}
])";

class TriggerManagerTest : public testing::Test {
protected:
    TriggerManagerTest() {
        Engine::Clock::Stop();
        Engine::Log::SetPrinting(false);
        Engine::Screen::SetSize(Engine::Canvas::referenceSize);
    }
    ~TriggerManagerTest() override {
        StoreTroubles::Get() = {};
        Engine::World::Reset();
        IStore::instance.reset();
    }

    void Start() {
        Engine::World::Reset();
        Services::Install();
        DataFramework::GetInstance()->Init();
        EmptyMap::Show();
        Play::Until([] { return GetPlayer().IsInitialized() && DataFramework::Get<AddressableManager>()->IsInitialized(); });
        Play::Happens([] { return IAPHandler::IsInitialized(); }, 3);
        spy = std::make_unique<AnalyticsSpy>(*DataFramework::Get<AnalyticsDataDispatcher>());
        GetPlayer().GetSettings().GetOffers().Reset();
        auto& offers = GetConfiguration().offers;
        offers = Engine::FromJson<std::vector<CorvexOffer>>(Engine::Json::parse(configured));
        for (CorvexOffer& offer : offers) {
            if (!offer.type) offer.type = OfferType::Standard;
            offer.bundleIds = {"goldTier2"};
            offer.offeredProducts = {{.count = 1}};
            offer.appearance = OfferAppearance{.skins = {offer.IsForOutOfMoves() ? "rescue" : "starter"}};
        }
        GetTriggers().RefreshAvailable();   // the map does this when it opens
        Play::For(0.2);
    }

    static TriggerManager& GetTriggers() { return *DataFramework::Get<TriggerManager>(); }
    static OfferSetting& GetSetting(std::string_view id) {
        const CorvexOffer& offer = *std::ranges::find(GetConfiguration().offers, id, &CorvexOffer::id);
        return GetTriggers().GetOffersManager().GetSetting(offer);
    }
    static void Activate(std::string_view id) {
        GetSetting(id).MakeAvailable();
        GetSetting(id).Activate(*std::ranges::find(GetConfiguration().offers, id, &CorvexOffer::id), Placements::None, "");
    }

    // Closes each popup until no more popups open. Adds the name of each offer to `history`, or the popup's type if it shows no
    // offer.
    void Watch() {
        for (int quiet = 0, steps = 0; quiet < 12 && steps < 600; ++quiet, ++steps) {
            Play::For(0.1);
            if (GetTriggers().IsShowingPopups() || PopupManager::GetInstance().HasOpenPopup()) quiet = 0;
            const auto popup = PopupManager::GetInstance().GetCurrentPopup();
            if (!popup || PopupManager::IsAnimating()) continue;
            const auto offers = spy->Get("TriggerConfigurableSeen");
            if (offers.size() > seen) {
                history += offers.back()->GetDataDict()["offer.name"].ToText() + ' ';
            } else if (GetTriggers().IsShowingPopups()) {
                continue;   // an offer may still open above this popup
            } else {
                history += std::string(popup->GetTypeName()) + ' ';
            }
            seen = offers.size();
            popup->ClosePopup();
        }
    }

    std::unique_ptr<AnalyticsSpy> spy;
    std::size_t seen = 0;
    std::string history;
};

struct Occasion {
    const char* name;
    void (*happens)(TriggerManager& triggers, const Action& next);
    const char* shown;
    Action prepare = {};
};

void Run(CommandEnumerator commands, const Action& next) {
    Commands::RunOn(Commands::Sequence(std::move(commands), Commands::Do(next)), PopupManager::GetInstance());
}
void StartLevel(TriggerManager& triggers, const Action& next) { triggers.ShowBeforeGame(next); }
template <LevelEndgameState end>
void Return(TriggerManager& triggers, const Action& next) { Run(triggers.ShowAfterBackFromGame(end), next); }
template <int gate>
void ReachGate(TriggerManager& triggers, const Action& next) { Run(triggers.ShowOnUnclaimableGateReached(gate), next); }
void LookAtMap(TriggerManager& triggers, const Action& next) { Run(triggers.ShowOnMap(false), next); }
void OpenShop(TriggerManager& triggers, const Action& next) { triggers.ShowShopPopup({}, next); }
void OpenShopTwice(TriggerManager& triggers, const Action& next) { OpenShop(triggers, next), OpenShop(triggers, next); }

}  // namespace

TEST_F(TriggerManagerTest, EachOccasionShowsItsOffersAndThenTheGameContinues) {
    using enum LevelEndgameState;
    const Occasion occasions[] = {
        {"a level begins", StartLevel, "level2 level1 next "},
        {"one offer is active already", StartLevel, "level2 next ", [] { Activate("won"); }},
        {"two offers are active already", StartLevel, "next ", [] { Activate("won"), Activate("gate"); }},
        {"a level is won", Return<Won>, "won next "},
        {"a level is won after an ad", Return<Won>, "watched won next ", [] { GetTriggers().ShowAfterAd({}); }},
        {"a level is won, and there was no ad", Return<Won>, "won next ", [] { ShowLevelEndAd("LevelWon", [] {}); }},
        {"a level is left after an ad", Return<Abort>, "next ", [] { GetTriggers().ShowAfterAd({}); }},
        {"an offer that must be the only one", Return<Lost>, "alone next "},
        {"an offer that can't be the only one", Return<Lost>, "next ", [] { Activate("won"); }},
        {"the last gate is closed", ReachGate<2>, "gate next "},
        {"another gate is closed", ReachGate<1>, "next "},
        {"the player is on the map", LookAtMap, "again next ", [] { Activate("again"); }},
        {"no gold", OpenShop, "poor PopupShop left next "},
        {"a second tap before the offer has opened", OpenShopTwice, "next PopupShop left next "},
        {"a lesson goes on", StartLevel, "next ",
         [] {
             FTUEManager::GetInstance()->areTutorialsEnabled = true;
             auto& screen = Engine::SceneObject::Create("Screen").AddComponent<Engine::Camera>();
             const auto& button = Engine::SceneObject::Instantiate("GreenButton", &screen.GetTransform());
             EXPECT_TRUE(FTUEManager::GetInstance()->TryStartFTUE<ChallengesFTUE>(
                 Attention::TakeFromOthers(),
                 [&](ChallengesFTUE& lesson) { lesson.button = button.GetComponent<Engine::Button>(); }));
         }},
        {"another popup is open", StartLevel, "level2 level1 next PopupMessage ",
         [] {
             Zuzivaz::ShowNotice("Ahoy!");
             Play::For(1);
         }},
        {"an error in the first of two offers", LookAtMap, "gate next ",
         [] {
             Activate("again");
             GetSetting("again").GetBundles()["nothing"].stock.SetValue(1);
             Activate("gate");
             std::ranges::find(GetConfiguration().offers, "gate", &CorvexOffer::id)->placement.popup.reminder.foreground = true;
         }},
    };
    for (const Occasion& occasion : occasions) {
        SCOPED_TRACE(occasion.name);
        Start();
        if (occasion.prepare) occasion.prepare();
        const bool isInLesson = FTUEManager::GetInstance()->IsRunning();
        seen = spy->Get("TriggerConfigurableSeen").size();
        history.clear();
        occasion.happens(GetTriggers(), [this] { history += "next "; });
        Watch();
        EXPECT_EQ(history, occasion.shown);
        EXPECT_FALSE(GetTriggers().IsShowingPopups());
        if (occasion.happens == &StartLevel && !isInLesson) {
            EXPECT_TRUE(GetSetting("rescue").IsRunning()) << "immediate offers don't count for the limit";
        }
        FTUEManager::GetInstance()->EndFTUE();
        FTUEManager::GetInstance()->areTutorialsEnabled = false;
    }
}

TEST_F(TriggerManagerTest, OfferRemovedWithAllPopupsIsShownAgain) {
    Start();
    for (const bool isRemoved : {true, false}) {
        Return<LevelEndgameState::Won>(GetTriggers(), [this] { history += "next "; });
        Play::Until([] { return PopupManager::GetInstance().GetCurrentPopup() && !PopupManager::IsAnimating(); });
        EXPECT_TRUE(GetSetting("won").IsRunning());
        if (isRemoved) PopupManager::GetInstance().ClearAllStack();
        Watch();
        EXPECT_EQ(GetSetting("won").IsRunning(), !isRemoved);
    }
    EXPECT_EQ(history, "next won next ");
}

TEST_F(TriggerManagerTest, OfferThatEndsBehindAnotherDoesNotStartAgain) {
    Start();
    for (const char* id : {"again", "gate"}) {
        CorvexOffer& offer = *std::ranges::find(GetConfiguration().offers, id, &CorvexOffer::id);
        offer.placement.popup.reminder.foreground = true;
        if (offer.id == "gate") offer.end.durationInMs = 60'000;
        Activate(id);
    }
    LookAtMap(GetTriggers(), [this] { history += "next "; });
    Play::Until([] { return PopupManager::GetInstance().HasOpenPopup(); });
    Engine::Clock::Advance(61);
    Watch();
    EXPECT_EQ(history, "again next ");
}

// The game was closed on a Sunday, just before the popup of an offer for the weekend opened.
TEST_F(TriggerManagerTest, UnseenOfferWaitsForItsNextDays) {
    using namespace std::chrono_literals;
    Start();
    CorvexOffer& offer = *std::ranges::find(GetConfiguration().offers, "left", &CorvexOffer::id);
    offer.start.startCron = "0 8 * * 5";
    offer.end.endCron = "0 8 * * 1";
    GetSetting("left").MakeAvailable();
    constexpr Engine::UtcTime tuesday = std::chrono::sys_days(std::chrono::year(2024) / 3 / 5) + 12h;
    for (const auto& [date, shown] : {std::pair(tuesday, ""), std::pair(tuesday + 5 * 24h, "left ")}) {
        Engine::Clock::Stop(date);
        history.clear();
        GetTriggers().ShowOnCloseStoreWithoutPurchase();
        Watch();
        EXPECT_EQ(history, shown);
    }
}

TEST_F(TriggerManagerTest, OfferIsReportedWithTheSkinThatWasShown) {
    Start();
    for (CorvexOffer& offer : GetConfiguration().offers) {
        if (!offer.IsForOutOfMoves()) offer.appearance->skins = {"lanterns", "sails"};
    }
    GetPlayer().GetSettings().GetOffers().SetLastUsedOfferSkins({"lanterns"});
    GetTriggers().RefreshAvailable();
    Play::For(0.2);
    Return<LevelEndgameState::Lost>(GetTriggers(), [] {});
    Watch();
    std::string skins;
    for (const auto& started : spy->Get("TriggerConfigurableStarted")) {
        if (const auto* skin = started->GetDataDict().Find("offer.skin")) skins += skin->ToText() + ' ';
    }
    EXPECT_EQ(skins, "sails ");
}

TEST_F(TriggerManagerTest, ButtonOfAnOfferMatchesItsSkin) {
    Start();
    CorvexOffer& offer = GetConfiguration().offers.front();
    offer.appearance->skins = {"lanterns", "sails"};
    Activate(offer.id);
    const auto& button = Engine::SceneObject::Instantiate("OfferButton");
    for (int run = 0; run < 2; ++run) {
        GetSetting(offer.id).AssignSkin(offer);   // chooses the skin that the player hasn't seen yet
        Play::For(2);
        EXPECT_EQ(button.Find("Look/Picture")->GetComponent<Engine::Image>()->GetSprite()->name,
                  fmt::format("StandardOffers/{}/OfferMenuIcon", GetSetting(offer.id).GetAssignedSkin()));
    }
}

TEST_F(TriggerManagerTest, NothingIsOfferedWithoutPricesFromTheStore) {
    StoreTroubles::Get().initializationFailure = InitializationFailureReason::NoProductsAvailable;
    Start();
    GetTriggers().ShowBeforeGame([this] { history += "next "; });
    Watch();
    EXPECT_EQ(history, "next ");
    EXPECT_FALSE(GetSetting("rescue").IsAvailable());
}

}  // namespace Corvex
