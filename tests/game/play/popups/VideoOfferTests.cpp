#include "engine/core/Clock.h"
#include "engine/input/Input.h"
#include "engine/platform/Platform.h"
#include "engine/scene/World.h"
#include "engine/ui/Button.h"
#include "game/ads/FreeGoldAdManager.h"
#include "game/ads/IAdProvider.h"
#include "game/ads/IBannerAdIntegration.h"
#include "game/ads/IRewardedAdIntegration.h"
#include "game/ads/network/AdTroubles.h"
#include "game/analytics/AnalyticsSpy.h"
#include "game/board/content/LevelContext.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/events/EventManager.h"
#include "game/foundation/commands/Attention.h"
#include "game/foundation/commands/Commands.h"
#include "game/maps/EmptyMap.h"
#include "game/play/LevelTest.h"
#include "game/play/popups/entry/PopupPlay.h"
#include "game/play/views/GameView.h"
#include "game/popups/framework/PopupManager.h"
#include "game/popups/messages/PopupMessage.h"
#include "game/popups/rewards/GiftBox.h"
#include "game/state/events/PLBAdsSetting.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserProgress.h"
#include "game/state/trees/UserSettings.h"
#include "game/store/lives/PopUpNewHearts.h"
#include "game/store/purchases/IAPHandler.h"
#include "game/tutorials/EntryTutorials.h"
#include "game/tutorials/EventTutorials.h"
#include "game/tutorials/FTUEManager.h"
#include "game/tutorials/PowerUpTutorials.h"
#include "services/Services.h"

namespace Corvex::Zuzivaz {

using Popup::PopupManager;

struct WithAds {
    WithAds() { Services::Install(); }
};

// What levels offer for a video: a booster before, and a gift after.
class VideoOfferTest : WithAds, public LevelTest {
protected:
    VideoOfferTest() {
        StepUntil([] { return DataFramework::Get<Ads::IAdProvider>()->GetRewarded().IsLoaded(); });
    }
    ~VideoOfferTest() override { errors.clear(); }   // of content that nobody hands out

    void OpenPlayPopup(int index) {
        PlayPUData data;
        data.level = std::make_shared<LevelData>(DrawRow("oooo"));
        data.level->Init(0.5f, {0, index}, index + 1);
        data.levelContext = std::make_shared<LevelContext>();
        PopupManager::GetInstance().ShowPU<PopupPlay>(Popup::OpenFlags::None, data);
        Step(2);
    }
    void Watch(double pause = 1) {
        StepUntil([] { return bool(Engine::World::Get().Find("AdScreen")); });
        Step(15.5);
        TapAt(Engine::World::Get().Find("AdScreen/Close")->GetTransform());
        Step(pause);
    }
};

TEST_F(VideoOfferTest, ABoosterGoesIntoTheNextLevel) {
    UserProgress& progress = GetPlayer().GetProgress();
    progress.SetMaxLevel(30);
    GetConfiguration().events = {Engine::Json::parse(
        R"({"type": "PLBAdsEvent", "id": "inOrder", "numericId": 1, "order": ["Bomb", "Dog"]})")};
    const auto manager = DataFramework::Get<EventManager>();
    manager->ParseEvents();
    CommandLibrary::Commands::RunOn(manager->TryActivateEvent(progress.GetEvent<PLBAdsSetting>()), *manager);
    Step(1);
    ASSERT_TRUE(progress.GetEvent<PLBAdsSetting>().GetCurrentConfig());

    PlayPUData data;
    data.level = std::make_shared<LevelData>(DrawRow("oooo"));
    data.level->Init(0.5f, {0, 30}, 31);
    data.levelContext = std::make_shared<LevelContext>();
    std::vector<BoostTypes> boosts;
    data.onPlay = [&](auto, const auto& context, const Attention&) { boosts = context->boosts; };
    PopupManager::GetInstance().ShowPU<PopupPlay>(Popup::OpenFlags::None, data);
    Step(2);
    TapPopup("Panel/Boosters/Video");
    Watch(0);
    const auto isCounted = [] { return Play::IsShown("PopupPlay/Panel/Boosters/Slots/Bomb/Circle/PlusOne"); };
    StepUntil(isCounted);
    StepUntil([&] { return !isCounted(); }, 2);
    TapPopup("Panel/Play");
    StepUntil([&] { return !boosts.empty(); });
    EXPECT_EQ(boosts, (std::vector{BoostTypes::TwoAdditionalBombs}));
    EXPECT_FALSE(progress.GetEvent<PLBAdsSetting>().IsWatched(31, RewardedVideoType::FreeBombBoost));
}

TEST_F(VideoOfferTest, WhoStillHasABoosterLearnsThatAVideoBringsOne) {
    GetPlayer().GetProgress().SetMaxLevel(30);
    GetPlayer().GetProgress().SetPlayedFTUEs({"UndoFTUE", "HighlightPrelevelBoostFTUE"});
    GetPlayer().GetConsumables().GetGoodSetting(GoodType::BoostHighlight)->SetValue(2);
    FTUEManager& tutorials = *FTUEManager::GetInstance();
    for (const bool knowsIt : {false, true}) {
        tutorials.isTeaching = true;
        PlayPUData data;
        data.level = std::make_shared<LevelData>(DrawRow("oooo"));
        data.level->Init(0.5f, {0, 30}, 31);
        data.levelContext = std::make_shared<LevelContext>();
        PopupManager::GetInstance().ShowPU<PopupPlay>(Popup::OpenFlags::None, data);
        Step(2);
        EXPECT_EQ(tutorials.IsRunningFTUE<RewardedVideoFTUE>(), !knowsIt);
        EXPECT_EQ(Play::IsShown("PopupPlay/Panel/Boosters/Video"), !knowsIt);
        tutorials.EndFTUE();
        tutorials.isTeaching = false;
        tutorials.SaveAsPlayed("RewardedVideoFTUEFreeHighlightBoost", false);
        PopupManager::GetInstance().ClearAllStack();
        Step(2);
    }
}

TEST_F(VideoOfferTest, ATapOnTheLitButtonIsAlsoItsOwn) {
    GetPlayer().GetProgress().SetMaxLevel(30);
    GetPlayer().GetProgress().SetPlayedFTUEs({"UndoFTUE", "HighlightPrelevelBoostFTUE"});
    FTUEManager& tutorials = *FTUEManager::GetInstance();
    const std::pair<const char*, bool> taps[] = {{"PopupPlay/Panel/Title", false}, {"PopupPlay/Panel/Boosters/Video", true}};
    for (const auto& [place, isOnButton] : taps) {
        tutorials.isTeaching = true;
        PlayPUData data;
        data.level = std::make_shared<LevelData>(DrawRow("oooo"));
        data.level->Init(0.5f, {0, 30}, 31);
        data.levelContext = std::make_shared<LevelContext>();
        PopupManager::GetInstance().ShowPU<PopupPlay>(Popup::OpenFlags::None, data);
        StepUntil([&] { return tutorials.IsRunningFTUE<RewardedVideoFTUE>(); });
        Step(2);
        Play::Tap(place);
        StepUntil([&] { return !tutorials.IsRunning(); });
        Step(3);
        EXPECT_EQ(bool(Engine::World::Get().Find("AdScreen")), isOnButton);
        EXPECT_TRUE(tutorials.HasPlayedFTUE<RewardedVideoFTUE>("FreeHighlightBoost"));
        if (isOnButton) Watch();
        tutorials.isTeaching = false;
        GetPlayer().GetProgress().SetPlayedFTUEs({"UndoFTUE", "HighlightPrelevelBoostFTUE"});
        PopupManager::GetInstance().ClearAllStack();
        Step(2);
    }
}

TEST_F(VideoOfferTest, AVideoThatWaitedForAnotherLessonIsExplainedNext) {
    GetPlayer().GetProgress().SetMaxLevel(30);
    GetPlayer().GetProgress().SetPlayedFTUEs({"UndoFTUE", "HighlightPrelevelBoostFTUE"});
    FTUEManager& tutorials = *FTUEManager::GetInstance();
    for (const bool isFirst : {true, false}) {
        tutorials.isTeaching = true;
        const int index = tutorials.GetLevelIndex<DogBoostFTUE>().levelIndex;
        OpenPlayPopup(index);
        EXPECT_EQ(tutorials.IsRunningFTUE<DogBoostFTUE>(), isFirst);
        EXPECT_EQ(tutorials.IsRunningFTUE<RewardedVideoFTUE>(), !isFirst);
        tutorials.EndFTUE();
        tutorials.isTeaching = false;
        PopupManager::GetInstance().ClearAllStack();
        Step(2);
    }
}

// From the level on at which the map shows him what that is. Each offer that he sees is reported, and no other.
TEST_F(VideoOfferTest, GoldIsOfferedToWhoKnowsWhatAVideoIs) {
    const AnalyticsDataDispatching::AnalyticsSpy spy(*DataFramework::Get<AnalyticsDataDispatching::AnalyticsDataDispatcher>());
    const auto isThere = [] { return DataFramework::Get<FreeGoldAdManager>()->ShowButton(); };
    int seen = 0;
    for (const int index : {1, 14, 14}) {
        StepUntil(isThere);
        GetPlayer().GetProgress().SetMaxLevel(index);
        OpenPlayPopup(index);
        const bool isOffered = index == 14;
        seen += isOffered;
        EXPECT_EQ(Play::IsShown("PopupPlay/Panel/Gold/Look"), isOffered);
        EXPECT_EQ(std::ranges::count_if(spy.Get("AdButtonReady"), [](const auto& record) {
            return AnalyticsDataDispatching::ToText(*record).find("FreeGold") != std::string::npos;
        }), seen);
        PopupManager::GetInstance().ClearAllStack();
        Step(2);
        GetPlayer().GetSettings().SetFreeGoldTimeoutSeconds(60);   // he has watched it on the map
        StepUntil([&] { return !isThere(); });
        Engine::Clock::Advance(61);
    }
}

// One video after another, until there are no more or the network is gone; then a pause.
TEST_F(VideoOfferTest, GoldComesVideoByVideoUpToALimit) {
    const auto videos = DataFramework::Get<FreeGoldAdManager>();
    const auto getGold = [] { return GetPlayer().GetConsumables().GetGold(); };
    const int limit = DataFramework::Get<GameConfigBehaviour>()->GetUI().GetFreeGoldAdMaxAdCount();
    for (const bool isOffline : {false, true}) {
        StepUntil([&] { return videos->ShowButton(); });
        const int before = getGold();
        videos->OnFreeGoldButtonPressed();
        if (isOffline) Engine::Platform::SetNetworkReachability(Engine::NetworkReachability::NotReachable);
        Watch();
        for (int watched = 1; !isOffline && watched < limit; ++watched) {
            StepUntil([] { return PopupManager::GetInstance().GetCurrentPopupName() == "PopupMoreAds"; });
            Step(1);
            TapPopup("Panel/More/Watch");
            Watch();
        }
        StepUntil([] { return PopupManager::GetInstance().GetCurrentPopupName() == "GiftEffect"; });
        EXPECT_EQ(getGold() - before, isOffline ? 15 : 15 + (limit - 1) * 10);
        Step(10);
        EXPECT_FALSE(videos->ShowButton());
        Engine::Platform::SetNetworkReachability(Engine::NetworkReachability::ReachableViaLocalAreaNetwork);
        PopupManager::GetInstance().ClearAllStack();
        Engine::Clock::Advance(3600);
    }
}

// A lesson would lie over it, and take the touch that closes it.
TEST_F(VideoOfferTest, NothingBeginsByItselfWhileHeWatches) {
    EmptyMap::Show();
    const auto videos = DataFramework::Get<FreeGoldAdManager>();
    StepUntil([&] { return videos->ShowButton() && Attention::Ask(); });
    videos->OnFreeGoldButtonPressed();
    const auto& popups = Popup::PopupManager::GetInstance();
    EXPECT_TRUE(popups.GetShowSpinner() && !Attention::Ask()) << "it is on its way";
    StepUntil([] { return bool(Engine::World::Get().Find("AdScreen")); });
    Step(0.1);
    EXPECT_FALSE(popups.GetShowSpinner() || Attention::Ask());
    AdTroubles::Get().rewardDelay = 100;
    Step(15.5);
    TapAt(Engine::World::Get().Find("AdScreen/Close")->GetTransform());
    StepUntil([] { return !Engine::World::Get().Find("AdScreen"); });
    EXPECT_FALSE(Attention::Ask()) << "its reward is awaited";
    AdTroubles::Get() = {};
}

// What it has brought may open a popup, with its lesson, while it is still seen; or a lesson has stopped the level.
TEST_F(VideoOfferTest, ItClosesWhateverIsTaughtBelowIt) {
    FTUEManager& tutorials = *FTUEManager::GetInstance();
    const auto& button = Engine::SceneObject::Instantiate("GreenButton", &Engine::SceneObject::Create("Screen").GetTransform());
    constexpr const char* wayBack = "DataFramework/AdTimeOut/Overlay/Button";   // from a video that goes without a word
    constexpr void (*ways[])() = {[] {}, [] { Play::Tap(wayBack); }, [] { Engine::Input::PressBack(); }};
    for (const auto& leave : ways) {
        AdTroubles::Get().vanishes = &leave != ways;
        StepUntil([] { return DataFramework::Get<Ads::IAdProvider>()->GetRewarded().IsLoaded(); });
        DataFramework::Get<Ads::IAdProvider>()->GetRewarded().ShowAd("", {});
        tutorials.isTeaching = true;
        ASSERT_TRUE(tutorials.TryStartFTUE<ChallengesFTUE>(
            Attention::Take(), [&](ChallengesFTUE& lesson) { lesson.button = button.GetComponent<Engine::Button>(); }));
        Engine::Clock::SetScale(0);
        Watch();
        EXPECT_FALSE(Engine::World::Get().Find("AdScreen"));
        EXPECT_EQ(Play::IsShown(wayBack), AdTroubles::Get().vanishes);
        leave();
        Step(1);
        EXPECT_FALSE(Play::IsShown(wayBack));
        Engine::Clock::SetScale(1);
        tutorials.EndFTUE();
        tutorials.isTeaching = false;
    }
    AdTroubles::Get() = {};
}

// He sets off for a level while the next one is still awaited.
TEST_F(VideoOfferTest, WhatAVideoHasBroughtDoesntOpenOverALevel) {
    const auto videos = DataFramework::Get<FreeGoldAdManager>();
    StepUntil([&] { return videos->ShowButton(); });
    videos->OnFreeGoldButtonPressed();
    Engine::Platform::SetNetworkReachability(Engine::NetworkReachability::NotReachable);
    Watch();
    Attention::Take();
    Step(8);
    EXPECT_FALSE(PopupManager::GetInstance().HasOpenPu());
    EmptyMap::Show();   // he is back
    StepUntil([] { return PopupManager::GetInstance().GetCurrentPopupName() == "GiftEffect"; });
}

// He looks at another page as soon as the first one has ended.
TEST_F(VideoOfferTest, TheNextOneIsOfferedOnAnyPageBeforeAllNews) {
    EmptyMap::Show();
    const auto videos = DataFramework::Get<FreeGoldAdManager>();
    StepUntil([&] { return videos->ShowButton() && Attention::Ask(); });
    AdTroubles::Get().loadSeconds = 3;
    videos->OnFreeGoldButtonPressed();
    Watch();
    Attention::Drop();
    EXPECT_TRUE(!PopupManager::GetInstance().HasOpenPu() && !Attention::Ask());
    StepUntil([] { return PopupManager::GetInstance().GetCurrentPopupName() == "PopupMoreAds"; });
    AdTroubles::Get() = {};
}

// He has opened something there meanwhile, and it may be a purchase.
TEST_F(VideoOfferTest, OnAnotherPageNothingOpensOverWhatHeHasOpened) {
    EmptyMap::Show();
    const auto videos = DataFramework::Get<FreeGoldAdManager>();
    for (const bool hasNext : {true, false}) {
        SCOPED_TRACE(hasNext);
        StepUntil([&] { return videos->ShowButton() && Attention::Ask(); });
        AdTroubles::Get().loadSeconds = hasNext ? 3 : 30;
        videos->OnFreeGoldButtonPressed();
        Watch();
        Attention::Drop();
        ShowNotice("his");
        Step(8);
        EXPECT_EQ(PopupManager::GetInstance().GetCurrentPopupName(), "PopupMessage");
        PopupManager::GetInstance().ClearAllStack();
        StepUntil([] { return PopupManager::GetInstance().GetCurrentPopupName() == "GiftEffect"; });
        PopupManager::GetInstance().ClearAllStack();
        AdTroubles::Get() = {};
        Engine::Clock::Advance(3600);
    }
}

// It lies over the shop that he has opened for gold.
TEST_F(VideoOfferTest, ARowGoesOnInTheShopInWhichItBegan) {
    EmptyMap::Show();
    const auto videos = DataFramework::Get<FreeGoldAdManager>();
    StepUntil([&] { return videos->ShowButton() && Attention::Ask(); });
    ShowNotice("the shop");
    Step(2);
    videos->OnFreeGoldButtonPressed();
    for (int watched = 1; watched <= 2; ++watched) {
        SCOPED_TRACE(watched);
        Watch();
        StepUntil([] { return PopupManager::GetInstance().GetCurrentPopupName() != "PopupMessage"; }, 20);
        ASSERT_EQ(PopupManager::GetInstance().GetCurrentPopupName(), "PopupMoreAds");
        Step(2);
        if (watched < 2) TapPopup("Panel/More/Watch");
    }
}

// The shop lay above a won level's gifts, and he leaves it as soon as the first one has ended.
TEST_F(VideoOfferTest, ARowGoesOnWhereHeHadOpenedTheShop) {
    EmptyMap::Show();
    const auto videos = DataFramework::Get<FreeGoldAdManager>();
    StepUntil([&] { return videos->ShowButton() && Attention::Ask(); });
    for (const char* popup : {"the gifts", "the shop"}) {
        ShowNotice(popup);
        Step(2);
    }
    AdTroubles::Get().loadSeconds = 3;
    videos->OnFreeGoldButtonPressed();
    Watch();
    PopupManager::GetInstance().ClosePU();
    StepUntil([] { return PopupManager::GetInstance().GetCurrentPopupName() == "PopupMoreAds"; });
    AdTroubles::Get() = {};
}

// He has opened the shop in a level, and plays on right after the video.
TEST_F(VideoOfferTest, TheNextOneDoesntOpenOverABoard) {
    Start(DrawRow("aabb"));
    const auto videos = DataFramework::Get<FreeGoldAdManager>();
    StepUntil([&] { return videos->ShowButton(); });
    ShowNotice("the shop");
    Step(2);
    AdTroubles::Get().loadSeconds = 3;
    videos->OnFreeGoldButtonPressed();
    Watch();
    PopupManager::GetInstance().ClosePU();
    Step(8);
    EXPECT_TRUE(PopupManager::GetInstance().IsClear());
    AdTroubles::Get() = {};
}

TEST_F(VideoOfferTest, NewsComesAgainHoweverAVideoEnds) {
    EmptyMap::Show();
    const auto videos = DataFramework::Get<FreeGoldAdManager>();
    for (const auto trouble : {&AdTroubles::failsToShow, &AdTroubles::opensNever, &AdTroubles::vanishes, &AdTroubles::loadsNever}) {
        StepUntil([&] { return videos->ShowButton() && Attention::Ask(); });
        AdTroubles::Get().*trouble = true;
        videos->OnFreeGoldButtonPressed();
        Step(5);
        if (Engine::World::Get().Find("AdScreen")) Watch();
        Engine::Input::PressBack();   // the way out of one that never says that it has gone
        Attention::Drop();
        Step(5);
        PopupManager::GetInstance().ClearAllStack();
        StepUntil([] { return bool(Attention::Ask()); });
        AdTroubles::Get() = {};
        Engine::Clock::Advance(3600);
    }
}

// He taps on it while another video waits for its reward; later the question whether he wants more is swept away.
TEST_F(VideoOfferTest, GoldKeepsNoNewsBackWithoutAVideo) {
    EmptyMap::Show();
    const auto videos = DataFramework::Get<FreeGoldAdManager>();
    const auto& popups = PopupManager::GetInstance();
    StepUntil([&] { return videos->ShowButton() && Attention::Ask(); });
    DataFramework::Get<Ads::IAdProvider>()->GetRewarded().ShowAd("", {});
    videos->OnFreeGoldButtonPressed();
    Watch();
    StepUntil([&] { return videos->ShowButton() && Attention::Ask(); });
    videos->OnFreeGoldButtonPressed();
    Watch();
    StepUntil([&] { return popups.GetCurrentPopupName() == "PopupMoreAds"; });
    PopupManager::GetInstance().ClearAllStack();
    StepUntil([] { return bool(Attention::Ask()); });
}

TEST_F(VideoOfferTest, ALifeForAVideoLetsTheLevelBegin) {
    FTUEManager& tutorials = *FTUEManager::GetInstance();
    UserConsumables& consumables = GetPlayer().GetConsumables();
    consumables.SetLastHeartAt(Engine::Clock::GetUtc());
    consumables.SetHearts(0);
    bool hasBegun = false;
    HeartsPuData data;
    data.play = [&] { hasBegun = true; };
    tutorials.isTeaching = true;
    PopupManager::GetInstance().ShowPU<PopUpNewHearts>(Popup::OpenFlags::None, data);
    StepUntil([&] { return tutorials.IsRunningFTUE<RewardedVideoFTUE>(); });   // he has never had one
    tutorials.EndFTUE();
    tutorials.isTeaching = false;
    Step(1);
    const auto videos = PopupManager::GetInstance().GetCurrentPopup()->GetComponentInChildren<FreeHeartAdManager>();
    TapAt(videos->GetCard()->GetButton()->GetTransform());
    Watch();
    StepUntil([&] { return hasBegun; });
    EXPECT_EQ(consumables.GetHearts(), 1);
}

TEST_F(VideoOfferTest, ALifeThatComesInTheShopWaitsUntilItCloses) {
    const auto isOpen = [](const char* name) { return PopupManager::GetInstance().GetCurrentPopupName() == name; };
    UserConsumables& consumables = GetPlayer().GetConsumables();
    consumables.SetLastHeartAt(Engine::Clock::GetUtc());
    consumables.SetHearts(0);
    bool hasBegun = false;
    HeartsPuData data;
    data.play = [&] { hasBegun = true; };
    StepUntil(&IAPHandler::IsInitialized);
    PopupManager::GetInstance().ShowPU<PopUpNewHearts>(Popup::OpenFlags::None, data);
    Step(60);
    TapPopup("Panel/Shop");
    StepUntil([&] { return isOpen("PopupShop"); });
    consumables.SetHearts(1);
    Step(60);
    EXPECT_TRUE(isOpen("PopupShop"));
    EXPECT_FALSE(hasBegun);
    PopupManager::GetInstance().ClosePU();
    StepUntil([&] { return hasBegun; });
}

TEST_F(VideoOfferTest, APurchaseTakesTheBannerFromTheLevel) {
    const auto isShown = [] {
        const auto banner = Engine::World::Get().Find("AdBanner");
        return banner && banner->IsActive();
    };
    GetPlayer().GetProgress().SetMaxEngagedLevel(30);
    StepUntil([] { return DataFramework::Get<Ads::IAdProvider>()->GetBanner().IsLoaded() && IAPHandler::IsInitialized(); });
    Start(DrawRow("aabb"));
    StepUntil(isShown);
    EXPECT_GT(controller->GetView()->GetBannerSize(), 0);
    DataFramework::Get<IAPHandler>()->BuyProductID("goldTier2");
    StepUntil([&] { return !isShown(); });
    Step(40);
    EXPECT_FALSE(isShown());
    EXPECT_EQ(controller->GetView()->GetBannerSize(), 0);
}

TEST_F(VideoOfferTest, OneMoreGiftOpens) {
    const auto find = [](std::string_view name) {
        Engine::Handle<Engine::Button> found;
        const auto popup = PopupManager::GetInstance().GetCurrentPopup();
        for (const auto& button : popup->GetComponentsInChildren<Engine::Button>()) {
            if (button->GetName() == name) found = button;
        }
        return found;
    };
    Start(DrawRow("aa"));
    PlayToWin();
    OpenGift(1);
    StepUntil([&] { return bool(find("FreeButton")); });
    const auto countOpen = [] {
        const auto boxes = PopupManager::GetInstance().GetCurrentPopup()->GetComponentsInChildren<GiftBox>();
        return std::ranges::count_if(boxes, [](const auto& box) { return box->IsOpen(); });
    };
    EXPECT_EQ(countOpen(), 0);   // the other has made room
    const UserConsumables& consumables = GetPlayer().GetConsumables();
    TapAt(find("FreeButton")->GetTransform());
    Watch();
    EXPECT_EQ(countOpen(), 1);
    EXPECT_GT(consumables.GetFreeGiftCooldownLeft(std::chrono::hours(1)), 0);
    Step(5);
    EXPECT_TRUE(find("NextCloseButton")->IsInteractable());
}

}  // namespace Corvex::Zuzivaz
