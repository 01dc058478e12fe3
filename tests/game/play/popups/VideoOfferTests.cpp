#include <set>

#include "engine/core/Clock.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/Image.h"
#include "engine/input/Input.h"
#include "engine/platform/Platform.h"
#include "engine/scene/World.h"
#include "engine/ui/Button.h"
#include "game/Prices.h"
#include "game/ads/FreeGoldAdManager.h"
#include "game/ads/IAdProvider.h"
#include "game/ads/IBannerAdIntegration.h"
#include "game/ads/IInterstitialAdIntegration.h"
#include "game/ads/IRewardedAdIntegration.h"
#include "game/ads/network/AdTroubles.h"
#include "game/analytics/AnalyticsSpy.h"
#include "game/board/content/LevelContext.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/events/EventManager.h"
#include "game/foundation/commands/Attention.h"
#include "game/foundation/commands/Commands.h"
#include "game/lessons/overlay/FTUEOverlay.h"
#include "game/lessons/overlay/FTUEPopup.h"
#include "game/maps/EmptyMap.h"
#include "game/play/LevelTest.h"
#include "game/play/hud/PowerUpManager.h"
#include "game/play/popups/entry/PopupPlay.h"
#include "game/play/views/GameView.h"
#include "game/play/views/TileView.h"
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

// Tests the rewards for watching a video: boosters, gifts, gold and hearts.
class VideoOfferTest : WithAds, public LevelTest {
protected:
    VideoOfferTest() {
        StepUntil([] { return DataFramework::Get<Ads::IAdProvider>()->GetRewarded().IsLoaded(); });
    }
    ~VideoOfferTest() override { errors.clear(); }   // ignores errors about missing content

    void OpenPlayPopup(int index) {
        PlayPUData data;
        data.level = std::make_shared<LevelData>(DrawRow("oooo"));
        data.level->Init(0.5f, {0, index}, index + 1);
        data.levelContext = std::make_shared<LevelContext>();
        PopupManager::GetInstance().ShowPopup<PopupPlay>(Popup::OpenFlags::None, data);
        Step(2);
    }
    void Watch(double pause = 1) {
        StepUntil([] { return bool(Engine::World::Get().Find("AdScreen")); });
        Step(15.5);
        TapAt(Engine::World::Get().Find("AdScreen/Close")->GetTransform());
        Step(pause);
    }
};

TEST_F(VideoOfferTest, BoosterForAVideoIsUsedInTheNextLevel) {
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
    PopupManager::GetInstance().ShowPopup<PopupPlay>(Popup::OpenFlags::None, data);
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

// The player leaves each video too early. It takes a moment until the next one has loaded.
TEST_F(VideoOfferTest, ButtonStaysBetweenTwoVideos) {
    GetPlayer().GetProgress().SetMaxLevel(30);
    OpenPlayPopup(30);
    const auto& video = DataFramework::Get<Ads::IAdProvider>()->GetRewarded();
    for (const double watched : {6.0, 6.3, 6.6, 6.9}) {
        StepUntil([&] { return video.IsLoaded() && !video.IsShowingAd(); });
        TapPopup("Panel/Boosters/Video");
        StepUntil([] { return Play::IsShown("AdScreen"); });
        Step(watched);
        TapAt(Engine::World::Get().Find("AdScreen/Close")->GetTransform());
        const auto isGone = [] { return !Play::IsShown("PopupPlay/Panel/Boosters/Video"); };
        EXPECT_FALSE(Play::Happens(isGone, 2)) << watched;
    }
}

TEST_F(VideoOfferTest, VideoLessonStartsOnceEvenIfBoostersAreLeft) {
    GetPlayer().GetProgress().SetMaxLevel(30);
    GetPlayer().GetProgress().SetPlayedFTUEs({"UndoFTUE", "HighlightPrelevelBoostFTUE"});
    GetPlayer().GetConsumables().GetGoodSetting(GoodType::BoostHighlight)->SetValue(2);
    FTUEManager& tutorials = *FTUEManager::GetInstance();
    for (const bool knowsIt : {false, true}) {
        tutorials.areTutorialsEnabled = true;
        PlayPUData data;
        data.level = std::make_shared<LevelData>(DrawRow("oooo"));
        data.level->Init(0.5f, {0, 30}, 31);
        data.levelContext = std::make_shared<LevelContext>();
        PopupManager::GetInstance().ShowPopup<PopupPlay>(Popup::OpenFlags::None, data);
        Step(2);
        EXPECT_EQ(tutorials.IsRunningFTUE<RewardedVideoFTUE>(), !knowsIt);
        EXPECT_EQ(Play::IsShown("PopupPlay/Panel/Boosters/Video"), !knowsIt);
        tutorials.EndFTUE();
        tutorials.areTutorialsEnabled = false;
        tutorials.SaveAsPlayed("RewardedVideoFTUEFreeHighlightBoost", false);
        PopupManager::GetInstance().ClearAllStack();
        Step(2);
    }
}

TEST_F(VideoOfferTest, TapOnTheHighlightedButtonAlsoStartsTheVideo) {
    GetPlayer().GetProgress().SetMaxLevel(30);
    GetPlayer().GetProgress().SetPlayedFTUEs({"UndoFTUE", "HighlightPrelevelBoostFTUE"});
    FTUEManager& tutorials = *FTUEManager::GetInstance();
    const std::pair<const char*, bool> taps[] = {{"PopupPlay/Panel/Title", false}, {"PopupPlay/Panel/Boosters/Video", true}};
    for (const auto& [place, isOnButton] : taps) {
        tutorials.areTutorialsEnabled = true;
        PlayPUData data;
        data.level = std::make_shared<LevelData>(DrawRow("oooo"));
        data.level->Init(0.5f, {0, 30}, 31);
        data.levelContext = std::make_shared<LevelContext>();
        PopupManager::GetInstance().ShowPopup<PopupPlay>(Popup::OpenFlags::None, data);
        StepUntil([&] { return tutorials.IsRunningFTUE<RewardedVideoFTUE>(); });
        Step(2);
        Play::Tap(place);
        StepUntil([&] { return !tutorials.IsRunning(); });
        Step(3);
        EXPECT_EQ(bool(Engine::World::Get().Find("AdScreen")), isOnButton);
        EXPECT_TRUE(tutorials.HasPlayedFTUE<RewardedVideoFTUE>("FreeHighlightBoost"));
        if (isOnButton) Watch();
        tutorials.areTutorialsEnabled = false;
        GetPlayer().GetProgress().SetPlayedFTUEs({"UndoFTUE", "HighlightPrelevelBoostFTUE"});
        PopupManager::GetInstance().ClearAllStack();
        Step(2);
    }
}

TEST_F(VideoOfferTest, VideoLessonStartsBeforeTheLessonOfABooster) {
    GetPlayer().GetProgress().SetMaxLevel(30);
    GetPlayer().GetProgress().SetPlayedFTUEs({"UndoFTUE", "HighlightPrelevelBoostFTUE"});
    FTUEManager& tutorials = *FTUEManager::GetInstance();
    for (const bool isFirst : {true, false}) {
        tutorials.areTutorialsEnabled = true;
        const int index = tutorials.GetLevelIndex<DogBoostFTUE>().levelIndex;
        OpenPlayPopup(index);
        EXPECT_EQ(tutorials.IsRunningFTUE<RewardedVideoFTUE>(), isFirst);
        EXPECT_EQ(tutorials.IsRunningFTUE<DogBoostFTUE>(), !isFirst);
        tutorials.SaveAsPlayed("RewardedVideoFTUEFreeHighlightBoost", false);
        tutorials.EndFTUE();
        tutorials.areTutorialsEnabled = false;
        PopupManager::GetInstance().ClearAllStack();
        Step(2);
    }
}

// The player first sees videos for gold on the map, where a lesson explains them. So the popup before a level doesn't offer such
// videos until level 15. Analytics must report each offer that is visible, and no others.
TEST_F(VideoOfferTest, GoldForAVideoIsOfferedFromLevel15On) {
    const AnalyticsDataDispatching::AnalyticsSpy spy(*DataFramework::Get<AnalyticsDataDispatching::AnalyticsDataDispatcher>());
    const auto isThere = [] { return DataFramework::Get<FreeGoldAdManager>()->IsOffered(); };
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
        GetPlayer().GetSettings().SetFreeGoldTimeoutSeconds(60);   // as if the player watched a video on the map
        StepUntil([&] { return !isThere(); });
        Engine::Clock::Advance(61);
    }
}

// The player can watch several videos for gold in a row, until the limit is reached or the network is gone. A pause follows.
TEST_F(VideoOfferTest, GoldVideosCanBeWatchedInARowUpToALimit) {
    const auto videos = DataFramework::Get<FreeGoldAdManager>();
    const auto getGold = [] { return GetPlayer().GetConsumables().GetGold(); };
    const int limit = DataFramework::Get<GameConfigBehaviour>()->GetUI().GetFreeGoldAdMaxAdCount();
    for (const bool isOffline : {false, true}) {
        StepUntil([&] { return videos->IsOffered(); });
        const int before = getGold();
        videos->PlayVideos();
        if (isOffline) Engine::Platform::SetNetworkReachability(Engine::NetworkReachability::NotReachable);
        Watch();
        for (int watched = 1; !isOffline && watched < limit; ++watched) {
            StepUntil([] { return PopupManager::GetInstance().GetCurrentPopupName() == "PopupMoreAds"; });
            Step(1);
            TapPopup("Panel/More/Watch");
            Watch();
        }
        StepUntil([] { return PopupManager::GetInstance().GetCurrentPopupName() == "GiftEffect"; });
        EXPECT_EQ(getGold() - before, GetGoldIn("videoGold1") + (isOffline ? 0 : (limit - 1) * GetGoldIn("videoGold2")));
        Step(10);
        EXPECT_FALSE(videos->IsOffered());
        Engine::Platform::SetNetworkReachability(Engine::NetworkReachability::ReachableViaLocalAreaNetwork);
        PopupManager::GetInstance().ClearAllStack();
        Engine::Clock::Advance(3600);
    }
}

// A lesson that opens during a video would cover it, and take the tap that closes the video.
TEST_F(VideoOfferTest, NothingOpensByItselfDuringAVideo) {
    EmptyMap::Show();
    const auto videos = DataFramework::Get<FreeGoldAdManager>();
    StepUntil([&] { return videos->IsOffered() && Attention::IfPlayerIsFree(); });
    videos->PlayVideos();
    const auto& popups = Popup::PopupManager::GetInstance();
    EXPECT_TRUE(popups.GetShowSpinner() && !Attention::IfPlayerIsFree()) << "the video is still loading";
    StepUntil([] { return bool(Engine::World::Get().Find("AdScreen")); });
    Step(0.5);
    EXPECT_FALSE(popups.GetShowSpinner() || Attention::IfPlayerIsFree());
    AdTroubles::Get().rewardDelay = 100;
    Step(15.5);
    TapAt(Engine::World::Get().Find("AdScreen/Close")->GetTransform());
    StepUntil([] { return !Engine::World::Get().Find("AdScreen"); });
    EXPECT_FALSE(Attention::IfPlayerIsFree()) << "the reward hasn't arrived yet";
    AdTroubles::Get() = {};
}

// The reward of a video may open a popup with a lesson while the video is still on the screen. The lesson may stop time.
TEST_F(VideoOfferTest, VideoCanBeClosedWhileALessonRuns) {
    FTUEManager& tutorials = *FTUEManager::GetInstance();
    const auto& button = Engine::SceneObject::Instantiate("GreenButton", &Engine::SceneObject::Create("Screen").GetTransform());
    constexpr const char* returnButton = "DataFramework/AdTimeOut/Overlay/Button";   // closes videos that end without a callback
    constexpr void (*ways[])() = {[] {}, [] { Play::Tap(returnButton); }, [] { Engine::Input::PressBack(); }};
    for (const auto& leave : ways) {
        AdTroubles::Get().vanishes = &leave != ways;
        StepUntil([] { return DataFramework::Get<Ads::IAdProvider>()->GetRewarded().IsLoaded(); });
        DataFramework::Get<Ads::IAdProvider>()->GetRewarded().ShowAd("", {});
        tutorials.areTutorialsEnabled = true;
        ASSERT_TRUE(tutorials.TryStartFTUE<ChallengesFTUE>(
            Attention::TakeFromOthers(), [&](ChallengesFTUE& lesson) { lesson.button = button.GetComponent<Engine::Button>(); }));
        Engine::Clock::SetScale(0);
        Watch();
        EXPECT_FALSE(Engine::World::Get().Find("AdScreen"));
        EXPECT_EQ(Play::IsShown(returnButton), AdTroubles::Get().vanishes);
        leave();
        Step(1);
        EXPECT_FALSE(Play::IsShown(returnButton));
        Engine::Clock::SetScale(1);
        tutorials.EndFTUE();
        tutorials.areTutorialsEnabled = false;
    }
    AdTroubles::Get() = {};
}

// Between two videos for gold, the player can't start anything else, such as a level.
TEST_F(VideoOfferTest, SpinnerStaysUntilTheNextVideoOrTheGift) {
    EmptyMap::Show();
    const auto videos = DataFramework::Get<FreeGoldAdManager>();
    const auto& popups = PopupManager::GetInstance();
    for (const auto& [loadSeconds, popup] : {std::pair(3, "PopupMoreAds"), {30, "GiftEffect"}}) {
        SCOPED_TRACE(popup);
        StepUntil([&] { return videos->IsOffered() && Attention::IfPlayerIsFree(); });
        AdTroubles::Get().loadSeconds = loadSeconds;
        videos->PlayVideos();
        Watch();
        EXPECT_TRUE(popups.GetShowSpinner());
        StepUntil([&] { return popups.GetCurrentPopupName() == popup; });
        EXPECT_FALSE(popups.GetShowSpinner());
        PopupManager::GetInstance().ClearAllStack();
        AdTroubles::Get() = {};
        Engine::Clock::Advance(3600);
    }
}

// The player opens the shop, and watches videos for gold there. A notice stands in for the shop.
TEST_F(VideoOfferTest, NextVideoIsOfferedInTheShop) {
    EmptyMap::Show();
    const auto videos = DataFramework::Get<FreeGoldAdManager>();
    StepUntil([&] { return videos->IsOffered() && Attention::IfPlayerIsFree(); });
    ShowNotice("the shop");
    Step(2);
    videos->PlayVideos();
    for (int watched = 1; watched <= 2; ++watched) {
        SCOPED_TRACE(watched);
        Watch();
        StepUntil([] { return PopupManager::GetInstance().GetCurrentPopupName() != "PopupMessage"; }, 20);
        ASSERT_EQ(PopupManager::GetInstance().GetCurrentPopupName(), "PopupMoreAds");
        Step(2);
        if (watched < 2) TapPopup("Panel/More/Watch");
    }
}

TEST_F(VideoOfferTest, OtherPopupsCanOpenAgainHoweverAVideoEnds) {
    EmptyMap::Show();
    const auto videos = DataFramework::Get<FreeGoldAdManager>();
    for (const auto trouble : {&AdTroubles::failsToShow, &AdTroubles::neverOpens, &AdTroubles::vanishes, &AdTroubles::neverLoads}) {
        StepUntil([&] { return videos->IsOffered() && Attention::IfPlayerIsFree(); });
        AdTroubles::Get().*trouble = true;
        videos->PlayVideos();
        Step(5);
        if (Engine::World::Get().Find("AdScreen")) Watch();
        Engine::Input::PressBack();   // leaves a video that ended without a callback
        Attention::Drop();
        Step(5);
        PopupManager::GetInstance().ClearAllStack();
        StepUntil([] { return bool(Attention::IfPlayerIsFree()); });
        AdTroubles::Get() = {};
        Engine::Clock::Advance(3600);
    }
}

// Two cases: the player taps the gold button during another video, and the popup that offers more videos is removed.
TEST_F(VideoOfferTest, GoldButtonDoesntBlockOtherPopupsWithoutAVideo) {
    EmptyMap::Show();
    const auto videos = DataFramework::Get<FreeGoldAdManager>();
    const auto& popups = PopupManager::GetInstance();
    StepUntil([&] { return videos->IsOffered() && Attention::IfPlayerIsFree(); });
    DataFramework::Get<Ads::IAdProvider>()->GetRewarded().ShowAd("", {});
    videos->PlayVideos();
    Watch();
    StepUntil([&] { return videos->IsOffered() && Attention::IfPlayerIsFree(); });
    videos->PlayVideos();
    Watch();
    StepUntil([&] { return popups.GetCurrentPopupName() == "PopupMoreAds"; });
    PopupManager::GetInstance().ClearAllStack();
    StepUntil([] { return bool(Attention::IfPlayerIsFree()); });
}

TEST_F(VideoOfferTest, HeartForAVideoStartsTheLevel) {
    FTUEManager& tutorials = *FTUEManager::GetInstance();
    UserConsumables& consumables = GetPlayer().GetConsumables();
    consumables.SetLastHeartAt(Engine::Clock::GetUtc());
    consumables.SetHearts(0);
    bool hasBegun = false;
    HeartsPuData data;
    data.play = [&] { hasBegun = true; };
    tutorials.areTutorialsEnabled = true;
    PopupManager::GetInstance().ShowPopup<PopUpNewHearts>(Popup::OpenFlags::None, data);
    // A lesson starts, because the player has never watched a video for a heart. They decline.
    StepUntil([&] { return tutorials.IsRunningFTUE<RewardedVideoFTUE>(); });
    Step(1);
    TapAt(FTUEOverlay::GetInstance().GetPopup().GetObject().Find("Bubble/Buttons/Nay")->GetTransform());
    StepUntil([&] { return !tutorials.IsRunning(); });
    tutorials.areTutorialsEnabled = false;
    Step(1);
    const auto videos = PopupManager::GetInstance().GetCurrentPopup()->GetComponentInChildren<FreeHeartAdManager>();
    TapAt(videos->GetCard()->GetButton()->GetTransform());
    Watch();
    StepUntil([&] { return hasBegun; });
    EXPECT_EQ(consumables.GetHearts(), 1);
}

TEST_F(VideoOfferTest, NewHeartStartsTheLevelOnlyAfterTheShopIsClosed) {
    const auto isOpen = [](const char* name) { return PopupManager::GetInstance().GetCurrentPopupName() == name; };
    UserConsumables& consumables = GetPlayer().GetConsumables();
    consumables.SetLastHeartAt(Engine::Clock::GetUtc());
    consumables.SetHearts(0);
    bool hasBegun = false;
    HeartsPuData data;
    data.play = [&] { hasBegun = true; };
    StepUntil(&IAPHandler::IsInitialized);
    PopupManager::GetInstance().ShowPopup<PopUpNewHearts>(Popup::OpenFlags::None, data);
    Step(60);
    TapPopup("Panel/Shop");
    StepUntil([&] { return isOpen("PopupShop"); });
    consumables.SetHearts(1);
    Step(60);
    EXPECT_TRUE(isOpen("PopupShop"));
    EXPECT_FALSE(hasBegun);
    PopupManager::GetInstance().ClosePopup();
    StepUntil([&] { return hasBegun; });
}

bool IsAdBannerShown() {
    const auto banner = Engine::World::Get().Find("AdBanner");
    return banner && banner->IsActive();
}

TEST_F(VideoOfferTest, PurchaseRemovesTheAdBannerFromTheLevel) {
    GetPlayer().GetProgress().SetMaxEngagedLevel(30);
    StepUntil([] { return DataFramework::Get<Ads::IAdProvider>()->GetBanner().IsLoaded() && IAPHandler::IsInitialized(); });
    Start(DrawRow("aabb"));
    StepUntil(&IsAdBannerShown);
    EXPECT_GT(controller->GetView()->GetBannerSize(), 0);
    DataFramework::Get<IAPHandler>()->BuyProductID("goldTier2");
    StepUntil([&] { return !IsAdBannerShown(); });
    Step(40);
    EXPECT_FALSE(IsAdBannerShown());
    EXPECT_EQ(controller->GetView()->GetBannerSize(), 0);
}

// The player may be about to tap a tile, so the tiles mustn't jump away, and then return while the camera zooms.
TEST_F(VideoOfferTest, BoardChangesItsSizeSmoothlyWhenTheAdBannerDisappears) {
    GetPlayer().GetProgress().SetMaxEngagedLevel(30);
    auto& banner = DataFramework::Get<Ads::IAdProvider>()->GetBanner();
    StepUntil([&] { return banner.IsLoaded(); });
    Start(DrawRow("aabb"));
    StepUntil(&IsAdBannerShown);
    Step(2);
    const auto getSizeOnScreen = [this] {
        return controller->GetView()->GetTransform().GetLocalScale().x / controller->GetCamera().GetCamera()->orthographicSize;
    };
    const float sizeWithBanner = getSizeOnScreen();
    float smallest = sizeWithBanner, largest = sizeWithBanner;
    banner.Destroy();
    for (const double end = Engine::Clock::GetTime() + 2; Engine::Clock::GetTime() < end;) {
        Step();
        smallest = std::min(smallest, getSizeOnScreen());
        largest = std::max(largest, getSizeOnScreen());
    }
    EXPECT_EQ(controller->GetView()->GetBannerSize(), 0);
    EXPECT_NEAR(smallest / std::min(sizeWithBanner, getSizeOnScreen()), 1, 0.1);
    EXPECT_NEAR(largest / std::max(sizeWithBanner, getSizeOnScreen()), 1, 0.1);
}

TEST_F(VideoOfferTest, BoardAlsoChangesItsSizeSmoothlyWithoutAutoZoom) {
    GetPlayer().GetProgress().SetMaxEngagedLevel(30);
    GetPlayer().GetSettings().SetUseAutoZoom(false);
    auto& banner = DataFramework::Get<Ads::IAdProvider>()->GetBanner();
    StepUntil([&] { return banner.IsLoaded(); });
    Start(DrawRow("aabb"));
    StepUntil(&IsAdBannerShown);
    Step(2);
    std::set<float> sizes;
    const auto watch = [&] {
        for (const double end = Engine::Clock::GetTime() + 1; Engine::Clock::GetTime() < end;) {
            Step();
            sizes.insert(controller->GetView()->GetTransform().GetLocalScale().x);
        }
    };
    banner.Destroy();
    watch();
    banner.LoadAd();
    StepUntil(&IsAdBannerShown);
    watch();
    EXPECT_GT(sizes.size(), 2u) << "the board has jumped between its two sizes";
}

// The player would use a power-up instead of tapping a tile.
TEST_F(VideoOfferTest, PowerUpsDontCoverTilesWhileTheyMakeRoomForTheAdBanner) {
    GetPlayer().GetProgress().SetMaxEngagedLevel(30);
    auto& banner = DataFramework::Get<Ads::IAdProvider>()->GetBanner();
    StepUntil([&] { return banner.IsLoaded(); });
    Start(LoadLevel("lisbon/48"));   // the board is as high as possible
    StepUntil(&IsAdBannerShown);
    banner.Destroy();
    Step(2);
    banner.LoadAd();
    StepUntil(&IsAdBannerShown);
    const Engine::Transform& button = controller->GetPowerUpManager()->GetBomb()->GetTransform();
    for (const double end = Engine::Clock::GetTime() + 1.5; Engine::Clock::GetTime() < end;) {
        Step();
        const float top = button.TransformPoint({0, button.GetRect().GetMax().y, 0}).y;
        for (const auto& tile : controller->GetView()->GetComponentsInChildren<TileView>()) {
            const Engine::Vector2 middle = Engine::Camera::GetMain()->WorldToScreen(tile->GetTransform().GetPosition());
            ASSERT_GT(middle.y, Engine::Camera::GetMain()->WorldToScreen({0, top, 0}).y);
        }
    }
}

// The pause menu leads to the settings. If the player forbids the use of their data there, the hidden ad is replaced by another.
TEST_F(VideoOfferTest, NewAdBannerOnlyAppearsAfterThePause) {
    GetPlayer().GetProgress().SetMaxEngagedLevel(30);
    auto& banner = DataFramework::Get<Ads::IAdProvider>()->GetBanner();
    StepUntil([&] { return banner.IsLoaded(); });
    Start(DrawRow("aabb"));
    StepUntil(&IsAdBannerShown);
    controller->GetPowerUpManager()->OnPauseButtonPressed();
    StepUntil([] { return PopupManager::GetInstance().GetCurrentPopupName() == "PopupPause"; });
    banner.DestroyLoadedAds();
    banner.LoadAd();
    StepUntil([&] { return banner.IsLoaded(); });
    Step(1);
    EXPECT_FALSE(IsAdBannerShown());
    TapPopup("Panel/ResumeCloseButton");
    StepUntil(&IsAdBannerShown);
}

// The ad banner lifts the power-ups, so they have a longer way to the edge of the screen.
TEST_F(VideoOfferTest, PowerUpsLeaveTheScreenAfterALevelWithAnAdBanner) {
    GetPlayer().GetProgress().SetMaxEngagedLevel(30);
    StepUntil([] { return DataFramework::Get<Ads::IAdProvider>()->GetBanner().IsLoaded(); });
    Start(DrawRow("aabb"));
    StepUntil([this] { return controller->GetView()->GetBannerSize() > 0; });
    PlayToWin();
    StepUntil([] { return PopupManager::GetInstance().GetCurrentPopupName() == "PopupWinCeremony"; });
    Step(1);
    const float edge = Engine::Camera::GetMain()->GetWorldRect().min.y;
    for (const auto& picture : Play::Find("Hud/Screen/PowerUps/Bar")->GetComponentsInChildren<Engine::Image>()) {
        EXPECT_LE(picture->GetWorldBounds().GetMax().y, edge) << picture->GetObject().GetPath();
    }
}

TEST_F(VideoOfferTest, NoGiftIsOfferedBehindTheAdAfterALevel) {
    GetPlayer().GetProgress().SetMaxEngagedLevel(30);
    StepUntil([] { return DataFramework::Get<Ads::IAdProvider>()->GetInterstitial().IsLoaded(); });
    Start(DrawRow("aa"));
    PlayToWin();
    LeaveWonLevel();
    StepUntil([] { return bool(Engine::World::Get().Find("AdScreen")); });
    Step(4);
    for (const auto& box : PopupManager::GetInstance().GetCurrentPopup()->GetComponentsInChildren<GiftBox>()) {
        EXPECT_NE(box->GetOpenButton()->GetName(), "FreeButton");
    }
}

TEST_F(VideoOfferTest, VideoOpensOneMoreGift) {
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
    EXPECT_EQ(countOpen(), 0);   // the box for the video has replaced the opened box
    AdTroubles::Get().failsToShow = true;
    TapAt(find("FreeButton")->GetTransform());
    StepUntil([] { return PopupManager::GetInstance().IsShowingToast(); });
    AdTroubles::Get() = {};
    StepUntil([] { return DataFramework::Get<Ads::IAdProvider>()->GetRewarded().IsLoaded(); });   // the player can try again
    const UserConsumables& consumables = GetPlayer().GetConsumables();
    TapAt(find("FreeButton")->GetTransform());
    Watch();
    EXPECT_EQ(countOpen(), 1);
    EXPECT_GT(consumables.GetFreeGiftCooldownLeft(std::chrono::hours(1)), 0);
    Step(5);
    EXPECT_TRUE(find("NextCloseButton")->IsInteractable());

    TapAt(find("NextCloseButton")->GetTransform());
    StepUntil([this] { return starter->leaveType.has_value(); });
    Engine::Clock::Advance(24 * 3600);
    Start(DrawRow("aa"));
    PlayToWin();
    OpenGift(1);
    StepUntil([&] { return bool(find("FreeButton")); });   // another level offers another video
}

}  // namespace Corvex::Zuzivaz
