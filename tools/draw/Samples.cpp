#include "draw/Samples.h"

#include <functional>
#include <map>
#include <ranges>

#include "engine/core/Clock.h"
#include "engine/platform/Platform.h"
#include "engine/scene/Templates.h"
#include "engine/scene/World.h"
#include "game/accounts/inbox/PopupInbox.h"
#include "game/accounts/popups/PopupIdfa.h"
#include "game/accounts/popups/PopupProgressSelection.h"
#include "game/accounts/popups/PopupTerms.h"
#include "game/accounts/settings/AccountDeletion.h"
#include "game/ads/AdTimeOutHelper.h"
#include "game/ads/IAdProvider.h"
#include "game/ads/IInterstitialAdIntegration.h"
#include "game/ads/IRewardedAdIntegration.h"
#include "game/ads/consent/IConsentPlatform.h"
#include "game/ads/consent/ITrackingPrompt.h"
#include "game/backend/AWSCognitoLambda.h"
#include "game/backend/BackendTroubles.h"
#include "game/backend/GameConfigLoader.h"
#include "game/board/content/LevelContext.h"
#include "game/board/content/LevelFile.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/content/AddressableManager.h"
#include "game/content/OfferAddressables.h"
#include "game/device/LocalNotificationHandler.h"
#include "game/events/BattlePassManager.h"
#include "game/events/Challenges.h"
#include "game/events/EventManager.h"
#include "game/events/boosters/PopUpStorm.h"
#include "game/events/boosters/SuperBoosterEventPopup.h"
#include "game/events/microevents/PopupBundleReward.h"
#include "game/events/microevents/PopupMicroEvent.h"
#include "game/events/microevents/PopupMicroEventInfo.h"
#include "game/events/offers/PopUpImmediateOffer.h"
#include "game/events/offers/PopupLadderOffer.h"
#include "game/events/pass/BattlePassPopups.h"
#include "game/events/pass/PopupBattlePassPreview.h"
#include "game/events/pass/PopupBattlePassTicketPurchase.h"
#include "game/events/tasks/PopupChallenge.h"
#include "game/events/tilesets/TileSetProgressPU.h"
#include "game/events/week/PopupWelcomeWagon.h"
#include "game/events/wheel/SpinDraw.h"
#include "game/events/wheel/SpinWheelPopups.h"
#include "game/foundation/extensions/Translation.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/logins/FBHandler.h"
#include "game/logins/LoginTroubles.h"
#include "game/maps/effects/StampEffect.h"
#include "game/play/popups/PopupAbortLevel.h"
#include "game/play/popups/PopupBoosterSale.h"
#include "game/play/popups/PopupBuyBundles.h"
#include "game/play/popups/PopupContinue.h"
#include "game/play/popups/PopupFail.h"
#include "game/play/popups/PopupWinCeremony.h"
#include "game/play/popups/entry/PopupPlay.h"
#include "game/popups/framework/PopupManager.h"
#include "game/popups/friends/PopupAskFriends.h"
#include "game/popups/messages/PopupErrorCode.h"
#include "game/popups/messages/PopupGetMoreStars.h"
#include "game/popups/messages/PopupHelp.h"
#include "game/popups/messages/PopupMessage.h"
#include "game/popups/messages/PopupVersionUpdate.h"
#include "game/popups/messages/PopupYesNo.h"
#include "game/popups/profile/PopupUserProfile.h"
#include "game/popups/rewards/GiftEffect.h"
#include "game/popups/rewards/PopupRewardsFly.h"
#include "game/popups/support/HelpshiftBehaviour.h"
#include "game/social/ClubPopups.h"
#include "game/social/friends/PopupSelfie.h"
#include "game/state/events/BattlePassSetting.h"
#include "game/state/events/ClubSettings.h"
#include "game/state/events/ComebackSetting.h"
#include "game/state/events/LuckyStreakSetting.h"
#include "game/state/events/LuckyWheelSetting.h"
#include "game/state/events/MiniTournamentSetting.h"
#include "game/state/events/PiggySaleSetting.h"
#include "game/state/events/StreakEventSetting.h"
#include "game/state/events/SuperBoosterSetting.h"
#include "game/state/events/WelcomeWeekSetting.h"
#include "game/state/liveops/MicroEventsSetting.h"
#include "game/state/liveops/OffersSetting.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserProgress.h"
#include "game/state/trees/UserSettings.h"
#include "game/store/lives/PopUpNewHearts.h"
#include "game/store/page/PopupMoreAds.h"
#include "game/store/page/PopupShop.h"
#include "game/store/piggybank/GiftEffectPiggyBank.h"
#include "game/store/purchases/IAPHandler.h"
#include "game/store/purchases/PopupSaleResult.h"
#include "game/store/purchases/ShopProductManager.h"
#include "game/tournaments/LeaderboardBehaviour.h"
#include "game/tournaments/eoc/CruiseShop.h"
#include "game/tournaments/eoc/PopupEOCNewLeader.h"
#include "game/tournaments/mini/MiniTournamentManager.h"
#include "game/tournaments/mini/PlayerProfile.h"
#include "game/tournaments/mini/popups/MiniTournamentPopups.h"
#include "game/tournaments/popups/PopupEOCEnd.h"
#include "game/tournaments/popups/PopupLeaderboardHelp.h"
#include "game/tournaments/popups/PopupTournament.h"
#include "game/tutorials/FTUEManager.h"

using namespace Corvex::Zuzivaz;

// Each function Make…() returns the data of a popup, and first brings the player into a situation in which the game would open it.
// Template parameters choose between several situations. The list `samples` at the end has all of them.
namespace {

Corvex::UserProgress& GetProgress() { return Corvex::DataFramework::Get<Corvex::UserDataBehaviour>()->GetProgress(); }

// Returns the level that the player has reached. Use `--reached 20` for a hard one.
std::shared_ptr<LevelData> MakeLevel() {
    const auto config = Corvex::DataFramework::Get<Corvex::GameConfigLoader>();
    // The configuration is needed for the results of other players.
    for (int i = 0; i < 100 && !config->GetServerConfigurationsReceived(); ++i) Engine::World::Get().Step(0.02);
    const int index = std::max(GetProgress().GetMaxLevel(), 11);
    const auto level = std::make_shared<LevelData>(LoadLevel(fmt::format("lisbon/{:02}", index + 1)));
    level->Init(/*newCurveValue=*/0.5f, {0, index}, index + 1);   // players should win half of their games
    return level;
}

const LevelResultData twoStarResult{.score = 5200, .starScores = {2000, 4000, 6000}, .starCount = 2, .isNewStar = true};

PopupData MakeMessage() {
    MessageData data;
    data.uniqueHeader = "The tide is low";
    data.uniqueMessage = "Boats can't leave the harbour right now. Please try again in a few minutes.";
    return data;
}

PopupData MakeQuestion() {
    YesNoData data;
    data.locaIdHeader = "clearIdentity_header";
    data.localizedOverrideText = "Two lanterns, one harbour: which one will you follow?";
    data.onOption1 = data.onOption2 = [] {};
    return data;
}

PopupData MakeMaintenance() {
    Corvex::BackendTroubles::Get().isUnderMaintenance = true;   // otherwise the popup closes by itself
    return PopupData();
}

// The player wants to open a landmark, but has too few stars.
PopupData MakeMissingLandmarkStars() {
    GetMoreStarsPUData data;
    data.collectedAmountString = "118/125";
    data.landmark = Engine::Sprite::Find("lisbon/landmark_2");
    data.landmarkName = Corvex::Translate("lm_Lisbon2");
    return data;
}

constexpr int sea = 101, garden = 102;

// Creates the context of a level, which tells why the level is played. Some types also need a tile set, or the number of a level
// after the last city.
template <class Context>
std::shared_ptr<Context> MakeContext() {
    const auto context = std::make_shared<Context>();
    if constexpr (requires { context->tileSetId; }) context->tileSetId = garden;
    if constexpr (requires { context->levelNumber; }) context->levelNumber = 7;
    return context;
}

// The player has won a level. `Context` is the type of its context: a level on the map, for a tile set, or after the last city.
template <class Context>
PopupData MakeWin() {
    WinPuData data;
    data.level = MakeLevel();
    data.levelContext = MakeContext<Context>();
    data.playedTileSetId = garden;
    data.levelResult = twoStarResult;
    data.winCount = 1;
    Corvex::DataFramework::Get<Corvex::UserDataBehaviour>()->GetConsumables().SetGold(150);   // enough to buy another gift
    return data;
}

// The player has one tile set, and some pieces of another.
PopupData MakeTileSets() {
    Corvex::UserProgress& progress = Corvex::DataFramework::Get<Corvex::UserDataBehaviour>()->GetProgress();
    progress.GetTileSet(sea).SetOwned(true);
    progress.GetTileSet(garden).SetCount(37);
    return nullptr;
}
PopupData MakeTileSetProgress() {
    MakeTileSets();
    return TileSetProgressData(garden);
}

// The player has bought several goods for money.
PopupData MakeGift() {
    using Corvex::GoodType;
    GiftEffectData data;
    data.gift.giftType = Corvex::GiftType::IAP;
    data.gift.goods.goods = {
        {GoodType::Gold, 325}, {GoodType::PowerUpHint, 3}, {GoodType::BoostBombs, 2}, {GoodType::UnlimitedHeart, 30}};
    return data;
}

// One of the goods stays above the box, instead of flying to a counter.
PopupData MakeSpecialGift() {
    using Corvex::GoodType;
    GiftEffectData data;
    data.gift.giftType = Corvex::GiftType::IAP;
    data.gift.goods.goods = {{GoodType::Gold, 900}, {GoodType::PowerUpShuffle, 3}};
    data.gift.specialGoodType = GoodType::PowerUpShuffle;
    return data;
}

// The player has bought the gold in the piggy bank, and gets a quarter more.
PopupData MakePigGift() {
    GiftEffectDataPiggy data;
    data.gift.giftType = Corvex::GiftType::Pig;
    data.gift.goods.Set(Corvex::GoodType::Gold, 2430);
    data.additionalGift.goods.Set(Corvex::GoodType::Gold, 607);
    return data;
}

// Sets the player's level to 40, and starts an event even if its own conditions aren't met.
void Begin(Corvex::EventSetting& setting) {
    setting.GetUserProgress().SetMaxLevel(39);
    setting.GetUserProgress().SetMaxEngagedLevel(40);
    const auto manager = Corvex::DataFramework::Get<Corvex::EventManager>();
    // The event that is scheduled for today, if there is one.
    auto event = manager->GetFittingConfiguration(setting.GetEventType());
    if (!event) event = manager->GetEvent<Corvex::CorvexEvent>([&](auto& each) { return each.type == setting.GetEventType(); });
    if (event && !setting.IsAssigned()) manager->ActivateEvent(setting, *event, Corvex::Placements::DebugMenu, "", /*force=*/true);
}

// The piggy bank contains this much gold.
template <int gold, bool isOnSale = false>
PopupData MakePiggyBank() {
    const auto backend = Corvex::DataFramework::Get<Corvex::AWSCognitoLambda>();
    while (!Corvex::IAPHandler::IsInitialized() || !backend->HasSeenServer()) Engine::World::Get().Step(0.02);
    Corvex::GetPlayer().GetConsumables().SetPiggyBankGold(gold);
    Corvex::FTUEManager::GetInstance()->SaveAsPlayed("PiggyBankFTUE", /*withSync=*/false);
    if (isOnSale) Begin(GetProgress().GetEvent<Corvex::PiggySaleSetting>());
    constexpr bool isFull = gold == 5000;   // then the popup offers a video, which must be loaded first
    auto& ads = Corvex::DataFramework::Get<Corvex::Ads::IAdProvider>()->GetRewarded();
    while (isFull && !ads.IsLoaded()) Engine::World::Get().Step(0.05);
    return {};
}

// Creates the data for a lost level. Use `--reached` to add events in which the player loses progress.
template <class Data>
Data MakeLostLevel() {
    Data data;
    data.level = MakeLevel();
    data.levelContext = std::make_shared<LevelContext>();
    Corvex::GetPlayer().GetConsumables().HandleLevelStart(/*hasUnlimitedHearts=*/false);   // a life is at stake
    if (GetProgress().GetMaxLevel() == 0) return data;
    Begin(GetProgress().GetEvent<Corvex::StreakEventSetting>());
    Begin(GetProgress().GetEvent<Corvex::LuckyStreakSetting>());
    data.luckyStreakLevel = 2;
    data.collectedWatermarks = 14;
    data.lossesBeforeFirstWin = 1;
    return data;
}

// The player has lost a level, and can buy extra time.
PopupData MakeContinue() {
    auto data = MakeLostLevel<ContinuePUData>();
    data.specialType = SpecialType::Time;
    data.matchGoalTilesLeft = 24;
    return data;
}

// The player has lost a level. In tile set mode, it belongs to the event in which players collect tile sets.
template <bool isTileSetMode = false>
PopupData MakeFail() {
    auto data = MakeLostLevel<FailPUData>();
    data.levelResult = twoStarResult;
    data.isTileSetMode = isTileSetMode;
    return data;
}

// The player wants to leave a level. The text says what they would lose.
template <bool costsLife = true, bool isTileSetMode = false>
PopupData MakeAbort() {
    auto data = MakeLostLevel<AbortLevelPUData>();
    data.costsLife = costsLife;
    data.locaIdHeader = "pu_leaveLevel_header";
    data.locaIdText = !costsLife ? "pu_leaveLevel_free" : data.luckyStreakLevel > 0 ? "pu_quitLevel_warning" : "pu_leaveLevel_text";
    if (isTileSetMode) data.locaIdText = "pu_leaveLevel_onlyTry";
    data.locaIdOption1 = "button_yes";
    data.locaIdOption2 = "button_no";
    return data;
}

// The player is about to start a level, has some boosters, and has won two levels in a row.
template <class Context>
PopupData MakePlay() {
    PlayPUData data;
    data.level = MakeLevel();
    auto& player = *Corvex::DataFramework::Get<Corvex::UserDataBehaviour>();
    player.GetProgress().SetMaxLevel(21);   // the last booster isn't unlocked yet
    player.GetProgress().SetPlayedFTUEs({"UndoFTUE", "HighlightPrelevelBoostFTUE"});
    player.GetConsumables().GetGoodSetting(Corvex::GoodType::BoostBombs)->SetValue(3);
    auto& luck = player.GetProgress().GetEvent<Corvex::LuckyStreakSetting>();
    Begin(luck);
    for (int i = 0; i < 2; ++i) {
        luck.HandleLevelStart({}, *data.level);
        luck.HandleLevelQuit(Corvex::LeaveLevelType::Win, {}, *data.level);
    }
    data.levelNumber = fmt::to_string(data.level->absoluteLevelNumber);
    data.levelContext = MakeContext<Context>();
    data.onPlay = [](auto&&...) {};
    return data;
}

// Starts the lighthouse event. The player has reached the floor `floors`, and hasn't seen the wins and losses after that
// yet.
template <int floors, int wins, int losses>
PopupData MakeLighthouse() {
    auto& lighthouse = Corvex::DataFramework::Get<Corvex::UserDataBehaviour>()->GetProgress().GetEvent<Corvex::StreakEventSetting>();
    Begin(lighthouse);
    for (int i = 0; i < floors; ++i) lighthouse.ClimbOneFloor();
    if (floors + wins + losses > 0) lighthouse.MarkChangesAsSeen();   // otherwise, this is the player's first visit
    for (int i = 0; i < wins; ++i) lighthouse.ClimbOneFloor();
    for (int i = 0; i < losses; ++i) lighthouse.LoseBalloon();
    return {};
}

// The super booster's event. It becomes active after some wins.
template <int wins>
PopupData MakeSuperBooster() {
    auto& booster = Corvex::DataFramework::Get<Corvex::UserDataBehaviour>()->GetProgress().GetEvent<Corvex::SuperBoosterSetting>();
    Begin(booster);
    for (int i = 0; i < wins; ++i) booster.IncreaseCurrentWins();
    SuperBoosterEventPopupData data;
    data.badgePos = {2.9f, 1.5f, 0};   // the position of the button on the map
    return data;
}

// Starts a city pass with `seen` points. The player has taken all free rewards except the latest. Then adds `won` points,
// which the player hasn't seen yet. The popups read all this from the player's progress, so they need no data.
template <int seen, int won = 0, bool isGolden = false>
PopupData MakeCityPass() {
    auto& pass = GetProgress().GetEvent<Corvex::BattlePassSetting>();
    Begin(pass);
    const auto manager = Corvex::BattlePassManager::GetInstance();
    manager->UpdateState();
    manager->LoadArt();
    if (isGolden) manager->EnableGoldenPass("");
    manager->AddCollectedPoints(seen);
    for (int level = 0; level < pass.GetCurrentLevel() - 1; ++level) {
        pass.CollectFreeRewardAt(level);
        if (isGolden) pass.CollectPaidRewardAt(level);
    }
    manager->SaveShownProgress(Corvex::BattlePassProgressType::ShowIncreaseAnimationInPage);
    if (won > 0) manager->AddCollectedPoints(won);
    while (!manager->IsAddressableReady() || !PopupBattlePassTicketPurchase::GetProduct()) Engine::World::Get().Step(0.02);
    return {};
}

PopupData MakeWinForCityPass() {
    MakeCityPass<30, 6>();
    return MakeWin<LevelContext>();
}

PopupData MakeNewCityPass() {
    BattlePassEnterPopupData data;
    data.title = "cityPass_lanterns";
    return data;
}

// The city pass has ended. `hasGifts` tells whether the player gets rewards that they hadn't claimed.
template <bool hasGifts>
PopupData MakeOldCityPass() {
    BattlePassExitPopupData data;
    data.hasGifts = hasGifts;
    return data;
}

// Sells the golden ticket of the city pass. `placement` is the occasion.
template <BattlePassTicketPurchasePopupData::Placement placement>
PopupData MakeTicketSale() {
    MakeCityPass<30>();
    BattlePassTicketPurchasePopupData data;
    data.placement = placement;
    return data;
}

// The daily wheel. It will stop at the jackpot, or at another prize if `isJackpot` isn't set. For this, draws seeds until one fits.
template <Corvex::LuckyWheelSetting::Wheel kind, bool isJackpot, bool isPaid = false>
PopupData MakeWheel() {
    Corvex::LuckyWheelSetting& wheel = GetProgress().GetEvent<Corvex::LuckyWheelSetting>();
    Begin(wheel);
    wheel.UpdateDailySpin();
    const bool isGolden = kind == Corvex::LuckyWheelSetting::Wheel::Golden;
    const Corvex::LuckyWheel& record = isGolden ? *wheel.GetGoldenConfig() : *wheel.GetCurrentConfig();
    do {
        wheel.ResetDailySpin();   // draws another seed
    } while (Corvex::SpinDraw(record, wheel.GetSeed(kind)).IsJackpot() != isJackpot);
    wheel.SetStarsForSpinCollected(10);   // enough for the free spin
    if (isPaid) Corvex::DataFramework::Get<Corvex::UserDataBehaviour>()->GetConsumables().SetUnspunGoldenSpins(1);
    while (!Corvex::IAPHandler::IsInitialized()) Engine::World::Get().Step(0.02);
    return {};
}
using Wheel = Corvex::LuckyWheelSetting::Wheel;

PopupData MakeMissingStars() {
    SpinWheelNeedStarPUData data;
    data.text = Corvex::Translate("pa_store_spinStarsNotReachedToast", 4);
    return data;
}

PopupData MakeRespin() {
    PopupSpinWheelRespinData data;
    data.prize.Set(Corvex::GoodType::Gold, 60);
    return data;
}

// Shows what is in a gift box: `count` kinds of goods.
template <int count>
PopupData MakeBoxPreview() {
    using enum Corvex::GoodType;
    GiftBoxPreviewData data;
    data.isBrand = count > 6;   // large samples show the special box at the end of a city pass
    for (const auto good :
         {PowerUpHint, PowerUpShuffle, Gold, BoostBunny, UnlimitedHeart, PowerUpBomb, PowerUpDart, BoostScore, BoostBombs}) {
        if (std::ssize(data.list) < count) data.list[good] = good == Gold ? 500 : good == UnlimitedHeart ? 60 : 3;
    }
    return data;
}

PopupData MakeTaskBox() {
    PopupData data = MakeBoxPreview<9>();
    data.As<GiftBoxPreviewData>()->isBrand = false;
    return data;
}

// New players can choose between two tile sets if they are in an experiment.
PopupData MakeChoice() {
    Corvex::DataFramework::Get<Corvex::GameConfigBehaviour>()->GetExperimentConfiguration().UpdateContent(R"({"experiments": [
        {"experimentName": "003_ChooseTileset", "experimentGroup": "B", "configurationDelta": {"startTileSetId": 102}}]})");
    return {};
}

// The daily tasks: one is finished, and two are half done.
PopupData MakeTasks() {
    auto& progress = Corvex::DataFramework::Get<Corvex::UserDataBehaviour>()->GetProgress();
    const std::tuple<const char*, int, int> tasks[] = {{"Matches", 60, 60}, {"Teddies", 7, 4}, {"UseGold", 200, 130}};
    auto& challenges = Corvex::DataFramework::Get<Challenges>()->dailyChallenges;
    for (int i = 0; i < 3; ++i) {
        auto& task = progress.GetDailyChallenges()[i];
        const auto& [type, goal, collected] = tasks[i];
        task.SetType(type);
        task.SetGoalAmount(goal);
        task.SetCollected(collected);
        task.SetClaimed(false);
        if (std::ssize(challenges) <= i) challenges.push_back(std::make_shared<Challenge>(i));
    }
    progress.SetDailyChallengeSecondsLeft(7.5 * 60 * 60);
    return PopupChallengeData(/*openedInLevelMap=*/true);
}

PopupData MakeSuperBoosterEnd() {
    SuperBoosterEventEndData data;
    data.boosterType = "Storm";
    return data;
}

// Gifts for players who come back every day. The player has already taken the gifts of `days` days.
template <int days>
PopupData MakeLadderOfGifts() {
    auto& ladder = GetProgress().GetEvent<Corvex::ComebackSetting>();
    Corvex::GetConfiguration().events.push_back(
        {{"type", "Comeback"}, {"id", "ladder"}, {"numericId", 1},
         {"rewardBundleIds", {"landmark1", "landmark2", "landmark3", "landmark4", "landmark5", "landmark6", "welcomeBack"}}});
    Corvex::DataFramework::Get<Corvex::EventManager>()->ParseEvents();
    Begin(ladder);
    ladder.OnClaimed();   // saves when the player took the last gift
    ladder.SetClaimedDaysInStreak(days);
    return {};
}

// The player returns after a long absence, and gets a gift.
PopupData MakeReturn() {
    PopupWelcomeWagonData data;
    data.welcomeBackReward = *Corvex::GetConfiguration().GetBundleById("welcomeBack");
    data.giftType = Corvex::GiftType::Challenge1;   // how the box looks
    return data;
}

// A week of daily gifts. The player has already taken the gifts of `days` days.
template <int days>
PopupData MakeWeek() {
    auto& week = GetProgress().GetEvent<Corvex::WelcomeWeekSetting>();
    Begin(week);
    Engine::Json claimedDays;
    for (int day = 0; day < 7; ++day) claimedDays[std::to_string(day)] = day < days;
    auto state = week.GetJsonDataLocally();
    state["claimedAmount"] = days;
    state["claimedDays"] = claimedDays;
    week.SetFromJsonDataLocally(state);
    // The popup only offers additional gold when a video is available.
    while (!Corvex::DataFramework::Get<Corvex::Ads::IAdProvider>()->GetRewarded().IsLoaded()) Engine::World::Get().Step(0.05);
    return {};
}

// The storm booster has become active. If `eventOver` is set, its effect is over instead.
template <bool eventOver>
PopupData MakeStorm() {
    PopupStormData data;
    data.eventOver = eventOver;
    return data;
}

// The player has run out of hints, and can buy three for gold.
PopupData MakeSale() {
    PopupBoosterSaleData data;
    data.selectedBundleType = Corvex::GoodType::PowerUpHint;
    data.boosterBundleId = "hint3";
    return data;
}

PopupData MakeBundles() {
    BuyBundlesData data;
    data.selectedBundleType = Corvex::GoodType::BoostHighlight;
    return data;
}

// The player has opened a landmark, and the city's sign gets its third stamp.
PopupData MakeStamp() {
    const auto sign = Engine::SceneObject::Instantiate("LisbonSign").GetComponent<Corvex::CitySign>();
    sign->Init(0, 0);
    sign->GetObject().SetActive(false);
    for (auto& landmark : GetProgress().GetWorld(0).GetLandmarks() | std::views::take(3)) landmark.SetClaimed(true);
    StampEffectData data;
    data.signTemplate = sign;
    data.landmarkIndex = 2;
    return data;
}

// Goods fly to their counters at the edge of the screen.
PopupData MakeFlyingRewards() {
    using Corvex::GoodType;
    PopupRewardsFlyData data;
    data.bundles.resize(1);
    data.bundles[0].goods = {{GoodType::Gold, 60}, {GoodType::PowerUpHint, 3}, {GoodType::BoostBombs, 2}};
    data.startPosition = {0, -4, 0};
    data.bgAlpha = 0.5f;
    Corvex::DataFramework::Get<Corvex::UserDataBehaviour>()->GetConsumables().SetGold(150);
    return data;
}

PopupData MakeFlyingHearts() {
    PopupData data = MakeFlyingRewards();
    data.As<PopupRewardsFlyData>()->bundles[0].goods = {{Corvex::GoodType::Heart, 2}};
    return data;
}

// Gold flies from the wheel to its counter.
PopupData MakeWheelPrize() {
    PopupSpinWheelRewardsAnimationData data;
    data.bundle.emplace().Set(Corvex::GoodType::Gold, 800);
    data.startPosition = {0, 1.2f, 0};
    data.maxShowingItem = 18;
    Corvex::DataFramework::Get<Corvex::UserDataBehaviour>()->GetConsumables().SetGold(1950);
    return data;
}

// The player has different progress on this phone and in the cloud.
PopupData MakeProgressSelection() {
    ProgressSelectPuData data;
    data.choice = {.local = {.maxLevel = 23, .gold = 1240, .blueStars = 12, .clubName = "Night Owls & Co"},
                   .cloud = {.maxWorld = 1, .maxLevel = 4, .gold = 380, .blueStars = 40, .clubName = ""},
                   .onLocal = [] {},
                   .onCloud = [] {}};
    return data;
}

// Returns a sample club. If `isMine` is set, the player is its leader.
template <bool isMine>
std::shared_ptr<Corvex::Clubs::PrivateClubProfile> MakeClub() {
    const auto club = std::make_shared<Corvex::Clubs::PrivateClubProfile>();
    club->clubId = "owls";
    club->clubData = {.clubName = "Night Owls & Co", .clubBadgeId = 5, .clubMotto = "Late, but together: one more level, and then to bed!",
                      .clubIsPublic = isMine, .clubMinLevelIndex = 23, .clubRegion = Corvex::Clubs::ClubRegion::WesternEurope};
    club->clubMembersCount = 24;
    club->clubMaxMembers = 30;
    club->clubScore = 18460;
    club->clubWeeklyDonations = 112;
    if (isMine) {
        club->clubMembers.emplace_back().userId = Corvex::GetConfiguration().myLinkedCognitoId = "me";
        Corvex::GetPlayer().GetSettings().GetClubSettings().HandleNewUsersClub(club);
    }
    return club;
}

template <class Data, bool isMine>
PopupData MakeClubPopup() {
    GetProgress().SetMaxEngagedLevel(40);   // more than the club requires
    Data data;
    data.clubProfile = MakeClub<isMine>();
    return data;
}

PopupData MakeClubEdit() {
    GetProgress().SetMaxEngagedLevel(40);   // the highest level that the player may require from new members
    EditClubPopupData data;
    data.clubData = MakeClub<true>()->clubData;
    return data;
}

PopupData MakeBadges() {
    ClubBadgeSelectionData data;
    data.badgeId = 5;
    return data;
}

// Waits until the store has sent its prices.
PopupData MakeShop() {
    const auto products = Corvex::DataFramework::Get<Corvex::ShopProductManager>();
    Corvex::DataFramework::Get<Corvex::UserDataBehaviour>()->GetConsumables().SetPiggyBankGold(1250);
    while (!products->IsReady()) Engine::World::Get().Step(0.02);
    return ShopPopupData();
}

// Shows an offer from the configuration. The player has already bought some of its bundles. `change` can change the offer before
// that.
PopupData MakeOffer(std::string_view id, int bought = 0, const std::function<void(Corvex::CorvexOffer&)>& change = {}) {
    const auto content = Corvex::DataFramework::Get<Corvex::AddressableManager>();
    while (!Corvex::IAPHandler::IsInitialized() || !content->IsInitialized()) Engine::World::Get().Step(0.02);
    GetProgress().SetMaxLevel(45);
    const auto& offers = Corvex::DataFramework::Get<Corvex::GameConfigBehaviour>()->GetGameConfiguration()->offers;
    const auto offer = std::make_shared<Corvex::CorvexOffer>(*std::ranges::find(offers, id, &Corvex::CorvexOffer::id));
    offer->start = {};
    offer->end.durationInMs = 2 * 86'400'000;
    if (change) change(*offer);

    OfferData data;
    data.offer = offer;
    data.offerSetting = &Corvex::DataFramework::Get<Corvex::UserDataBehaviour>()->GetSettings().GetOffers()[*offer];
    data.offerSetting->Assign(*offer);
    data.offerSetting->MakeAvailable();
    data.offerSetting->Activate(*offer, Corvex::Placements::DebugMenu, "");
    for (const auto [bundleId, step] : data.offerSetting->GetBundles()) {
        Corvex::Bundle bundle;
        bundle.id = bundleId;
        if (bought-- > 0) data.offerSetting->PurchaseBundle(bundle);
    }
    return data;
}

// An offer with two to four bundles side by side.
template <int bundles>
PopupData MakeWeekend() {
    return MakeOffer("weekend", 0, [](Corvex::CorvexOffer& offer) {
        offer.offeredProducts.assign(bundles, {.count = bundles});   // `.count` is how often the player can buy each bundle
        offer.appearance->benefitLabels = {"BonusValue", "CrossedOut", "BonusPercentage"};
        if (bundles == 3) offer.appearance->skins = {"sails"};
    });
}

// Returns a copy of a small task from the configuration, which is available now and ends in two days.
std::shared_ptr<Corvex::MicroEvent> FindTask(std::string_view id) {
    while (!Corvex::DataFramework::Get<Corvex::AddressableManager>()->IsInitialized()) Engine::World::Get().Step(0.02);
    const auto& tasks = Corvex::DataFramework::Get<Corvex::GameConfigBehaviour>()->GetGameConfiguration()->microEvents;
    const auto task = std::make_shared<Corvex::MicroEvent>(*std::ranges::find(tasks, id, &Corvex::MicroEvent::id));
    task->start = {};
    task->end = {.durationInMs = 2 * 86'400'000};
    return task;
}

// Starts a task that is half done. The player has already seen a third of the progress.
PopupData MakeTask(std::string_view id, const std::string& infoId = "") {
    const auto task = FindTask(id);
    task->infoId = infoId;
    MicroEventPopupData data;
    data.reason = Corvex::Placements::MenuButton;
    data.config = task;
    data.setting = &Corvex::DataFramework::Get<Corvex::UserDataBehaviour>()->GetSettings().GetMicroEvents()[*task];
    data.setting->Assign(*task);
    data.setting->MakeAvailable();
    data.setting->Activate(*task, Corvex::Placements::DebugMenu, "");
    if (task->goal) data.setting->ProgressFor(*task, data.setting->GetTarget() / 2);
    data.setting->GetLastSeenProgress().SetValue(data.setting->GetTarget() / 3);
    return data;
}

PopupData MakeTaskInfo(std::string_view id) {
    MicroEventInfoPopupData data;
    data.config = FindTask(id);
    return data;
}

// The player has finished the last step of a small task.
PopupData MakeTaskReward() {
    PopupBundleData data;
    data.config = FindTask("journey3");
    data.bundle = Corvex::DataFramework::Get<Corvex::GameConfigBehaviour>()->GetGameConfiguration()->GetBundleById("taskJourney3");
    data.backgroundReward = Engine::Sprite::Find("MicroEvents/journey/GoalComplete");
    data.endTimestamp = Engine::Clock::GetUnixMilliseconds() + 86'400'000;
    data.rewardText = Corvex::Translate("task_reward");
    data.lastProgress = 190;
    data.target = 300;
    data.step = data.totalSteps = 3;
    return data;
}

template <int bought>
PopupData MakeLadder() {
    return MakeOffer("ladder", bought);
}

// The popup that asks whether to continue a level with extra time. The offers `ids` are below.
PopupData MakeContinueWithOffers(std::initializer_list<std::string_view> ids) {
    auto data = MakeLostLevel<ContinuePUData>();
    data.specialType = SpecialType::Time;
    data.matchGoalTilesLeft = 24;
    for (const std::string_view id : ids) {
        ImmediateOfferData offer;
        static_cast<OfferData&>(offer) = *MakeOffer(id).As<OfferData>();
        offer.hideOfferGroups = true;   // the popup itself shows the bundles
        data.immediateOfferGroups.push_back(PopUpImmediateOffer::Prepare(offer)->GetOfferGroups().front());
    }
    return data;
}

PopupData MakeContinueWithCityPass(std::initializer_list<std::string_view> ids) {
    MakeCityPass<30>();   // the pass's offer is only available while the pass is running
    return MakeContinueWithOffers(ids);
}

// The player has bought everything in an offer with several steps.
PopupData MakeLadderEnd(std::string_view id) {
    PopupLadderOfferCompleteData data;
    const auto ladder = MakeOffer(id, 5).As<OfferData>();
    data.offer = ladder->offer;
    data.content = Corvex::OfferAddressable::Get(*ladder->offer);
    return data;
}

PopupData MakeOfferWarning() {
    OfferWarningData data;
    data.content = Corvex::OfferAddressable::Get(*MakeOffer("starterPack").As<OfferData>()->offer);
    return data;
}

PopupData MakeSelfie() {
    SelfieData data;
    data.landmark = Engine::Sprite::Find("lisbon/landmark_2");
    return data;
}

// The player wanted to buy something, but the purchase has failed.
PopupData MakeSaleResult() {
    SaleResultData data;
    data.headerLocKey = "pu_saleResult_FailHeader";
    data.textLocKey = "pu_saleResult_Fail";
    return data;
}

PopupData MakeMoreAds() {
    PopupMoreAdsData data;
    data.adManager = Corvex::DataFramework::Get<FreeGoldAdManager>();
    return data;
}

// The player has just lost their last life.
PopupData MakeHearts() {
    auto& consumables = Corvex::DataFramework::Get<Corvex::UserDataBehaviour>()->GetConsumables();
    consumables.SetHearts(0);
    consumables.SetLastHeartAt(Engine::Clock::GetUtc());
    return HeartsPuData();
}

// A list of the player's friends, for which they have to log in first. `make` creates the data for the popup.
template <AskFriendsData (*make)()>
PopupData MakeFriends() {
    const auto wait = [] {
        for (int i = 0; i < 60; ++i) Engine::World::Get().Step(0.02);
    };
    Corvex::LoginTroubles::Get().person = "lena";
    wait();
    Corvex::DataFramework::Get<Corvex::FBHandler>()->Login([] {}, [] {}, [] {});
    wait();
    return make();
}

// Fills the inbox with one message of each type. Messages from friends need a login.
Engine::Routine FillInbox() {
    Corvex::BackendTroubles::Get().refused = 1;   // the backend would replace these messages by its own
    Corvex::LoginTroubles::Get().person = "lena";
    co_await Engine::Seconds{0.2};
    Corvex::DataFramework::Get<Corvex::FBHandler>()->Login([] {}, [] {}, [] {});
    co_await Engine::Seconds{0.7};
    const Engine::Json requests = Engine::Json::parse(R"([
        {"type": "Support", "redeemCode": "1", "giftId": "Support", "descriptionLocTag": "inbox_gift_welcome"},
        {"type": "FacebookHeartRequest", "redeemCode": "2", "requesterFacebookId": "tom", "requestType": 1},
        {"type": "FacebookHeartRequest", "redeemCode": "3", "requesterFacebookId": "aisha", "requestType": 0},
        {"type": "Tournament", "redeemCode": "4", "tournamentRank": 1, "tournamentGiftRank": 1, "descriptionLocTag": "inbox_gift_firstWeek"},
        {"type": "Tournament", "redeemCode": "5", "tournamentType": 1, "tournamentRank": 3},
        {"type": "FacebookConnect", "redeemCode": "6", "giftId": "Facebook", "descriptionLocTag": "inbox_gift_firstLogin"},
        {"type": "ClubMessage", "redeemCode": "7", "descriptionLocTag": "inbox_club_answer", "buttonLocTag": "inbox_club_read"},
        {"type": "Donation", "redeemCode": "8", "descriptionLocTag": "inbox_club_heart"}])");
    Corvex::InboxHelper::Requests messages;
    for (const auto& request : requests) messages.push_back(Corvex::UnclaimedRequest::Read(request));
    Corvex::InboxHelper::onRequestsReceived(messages);
}

PopupData MakeInbox() {
    Corvex::DataFramework::GetInstance()->StartRoutine(FillInbox());
    return PopupInboxData();
}

PopupData MakeTerms() { return TermsPopupData(); }

PopupData MakeDeletion() { return Corvex::AccountDeletion::GetSteps(); }
PopupData MakeFarewell() { return Corvex::AccountDeletion::GetFarewell(); }

// Another player's profile.
PopupData MakeProfile() {
    Corvex::FacebookUserProfile profile;
    profile.profileName = "Captain%20Nora";
    profile.profilePictureSpriteId = 6;
    profile.profileBorderSpriteId = 4;
    profile.selectedTileSetId = 102;
    profile.goldenStarCount = 318;
    profile.blueStarCount = 42;
    UserProfilePuData data;
    data.userProfile = profile;
    data.currentLocation = 1;
    return data;
}

// The end of a tournament of the Lantern Festival. The best rank is 0.
template <int rank>
PopupData MakeTournamentEnd() {
    PopupEOCEndData data;
    data.winner.profileName = "Captain%20Nora";
    data.winner.profilePictureSpriteId = 6;
    data.winner.profileBorderSpriteId = 4;
    data.winner.score = 4210;
    data.rank = rank;
    data.score = 1830;
    data.bundle.emplace().Set(Corvex::GoodType::Gold, 200);
    return data;
}

// Some phones ask whether the game may track the player. The game explains that first.
PopupData MakeTrackingQuestion() {
    struct Prompt : Corvex::ITrackingPrompt {
        TrackingStatus GetStatus() const override { return TrackingStatus::NotDetermined; }
        void Ask(std::function<void(TrackingStatus)>) override {}
    };
    Corvex::ITrackingPrompt::instance = std::make_shared<Prompt>();
    return IdfaData();
}

// A tournament in the silver league that started yesterday. Change `hoursLeft` for a tournament that starts later or has
// ended.
template <Corvex::TournamentTypes type, int hoursLeft = 30>
Corvex::TournamentHandler& MakeTournament() {
    Corvex::BackendTroubles::Get().refused = 1;   // the backend would send its own ranking
    GetProgress().SetMaxLevel(50);
    auto& tournament = Corvex::DataFramework::Get<Corvex::LeaderboardBehaviour>()->GetTournament(type);
    constexpr int silver = 2;
    Corvex::TournamentData definition;
    for (const auto& each : Corvex::GetConfiguration().tournaments) {   // finds the silver league, or the next lower one
        if (each.tournamentInfo.type == type && each.tournamentInfo.league <= silver) definition = each;
    }
    definition.tournamentInfo.league = silver;
    constexpr std::int64_t hour = 3'600'000;
    definition.tournamentInfo.tournament = 12 + static_cast<int>(type);   // another number for each type
    definition.endTimestamp = Engine::Clock::GetUnixMilliseconds() + hoursLeft * hour;
    definition.startTimestamp = definition.endTimestamp - 55 * hour;
    tournament.UpdateTournamentData(&definition);

    Corvex::LeaderboardRanking ranking;
    ranking.leagueDefinition = definition.leagueDefinition;
    for (int i = 0; i < 30; ++i) {
        Corvex::RankingUserProfile entry;
        entry.userId = std::to_string(i);
        entry.profileName = Corvex::PlayerProfile::all[i].name;
        entry.profilePictureSpriteId = Corvex::PlayerProfile::all[i].profileId;
        entry.score = 96 - 3 * (i + i % 2);
        ranking.topRanks.push_back(entry);
    }
    ranking.ownEntry = ranking.topRanks[4];
    ranking.ownEntry->isOwn = ranking.topRanks[4].isOwn = true;
    ranking.ownEntry->rank = 4;
    tournament.TakeLeaderboard(ranking);
    tournament.UpdateStateWithForceRefresh();
    return tournament;
}

// The player has won a second star in a level. The new star counts for the tournament.
PopupData MakeWinForTournament() {
    MakeTournament<Corvex::TournamentTypes::UserBlueStar>();
    PopupData data = MakeWin<LevelContext>();
    data.As<WinPuData>()->levelResult.oldBlueStarCount = 1;
    data.As<WinPuData>()->levelResult.newBlueStarCount = 2;
    return data;
}

template <Corvex::TournamentTypes type>
PopupData MakeTournamentStart() {
    PopupTournamentStartData data;
    data.handler = MakeTournament<type>();
    return data;
}

// Shows that the player has moved from `lastLeague` to the silver league.
template <int lastLeague>
PopupData MakeTournamentResult() {
    PopupTournamentEndData data;
    data.handler = MakeTournament<Corvex::TournamentTypes::UserBlueStar>();
    data.handler->GetTournamentSetting().SetLastLeagueStartedSeen(lastLeague);
    data.ownEntry = *data.handler->GetOwnEntry();
    return data;
}

// The result of a tournament in which the player didn't take part.
PopupData MakeMissedTournament() {
    PopupData data = MakeTournamentResult<2>();
    data.As<PopupTournamentEndData>()->ownEntry.reset();
    // The number of any tournament, but not the one in LastParticipatedId.
    data.As<PopupTournamentEndData>()->handler->GetTournamentSetting().SetLastStartedSeen(11);
    return data;
}

template <Corvex::TournamentTypes type, int hoursLeft>
PopupData MakeLeaderboard() {
    MakeTournament<type, hoursLeft>();
    return nullptr;
}
// Explains the rules of a tournament.
template <Corvex::TournamentTypes type>
PopupData MakeRules() {
    LeaderboardHelpPopupData data;
    data.type = MakeTournament<type>().GetTournamentType();
    return data;
}

// A race of the regatta. The player has won `wins` levels since they last looked.
template <int stage, int wins, bool isOver = false>
PopupData MakeRace() {
    auto& race = GetProgress().GetEvent<Corvex::MiniTournamentSetting>();
    Begin(race);
    race.SetHasSeenIntro(true);
    race.SetPlayerCurrentStage(stage);
    const auto runner = Corvex::DataFramework::Get<Corvex::MiniTournamentManager>();
    runner->StartRace();
    // The other boats have started 35 to 101 minutes ago. So some had more time to win levels than others.
    for (int boat = 0; boat < 4; ++boat) {
        race.AddBot(boat).SetStartTime(Engine::Clock::GetUnixMilliseconds() - 60'000LL * (boat * 22 + 35));
    }
    race.SetPlayerCurrentStreak(wins);
    race.SetWon(isOver);
    MiniTournamentEventPUData data;
    data.currentStage = stage;
    data.playerWin = isOver;
    return data;
}
template <int stage>
PopupData MakeRaceIntro() {
    MakeRace<stage, 0>();   // starts the regatta
    MiniTournamentIntroPopupData data;
    data.currentStage = stage;
    return data;
}
PopupData MakeRaceComfort() {
    MiniTournamentEndPUData data;
    data.rewardId = "regatta2";
    return data;
}
PopupData MakeLostRace() {
    MakeRace<0, 2>();
    return nullptr;
}

// The tournament after the last city, in which the player has the rank `ownRank`. Last week's winner takes part again.
template <int ownRank>
PopupData MakeSeaWeek() {
    Corvex::BackendTroubles::Get().refused = 1;   // the backend would send its own ranking
    auto& tournament = Corvex::DataFramework::Get<Corvex::LeaderboardBehaviour>()->GetTournament(Corvex::TournamentTypes::UserEOC);
    auto definition = *Corvex::GetConfiguration().GetTournament(Corvex::TournamentTypes::UserEOC);
    definition.tournamentInfo.tournament = 9;
    definition.startTimestamp = Engine::Clock::GetUnixMilliseconds() - 86'400'000;
    definition.endTimestamp = definition.startTimestamp + 7 * 86'400'000LL;
    tournament.UpdateTournamentData(&definition);
    Corvex::LeaderboardRanking ranking{.tournamentType = Corvex::TournamentTypes::UserEOC,
                                       .leagueDefinition = definition.leagueDefinition};
    for (int i = 0; i < 20; ++i) {
        Corvex::RankingUserProfile& entry = ranking.topRanks.emplace_back();
        entry.userId = std::to_string(i);
        entry.profileName = Corvex::PlayerProfile::all[i].name;
        entry.profilePictureSpriteId = Corvex::PlayerProfile::all[i].profileId;
        entry.score = 1460 - 61 * i;
        if (i % 4 == 3) continue;
        entry.clubProfile.emplace().clubData.clubName = i % 2 ? "Night Ferry" : "Lighthouse Keepers";
        entry.clubProfile->clubData.clubBadgeId = i;
    }
    for (auto& each : Corvex::GetConfiguration().tournaments) each.lastLeaderboardId = "last week";
    ranking.topRanks[0].wonLeaderboardIds = {"last week"};
    Corvex::GetConfiguration().myLinkedCognitoId = ranking.topRanks[ownRank].userId;
    ranking.ownEntry = ranking.topRanks[ownRank];
    ranking.ownEntry->rank = ownRank;
    ranking.ownEntry->isOwn = ranking.topRanks[ownRank].isOwn = true;
    tournament.TakeLeaderboard(ranking);
    tournament.UpdateStateWithForceRefresh();
    return nullptr;
}
// The player has taken the first place from another player.
PopupData MakeNewLeader() {
    MakeSeaWeek<0>();
    const auto& ranks = Corvex::DataFramework::Get<Corvex::LeaderboardBehaviour>()
                            ->GetTournament(Corvex::TournamentTypes::UserEOC)
                            .GetCurrentLeaderboard()
                            ->topRanks;
    PopupEOCNewLeaderData data;
    data.newLeader = ranks[0];
    data.oldLeader = ranks[1];
    return data;
}
PopupData MakeHallOfFame() {
    while (!Corvex::DataFramework::Get<Corvex::AWSCognitoLambda>()->HasSeenServer()) Engine::World::Get().Step(0.02);
    return nullptr;
}
PopupData MakeShells() {
    Corvex::DataFramework::Get<Corvex::UserDataBehaviour>()->GetConsumables().SetShell(1240);
    return nullptr;
}
// Shows what is in a gift box that players can buy in the shop of the Lantern Festival.
template <int product>
PopupData MakeBoxContents() {
    PopupEOCGiftBoxInfoData data;
    data.bundle = *Corvex::GetConfiguration().ui.cruiseShop.products.at(product).GetBundle();
    return data;
}

using enum Corvex::TournamentTypes;

const std::map<std::string, PopupData (*)()> samples = {
    {"PopupTournamentStart", MakeTournamentStart<UserBlueStar>}, {"PopupTournamentStart.wins", MakeTournamentStart<UserFirstWins>},
    {"PopupTournamentEnd", MakeTournamentResult<1>}, {"PopupTournamentEnd.fall", MakeTournamentResult<3>},
    {"PopupTournamentEnd.same", MakeTournamentResult<2>}, {"PopupTournamentEnd.missed", MakeMissedTournament},
    {"PopupLeaderboard", MakeLeaderboard<UserBlueStar, 30>}, {"PopupLeaderboard.wins", MakeLeaderboard<UserFirstWins, 30>},
    {"PopupLeaderboard.over", MakeLeaderboard<UserBlueStar, -5>},
    {"MiniTournamentIntroPU", MakeRaceIntro<0>}, {"MiniTournamentIntroPU.last", MakeRaceIntro<2>}, {"MiniTournamentEventPU", MakeRace<0, 2>},
    {"MiniTournamentEventPU.last", MakeRace<2, 4>}, {"MiniTournamentEventPU.won", MakeRace<1, 5, true>},
    {"MiniTournamentLostPU.comfort", MakeRaceComfort}, {"MiniTournamentRaceLostPU", MakeLostRace},
    {"PopupLeaderboardHelp", MakeRules<UserBlueStar>}, {"PopupLeaderboardHelp.wins", MakeRules<UserFirstWins>},
    {"PopupEOCRanking", MakeSeaWeek<11>}, {"PopupEOCInfo", MakeSeaWeek<3>}, {"PopupEOCNewLeader", MakeNewLeader},
    {"PopupHallOfFame", MakeHallOfFame}, {"PopupEOCCruiseShop", MakeShells}, {"PopupEOCGiftBoxInfo", MakeBoxContents<2>}, {"PopupEOCGiftBoxInfo.club", MakeBoxContents<5>},
    {"PopupTileSets", MakeTileSets}, {"TileSetProgressPU", MakeTileSetProgress},
    {"PopupEOCEnd", MakeTournamentEnd<11>}, {"PopupEOCEnd.champion", MakeTournamentEnd<0>}, {"PopupIdfa", MakeTrackingQuestion},
    {"PopupShop", MakeShop}, {"PopupSaleResult", MakeSaleResult}, {"PopupSaleResult.life", [] { return PopupData(SaleResultData::OfExtraLife()); }},
    {"PopupMoreAds", MakeMoreAds}, {"PopUpNewHearts", MakeHearts},
    {"PopupSelfie", MakeSelfie},
    {"PopupAskFriends", MakeFriends<AskFriendsData::CreateAskForHeartsData>}, {"PopupAskFriends.invite", MakeFriends<AskFriendsData::CreateInviteFriendsData>},
    {"PopupInbox", MakeInbox}, {"PopupTerms", MakeTerms}, {"PopupDeleteAccount", MakeDeletion}, {"PopupDeleteAccount.farewell", MakeFarewell}, {"PopupUserProfile", MakeProfile},
    {"PopupProgressSelection", MakeProgressSelection},
    {"PopupClubInfo", MakeClubPopup<ClubInfoPopupData, false>}, {"PopupClubInfo.mine", MakeClubPopup<ClubInfoPopupData, true>},
    {"PopupClubJoinRequest", MakeClubPopup<ClubJoinRequestPopupData, false>}, {"PopupEditClub", MakeClubEdit},
    {"PopupClubSearchFilter", [] { return PopupData(ClubSearchFilterPopupData()); }}, {"PopupClubBadgeSelection", MakeBadges},
    {"PopupCountrySelection", [] { return PopupData(CountrySelectionData()); }},
    {"PopupStandardOffer", [] { return MakeOffer("starterPack"); }},
    {"PopupStandardOffer.two", MakeWeekend<2>}, {"PopupStandardOffer.three", MakeWeekend<3>},
    {"PopupStandardOffer.four", MakeWeekend<4>}, {"PopupOfferWarning", MakeOfferWarning},
    {"PopupLadderOffer", MakeLadder<0>}, {"PopupLadderOffer.middle", MakeLadder<3>}, {"PopupLadderOfferComplete", [] { return MakeLadderEnd("ladder"); }},
    {"PopupLadderOfferComplete.noReward", [] { return MakeLadderEnd("pageLadder"); }},
    {"PopupPageLadderOffer", [] { return MakeOffer("pageLadder"); }}, {"PopupPageLadderOffer.middle", [] { return MakeOffer("pageLadder", 1); }},
    {"PopupMicroEvent", [] { return MakeTask("journey2"); }}, {"PopupMicroEvent.stars", [] { return MakeTask("stars"); }},
    {"PopupMicroEvent.fireflies", [] { return MakeTask("fireflies"); }}, {"PopupMicroEvent.v4", [] { return MakeTask("fireflies", "V4"); }},
    {"PopupMicroEvent.bargain", [] { return MakeTask("happyHours"); }}, {"PopupMicroEventInfo", [] { return MakeTaskInfo("stars"); }},
    {"PopupMicroEventInfo.fireflies", [] { return MakeTaskInfo("fireflies"); }}, {"PopupBundleReward", MakeTaskReward},
    {"PopupMicroEventPreview", MakeBoxPreview<5>}, {"PopupMicroEventPreview.nine", MakeTaskBox},
    {"PopupPlay", MakePlay<LevelContext>}, {"PopupPlay.tiles", MakePlay<TileSetLevelContext>}, {"PopupPlay.endless", MakePlay<EOCLevelContext>},
    {"PopupContinue", MakeContinue}, {"PopupContinueNoShuffle", MakeContinue}, {"PopupContinueNoShuffle.offer", [] { return MakeContinueWithOffers({"rescue"}); }},
    {"PopupContinueNoShuffle.pass", [] { return MakeContinueWithCityPass({"cityPassRescue"}); }},
    {"PopupContinueNoShuffle.both", [] { return MakeContinueWithCityPass({"cityPassRescue", "rescue"}); }},
    {"PopupHelp", [] { return PopupData(HelpPuData(HelpPuType::InGame)); }}, {"PopupHelp.social", [] { return PopupData(HelpPuData(HelpPuType::Social)); }},
    {"PopupErrorCode", [] { return PopupData(PopupErrorCodeData(Corvex::ComposedErrorCode::GetConfigNotReceivedError())); }},
    {"PopupVersionUpdate", [] { return PopupData(VersionUpdateData(Corvex::GameConfigLoader::VersionStatus::RunningButNewVersionAvailable)); }},
    {"PopupGetMoreStars", MakeMissingLandmarkStars},
    {"PopupMaintenance", MakeMaintenance},
    {"PopupMessage", MakeMessage}, {"PopupYesNo", MakeQuestion}, {"PopupWinCeremony", MakeWin<LevelContext>},
    {"PopupWinCeremony.tiles", MakeWin<TileSetLevelContext>}, {"PopupWinCeremony.endless", MakeWin<EOCLevelContext>},
    {"PopupFail", MakeFail<>},     {"PopupFail.tileSet", MakeFail<true>},
    {"PopupBoosterSale", MakeSale}, {"PopupBuyBundles", MakeBundles},
    {"PopupAbortLevel", MakeAbort<>}, {"PopupAbortLevel.free", MakeAbort<false>}, {"PopupAbortLevel.tileSet", MakeAbort<true, true>}, {"GiftEffect", MakeGift}, {"GiftEffect.special", MakeSpecialGift},
    {"GiftEffectPiggyBank", MakePigGift}, {"PopupPiggyBankSale", MakePiggyBank<3400, true>},
    {"PopupPiggyBankOverviewInProgress", MakePiggyBank<850>}, {"PopupPiggyBankOverviewInProgress.enough", MakePiggyBank<3240>},
    {"PopupPiggyBankOverviewInProgress.sale", MakePiggyBank<3240, true>}, {"PopupPiggyBankOverviewFull", MakePiggyBank<5000>},
    {"PopupPiggyBankOverviewFull.sale", MakePiggyBank<5000, true>},
    {"PopupRewardsFly", MakeFlyingRewards}, {"PopupRewardsFly.hearts", MakeFlyingHearts}, {"PopupWelcomeWeekRewardsFly", MakeFlyingRewards},
    {"PopupSpinWheelRewardsAnimation", MakeWheelPrize}, {"StampEffect", MakeStamp},
    {"PopupStreakEvent", MakeLighthouse<0, 6, 0>},      {"PopupStreakEvent.new", MakeLighthouse<0, 0, 0>},
    {"PopupStreakEvent.lost", MakeLighthouse<7, 0, 1>}, {"PopupStreakEvent.fall", MakeLighthouse<8, 0, 3>},
    {"PopupStreakEvent.ground", MakeLighthouse<3, 0, 3>}, {"PopupStreakEvent.top", MakeLighthouse<13, 2, 0>},
    {"PopupStreakEventIntro", MakeLighthouse<0, 0, 0>}, {"PopupStreakEventInfo", MakeLighthouse<0, 0, 0>},
    {"ChooseTilesetIngameUI", MakeChoice},
    {"PopupChallenge", MakeTasks},
    {"PopupDailySpin", MakeWheel<Wheel::Normal, false>}, {"PopupDailySpin.jackpot", MakeWheel<Wheel::Normal, true>},
    {"PopupDailySpinGolden", MakeWheel<Wheel::Golden, false>}, {"PopupDailySpinGolden.paid", MakeWheel<Wheel::Golden, false, true>},
    {"PopupDailySpinGolden.jackpot", MakeWheel<Wheel::Golden, true, true>},
    {"PopupSpinWheelNeedStars", MakeMissingStars}, {"PopupSpinWheelRespin", MakeRespin},
    {"PopupBattlePassPageV2", MakeCityPass<0>}, {"PopupBattlePassPageV2.middle", MakeCityPass<75>}, {"PopupBattlePassPageV2.golden", MakeCityPass<75, 0, true>},
    {"PopupBattlePassPageV2.end", MakeCityPass<580, 0, true>}, {"PopupBattlePassPageV2.won", MakeCityPass<45, 12, true>},
    {"PopupWinCeremony.pass", MakeWinForCityPass}, {"PopupWinCeremony.blue", MakeWinForTournament},
    {"PopupBattlePassHelp", MakeCityPass<0>}, {"PopupBattlePassEnter", MakeNewCityPass},
    {"PopupBattlePassExit", MakeOldCityPass<true>}, {"PopupBattlePassExit.empty", MakeOldCityPass<false>},
    {"PopupBattlePassTicketPurchase", MakeTicketSale<BattlePassTicketPurchasePopupData::Placement::GoldenTicketClicked>},
    {"PopupBattlePassTicketPurchase.level", MakeTicketSale<BattlePassTicketPurchasePopupData::Placement::InGame>},
    {"PopupBattlePassDayLeft", MakeTicketSale<BattlePassTicketPurchasePopupData::Placement::DayLeftPU>},
    {"PopupBattlePassPreview", MakeBoxPreview<5>}, {"PopupBattlePassPreview.brand", MakeBoxPreview<9>},
    {"SuperBoosterEventPopup", MakeSuperBooster<2>}, {"SuperBoosterEventPopup.active", MakeSuperBooster<3>},
    {"SuperBoosterEventHelp", MakeSuperBooster<0>},
    {"SuperBoosterEventEnd", MakeSuperBoosterEnd},
    {"PopupWelcomeWeek", MakeWeek<0>}, {"PopupWelcomeWeek.fourth", MakeWeek<3>}, {"PopupWelcomeWeek.last", MakeWeek<6>}, {"PopupWelcomeWagon", MakeReturn},
    {"PopupComeBack", MakeLadderOfGifts<3>}, {"PopupComeBack.last", MakeLadderOfGifts<6>},
    {"PopUpStorm", MakeStorm<false>},              {"PopUpStorm.over", MakeStorm<true>},
};

// --- Screens that aren't part of the game itself, such as ads and web pages

Corvex::Ads::IAdProvider& GetAds() { return *Corvex::DataFramework::Get<Corvex::Ads::IAdProvider>(); }

// Shows an ad as soon as one is loaded. `Integration` is for one kind of ads, such as videos with a reward.
template <class Integration>
void ShowAd(Integration& ads) {
    while (!ads.IsLoaded()) Engine::World::Get().Step(0.05);
    ads.ShowAd("Picture", {});
}

void OpenSupport() {   // ShowSupport() returns false until the support screen is ready
    while (!Corvex::DataFramework::Get<Corvex::HelpshiftBehaviour>()->ShowSupport()) Engine::World::Get().Step(0.05);
}

// Shows a message of the phone, which reminds the player that their lives are back.
void ShowReminder() {
    Corvex::LNS::LocalNotification reminder{.title = Corvex::Translate("ln_refilled_title"),
                                            .message = Corvex::Translate("ln_refilled_message"),
                                            .fireDate = Engine::Clock::GetUtc()};
    Corvex::LNS::ILocalNotificationService::instance->Schedule(Corvex::LNS::ILocalNotificationService::ChannelId, reminder);
}

const std::map<std::string, void (*)()> partnerScreens = {
    {"AdScreen", [] { ShowAd(GetAds().GetRewarded()); }},
    {"AdInterstitial",
     [] {
         Corvex::GetPlayer().GetProgress().SetMaxEngagedLevel(20);   // new players see no ads
         ShowAd(GetAds().GetInterstitial());
     }},
    {"AdTimeOut", [] { Corvex::DataFramework::Get<Corvex::AdTimeOutHelper>()->StartListeningForTimeOut(nullptr); }},
    {"ConsentScreen", [] { Corvex::IConsentPlatform::instance->ShowFirstLayer({}, [](auto&) {}); }},
    {"SupportScreen", OpenSupport},
    {"Reminder", ShowReminder},
    {"WebPage", [] { Engine::Platform::OpenUrl("https://lanternharbor.example/terms"); }},
};

}  // namespace

void (*GetPartnerScreen(const std::string& name))() {
    const auto screen = partnerScreens.find(name);
    return screen == partnerScreens.end() ? nullptr : screen->second;
}

PopupData GetSample(const std::string& popup) {
    const auto sample = samples.find(popup);
    return sample == samples.end() ? PopupData() : sample->second();
}

std::vector<std::string> GetPopupNames() {
    std::vector<std::string> names;
    for (const auto& [name, make] : samples) {
        if (Engine::Templates::Find(name.substr(0, name.find('.')))) names.push_back(name);
    }
    for (const std::string& name : Engine::Templates::GetNames()) {
        if (!samples.contains(name) && Engine::Templates::Get(name).GetComponent<PopupBase>()) names.push_back(name);
    }
    std::ranges::sort(names);
    return names;
}

// Starts the super booster's event in which the booster is a storm.
void BeginStorm() {
    const auto manager = Corvex::DataFramework::Get<Corvex::EventManager>();
    const auto storm = manager->GetEvent<Corvex::SuperBooster>([](auto& each) { return each.boosterType == "Storm"; });
    auto& setting = Corvex::DataFramework::Get<Corvex::UserDataBehaviour>()->GetProgress().GetEvent<Corvex::SuperBoosterSetting>();
    manager->ActivateEvent(setting, *storm, Corvex::Placements::DebugMenu, "", /*force=*/true);
}
