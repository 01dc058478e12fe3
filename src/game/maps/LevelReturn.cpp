#include "game/maps/LevelReturn.h"

#include "engine/graphics/Camera.h"
#include "engine/graphics/Screen.h"
#include "engine/scene/ComponentTypes.h"
#include "game/ads/IAdProvider.h"
#include "game/analytics/hub/AnalyticsDataDispatcher.h"
#include "game/analytics/hub/ScreenObserver.h"
#include "game/analytics/records/AnalyticsItemReceivedData.h"
#include "game/audio/AudioController.h"
#include "game/backend/ErrorCodes.h"
#include "game/backend/GameConfigLoader.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/config/GameConfigurationWrapper.h"
#include "game/events/Challenges.h"
#include "game/foundation/commands/Commands.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/foundation/logging/TimeLogger.h"
#include "game/maps/AvatarWalk.h"
#include "game/maps/CityUpdate.h"
#include "game/maps/DogOnMap.h"
#include "game/maps/EndOfContentMap.h"
#include "game/maps/LevelEntry.h"
#include "game/maps/LevelMapBehaviour.h"
#include "game/maps/MainScreenRewardView.h"
#include "game/maps/MapScroll.h"
#include "game/maps/StarLanding.h"
#include "game/maps/WithTimeout.h"
#include "game/maps/city/CityGate.h"
#include "game/maps/city/Landmark.h"
#include "game/maps/city/LevelButton.h"
#include "game/maps/effects/StampEffect.h"
#include "game/maps/hud/InterfaceLandmarkUi.h"
#include "game/maps/hud/InterfaceQuickStartButton.h"
#include "game/maps/hud/InterfaceTicketUi.h"
#include "game/maps/world/WorldMapMenu.h"
#include "game/play/GameController.h"
#include "game/play/ZuzivazSceneManager.h"
#include "game/popups/framework/PopupManager.h"
#include "game/popups/messages/PopupMessage.h"
#include "game/popups/rewards/GiftEffect.h"
#include "game/popups/rewards/GoodsFlight.h"
#include "game/popups/rewards/InterfaceCurrency.h"
#include "game/popups/rewards/TicketEffect.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/BundleContents.h"
#include "game/state/trees/UserConsumables.h"
#include "game/state/trees/UserNonPersistent.h"
#include "game/state/trees/UserProgress.h"
#include "game/state/trees/UserSettings.h"
#include "game/store/piggybank/PiggyBankButton.h"
#include "game/tournaments/mini/MiniTournamentManager.h"
#include "game/widgets/input/FastForward.h"

namespace Corvex {

using CommandLibrary::CommandDelegate;
using CommandLibrary::CommandEnumerator;
using CommandLibrary::Commands;
using CommandLibrary::Ease;
using Engine::Handle;
using Engine::Vector3;
using Popup::PopupManager;

REGISTER_COMPONENT(LevelReturn)

namespace {

// Opens a popup that shows how a ticket moves from its place on the map to the middle of the screen.
void ShowTicketPopup(Engine::Image& ticket, const Commands::Done& onClosed) {
    const auto placeOnScreen = Engine::Camera::GetMain()->WorldToScreen(ticket.GetTransform().GetPosition());
    PopupManager::GetInstance().ShowPopup<Zuzivaz::TicketEffect>().SetTicket(ticket.GetSprite(), placeOnScreen, onClosed);
    ticket.GetTransform().SetLocalScale(Vector3(0));   // hides the ticket on the map, because the popup shows a copy of it
}

}  // namespace

const LevelReturn::Step LevelReturn::progressSteps[] = {
    {"Rewards", &LevelReturn::ShowRewards},
    {"PiggyBank", &LevelReturn::ShowPiggyBank},
    {"Landmark", &LevelReturn::ShowLandmark},
    {"Gate", &LevelReturn::ShowGate},
    {"Unlocked", &LevelReturn::ShowUnlocked},
    {"ClosedGate", &LevelReturn::ShowClosedGate},
};

const LevelReturn::Step LevelReturn::finalSteps[] = {
    {"CheckForReloadCity", &LevelReturn::CheckForReloadCity},
    {"ForceRestart", &LevelReturn::CheckForForceRestart},
    {"AutoStartPlayPU", &LevelReturn::OpenNextLevel},
};

LevelMapBehaviour& LevelReturn::GetMap() const { return *GetComponent<LevelMapBehaviour>(); }

// After a level, this class shows on the map what the player has achieved. Lets it also react to two events on the map itself.
void LevelReturn::OnCreate() {
    // The player has claimed a landmark, or has opened a gate.
    GetMap().landmarkOrGateClaimed.Add(*this, [this](const ProgressStruct& progress) { ApplyProgress(progress); });
    // The player has finished all cities before, and now a new city was released.
    GetComponent<EndOfContentMap>()->nextCityFound.Add(*this, [this] {
        const Attention attention = Attention::TakeFromOthers();   // until the city is unlocked, nothing else opens by itself
        // This runs on the popup manager, because it closes this map, which stops the map's own coroutines.
        Commands::RunOn(OpenWorldMapForNewCity(attention, {.newWorldUnlocked = true}), PopupManager::GetInstance());
    });
}

void LevelReturn::ShowPlayPopup(std::shared_ptr<Zuzivaz::LevelData> level, std::shared_ptr<Zuzivaz::LevelContext> context,
                                bool force) {
    GetComponent<LevelEntry>()->ShowPlayPopup(std::move(level), std::move(context), force);
}

// --- Return to the map

// Called when the player leaves a level that they have started on the map. Brings them back to the map. `newProgress` contains what
// they have achieved in the level, and `type` tells whether they have won it.
void LevelReturn::LeaveLevel(LeaveLevelType type, const ProgressStruct& newProgress) {
    const bool isAlreadyBack = !GetComponent<LevelEntry>()->levelIndex.has_value();
    if (isAlreadyBack) return;
    // An old level doesn't count for the daily tasks, but what the player spends on the map does.
    Zuzivaz::Challenges::blockDailyChallengeProgress = false;
    // Free the memory that was only needed during the level.
    GetPlayer().GetNonPersistent().addressableWorldLevelIndex = {};   // this has kept the level's city loaded
    DataFramework::Get<AnalyticsDataDispatching::AnalyticsDataDispatcher>()->ClearCachedLevelEvents();
    // Usually, the counters and buttons on the map slide out while a popup is open. But now they must stay, because the rewards of
    // the level fly to them. ShowRewards() switches this on again.
    GetMap().HideControlsDuringPopups(false);
    // The popup manager runs this, because coroutines on the map would stop while the map is hidden.
    Commands::RunOn(ComeBack(type, newProgress, GetMap().Lock()), PopupManager::GetInstance());
}

// Called when the player leaves a level. Closes a curtain, and replaces the level with the map of its city behind it. After that,
// ApplyProgress() opens the curtain, and shows what the player has achieved. `mapLock` makes the map ignore touches until then.
CommandEnumerator LevelReturn::ComeBack(LeaveLevelType type, ProgressStruct newProgress, CommandLibrary::Token mapLock) {
    const CommandLibrary::Token sceneChange = PopupManager::GetInstance().BeginSceneChange();   // reopens the curtain after errors
    co_yield WithTimeout("TransitionIn", [] {
        return CommandDelegate(PopupManager::GetInstance().WaitForTransitionIn(Popup::TransitionType::Bushes));
    });
    ShowMenuAgain();
    co_yield WithTimeout("Unload", [] { return CommandDelegate(Zuzivaz::ZuzivazSceneManager::Unload()); });   // unloads the level

    ReplaceWorldMapWithCity();   // the map's page may show the world map, if the player has started the level from another page
    LevelMapBehaviour& map = GetMap();
    const bool wasWithdrawn = !map.IsLanternFestival() && !GetConfiguration().GetCity(map.GetCityId());   // during the level
    if (!wasWithdrawn) map.LoadCityAgain();   // the city was unloaded when the level began
    co_yield Commands::WaitWhile([&map] { return map.IsLoading(); });
    co_yield Commands::WaitForFrames(1);   // lets the objects on the new map start: the engine calls their OnStart()
    AudioController::GetInstance().FadeOutMusic();   // the level's music
    AudioController::GetInstance().FadeInMenuMusic();
    DataFramework::Get<ScreenObserver>()->SetCurrentSceneName("MenuScene");
    if (map.IsLevelMapReady()) {
        map.SetActivated(true);
        ApplyProgress(newProgress, type);
    } else {   // the city couldn't be loaded
        OpenWorldMapInstead(newProgress);
        if (!wasWithdrawn) PopupManager::GetInstance().ShowServerUnreachable(ErrorCodes::addressableDownloadFailed);
    }
}

// The menu, which contains the map, is hidden during a level. Called when the player leaves the level, while a curtain covers the
// screen. Shows the menu again, but without its controls. They slide in when the curtain opens.
void LevelReturn::ShowMenuAgain() {
    LevelMapBehaviour& map = GetMap();
    map.PreloadPictures();   // so that the map can be drawn as soon as the curtain opens
    map.GetMenuSceneRoot()->SetActive(true);
    map.SlideControls(/*transIn=*/false);
    if (const auto menuUi = map.GetMenuUi()) menuUi->GetSettings()->CloseOptions();
}

// The menu has a page for maps, which shows either the world map or a city. While it shows the world map, the player can start a
// level from another page. Called when they leave a level, because its results are always shown in the city.
void LevelReturn::ReplaceWorldMapWithCity() {
    if (!WorldMapMenu::IsActive()) return;
    WorldMapMenu::GetInstance()->GetObject().SetActive(false);
    GetMap().SetActive(true);
}

// Called when the player leaves a level, but its city can't be loaded any more. Opens the world map instead, which shows if a new
// city was unlocked. The other results of the level aren't animated.
void LevelReturn::OpenWorldMapInstead(const ProgressStruct& newProgress) {
    if (const auto rewards = GetComponentInChildren<MainScreenRewardView>(true)) rewards->Land();   // counts them at once
    GetComponent<LevelEntry>()->levelIndex = {};   // tells the game that the player isn't in a level any more
    // Usually, the controls of the map slide out while a popup is open. LeaveLevel() has turned this off for the rewards.
    GetMap().HideControlsDuringPopups(true);
    WorldMapMenu::GetInstance()->CloseCityMap(Attention::TakeFromOthers(), newProgress);
}

// Called when the player comes back to the map from a level, or has claimed a landmark or a gate there. Animates what this has
// changed, for example new stars, and then shows offers and tutorials. The code calls all of this a visit to the map. If an earlier
// visit is still running, the new one follows after it.
void LevelReturn::ApplyProgress(const ProgressStruct& newProgress, std::optional<LeaveLevelType> leaveType) {
    const auto nextVisit = BeginVisit(newProgress, leaveType);
    const bool canStartNow = !visitRunner.IsRunning();
    // Lock the map, so that it ignores touches during the animations. A visit that has to wait locks the map when it begins.
    if (canStartNow) nextVisit->attention.KeepUntilOver(GetMap().Lock());
    visitQueue.Enqueue(TryToShowAll(nextVisit));   // if the queue is already running, it also runs this visit
    // The queue runs on the popup manager. It would stop on the map itself, because a visit can lead to the world map.
    if (canStartNow) visitRunner = Commands::RunOn(visitQueue, PopupManager::GetInstance());
}

// During a visit to the map, the game shows what the player has achieved. Creates the data of this visit. `leaveType` tells how the
// level has ended from which the player comes. It is empty if they have claimed a landmark or a gate instead.
std::shared_ptr<MapVisit> LevelReturn::BeginVisit(const ProgressStruct& newProgress, std::optional<LeaveLevelType> leaveType) {
    const auto newVisit = GetComponent<MapVisits>()->BeginVisit(MapOccasion::LevelReturn);
    newVisit->attention = Attention::TakeFromOthers();   // until this is over, no offers and tutorials open by themselves
    newVisit->progress = newProgress;
    newVisit->leaveType = leaveType;
    const bool hasUnlockedLevel = newProgress.HasLevelProgress();
    newVisit->mayOpenNextLevel = hasUnlockedLevel;   // the popup that starts the new level opens by itself at the end
    return newVisit;
}

// Returns a command that shows what the player has achieved, and then offers and tutorials. If the command fails, the player can
// still go on, because EndVisit() is called.
CommandDelegate LevelReturn::TryToShowAll(std::shared_ptr<MapVisit> newVisit) {
    // After a level, a curtain still covers the map until ShowAll() opens it. Without this token, the game would assume that an
    // error has interrupted the change from the level to the map, and open the curtain too early.
    CommandLibrary::Token sceneChange = PopupManager::GetInstance().BeginSceneChange();
    const Handle self(this);   // if the map no longer exists when the command runs, `self->` throws, and Try() ends the command
    const auto show = [=]() mutable { return self->ShowAll(newVisit, std::move(sceneChange)); };
    return Commands::Try(Commands::Routine(show), [self] {
        if (self) self->EndVisit();
    });
}

CommandDelegate LevelReturn::RunStep(const char* name, CommandLibrary::CommandFactory step) {
    return WithTimeout(name, [=, self = Handle(this)] { return self->Begin(name, step); });
}

CommandDelegate LevelReturn::RunStep(const Step& step) {
    TimeLogger::Log(std::string("LevelMapBehaviour.ApplyProgress ") + step.name);
    return RunStep(step.name, [this, &step] { return CommandDelegate((this->*step.show)()); });
}

namespace {

// Returns a command that calls a function. If the function throws an exception, this is logged, and the next command still follows.
CommandDelegate CallSafely(const char* name, std::function<void()> function) {
    return WithTimeout(name, [function = std::move(function)] {
        function();
        return Commands::None();
    });
}

}  // namespace

// Called when the player comes back to the map from a level, or has claimed a landmark or a gate there. Shows what they have
// achieved, and then offers and tutorials. The map ignores touches meanwhile. But a popup may lead the player to something else,
// for example to another page of the menu. `visit->attention` is over then, and the rest isn't shown.
CommandEnumerator LevelReturn::ShowAll(std::shared_ptr<MapVisit> newVisit, CommandLibrary::Token sceneChange) {
    TimeLogger::LogStart("LevelMapBehaviour.ApplyProgress Start");
    visit = newVisit;
    visit->attention.KeepUntilOver(GetMap().Lock());   // the map ignores touches until the attention is over
    co_yield CallSafely("Prepare", [this] { Prepare(); });   // makes the map look as it did before the changes
    GetMap().SetActiveAvatar(true);
    GetMap().ShowUI();   // the controls slide in while the curtain opens
    // As long as this token exists, a tap speeds up the animations, unless a popup covers them.
    const CommandLibrary::Token fastForward = FastForward::Offer([] { return !PopupManager::GetInstance().IsPlayerBusy(); });
    const bool isBehindCurtain = visit->leaveType.has_value();   // only if the player comes from a level
    if (isBehindCurtain) {
        co_yield WithTimeout("TransitionOut", [] { return CommandDelegate(PopupManager::GetInstance().WaitForTransitionOut()); });
    }
    sceneChange = nullptr;   // destroying this token reports that the change from the level to the map has succeeded

    for (const Step& step : progressSteps) {   // rewards, landmark, gate, next level
        if (!visit->attention.IsOver()) co_yield RunStep(step);
    }
    if (!visit->attention.IsOver()) visit->LetOtherPopupsOpen();
    // Shows offers and tutorials. If the attention is over, this only makes sure that they are shown later.
    const auto runEvent = [this](const char* name, CommandLibrary::CommandFactory show) { return RunStep(name, std::move(show)); };
    co_yield GetComponent<MapVisits>()->ShowEvents(visit, runEvent);
    co_yield CallSafely("Settle", [this] { Settle(); });   // if animations were skipped, shows how the map looks after them
    for (const Step& step : finalSteps) {             // for example, opens the popup of the next level
        if (!visit->attention.IsOver()) co_yield RunStep(step);
    }
    EndVisit();
    DataFramework::Get<GameConfigLoader>()->TryToGetConfiguration();   // asks the server for a newer version
    TimeLogger::LogEnd("LevelMapBehaviour.ApplyProgress End");
}

// Called when everything that has changed was shown on the map, or when showing it has failed.
void LevelReturn::EndVisit() {
    GetMap().HideControlsDuringPopups(true);   // usually done by ShowRewards(), which may have failed
    if (GetMap().IsActivated()) GetComponent<LevelEntry>()->levelIndex = {};   // otherwise the player has entered the next level
    visit = nullptr;
}

// --- Preparation

// Called when the player comes back to the map from a level, or has claimed a landmark or a gate there. Their progress is already
// saved, but the next steps animate it. So this function first makes the map look as it did before.
void LevelReturn::Prepare() {
    // In the regatta, the player races against other boats. Another boat can't win now, because the player has to see their own
    // progress in the race first. MapVisits shows it after the other results, and then lets the race end.
    MiniTournamentManager::GetSetting().canRaceEnd = false;
    GetComponent<StarLanding>()->Settle();   // ends the animation after an earlier level
    HideLargeButton();
    if (IsOnCityMap()) PrepareCity();   // the Lantern Festival has no levels, landmarks and gates on its map
}

// Called when the player comes back to the map of a city from a level, or has claimed a landmark or a gate there. Makes everything
// look as it did before: stars, counters, the avatar, the landmark and the gate. The next steps then animate the changes.
void LevelReturn::PrepareCity() {
    const auto playedLevel = GetComponent<LevelEntry>()->levelIndex;   // empty after a landmark or a gate
    const auto levelButton = playedLevel ? GetMap().GetButton(*playedLevel) : nullptr;
    if (levelButton) GetComponent<StarLanding>()->HideNewStars(*levelButton, GetProgress());
    // The counters leave out new stars and souvenirs until these have flown there.
    if (const auto rewards = GetComponentInChildren<MainScreenRewardView>(true)) rewards->KeepUncounted(GetProgress());
    if (GetProgress().newLevelUnlocked || GetProgress().closedGateReached) {
        GetComponent<AvatarWalk>()->PlaceAtStart(GetProgress());
    }
    // Landmarks aren't saved as claimed yet. Save this one now, because the player can interrupt the animations.
    if (GetProgress().hasLandmarkProgress) ClaimLandmark();
    if (GetProgress().hasGateProgress) {
        GetMap().GetGates().at(GetProgress().unlockedGateIndex)->SetMustLookClosed(true);   // until FlyTicket()
    }
}

// The large button on the map starts the next level. Hides it while the map shows what the player has achieved, because the button
// may lead to another level after that. It returns by itself when the player can use the map again.
void LevelReturn::HideLargeButton() {
    const bool comesFromLevel = visit->leaveType.has_value();   // otherwise the player has claimed a landmark or a gate on the map
    const bool hasNothingToShow = comesFromLevel && !GetProgress().HasAnyProgress();   // for example after a lost level
    if (hasNothingToShow) return;
    const bool isMapVisible = !PopupManager::GetInstance().IsCovered();   // after a level, a curtain still covers the map
    GetMap().GetQuickStartButton()->Hide(/*animate=*/isMapVisible);
}

// Landmarks are buildings on the map that players claim when they have enough stars. Each comes with a gift. Called when the player
// claims a landmark. Saves the landmark and the gift at the same time, so that the gift is neither lost nor granted twice.
// ShowLandmark() shows both later.
void LevelReturn::ClaimLandmark() {
    const int index = GetProgress().GetUnlockedLandmarkIndex();
    LandmarkSetting& savedLandmark = GetMap().GetWorldSetting().GetLandmarks()[index];
    if (savedLandmark.GetClaimed()) return;
    const auto& landmarkOnMap = GetMap().GetLandmarks().at(index);
    const std::optional<Bundle> gift = landmarkOnMap->FindGift();
    visit->progress.hasLandmarkProgress = gift.has_value();   // if this is false, ShowLandmark() does nothing
    if (!gift) return;   // the configuration lacks the gift, so the player has to claim the landmark another time
    landmarkOnMap->SetInTransition(true);   // looks unclaimed until ShowLandmark()
    savedLandmark.SetClaimed(true);
    GrantLandmarkGift(*gift);
}

// Gives the player the gift for a landmark that they have just claimed. Also keeps a copy of the gift, which ShowLandmark() later
// shows in a popup. Until then, the counters on the screen leave the gift out.
void LevelReturn::GrantLandmarkGift(Bundle goods) {
    Zuzivaz::GiftEffectData gift;
    gift.gift = {.goods = std::move(goods), .giftType = GiftType::Landmark};
    BundleContents::RandomizeGoods(gift.gift.goods, GetPlayer());   // chooses the gift's random goods, and adds them
    using namespace AnalyticsDataDispatching;
    GetPlayer().GetConsumables().GrantUnseen(
        {ItemAction::Bonus, ItemReceivedReason::Landmark, ItemReceivedReasonGroup::Landmark}, gift.gift.goods);
    landmarkGift = std::move(gift);
}

// --- Steps

// The first step when the player comes back to the map. If they have won a level, gold and other rewards fly to their counters, and
// new stars land on the button of the level.
CommandEnumerator LevelReturn::ShowRewards() {
    const bool hasWon = visit->leaveType == LeaveLevelType::Win;
    const auto rewards = GetComponentInChildren<MainScreenRewardView>(true);
    if (rewards && hasWon) {
        constexpr int maxFrames = 1800;
        const auto play = [this, rewards](Commands::Done done) {
            rewards->PlayMainScreenRewardsAnimation(GetProgress(), done);
        };
        co_yield Commands::WaitForCall(play, maxFrames);
    } else if (rewards) {
        rewards->UpdateButtonStatesNoRewardsWon();   // the buttons of events show that there is nothing new
    }
    // "Smart ads" are never shown. They help to guess whether the player will soon pay for something. After a level, another one
    // may apply to the player.
    DataFramework::Get<Ads::IAdProvider>()->UpdateSmartAds();
    // Popups hide the counters. LeaveLevel() has turned this off, so that the rewards could fly to them. Now it is on again.
    GetMap().HideControlsDuringPopups(true);
    const auto stars = GetComponent<StarLanding>();
    stars->LandGolden();   // does nothing if there are no new stars, or if they have already landed with the rewards
    stars->LandBlue();
    co_yield Commands::WaitWhile([stars] { return !stars->IsOver(); });
}

// The gifts of won levels also put gold into the player's piggy bank. Shows how much it contains now.
CommandEnumerator LevelReturn::ShowPiggyBank() {
    if (GetProgress().piggyBankCoinsOld == GetProgress().piggyBankCoinsNew) co_return;
    if (const auto bank = GetComponentInChildren<PiggyBankButton>(true)) {
        co_yield bank->UpdateProgress(GetProgress().piggyBankCoinsNew);
    }
}

// Landmarks are buildings on the map that players claim when they have enough stars. Called after the player has claimed one. Shows
// the gift that comes with it. Then the city's sign gets a stamp for the landmark, and the landmark appears on the map.
CommandEnumerator LevelReturn::ShowLandmark() {
    if (!GetProgress().hasLandmarkProgress || !IsOnCityMap()) co_return;
    const auto landmark = GetMap().GetLandmark(GetProgress().GetUnlockedLandmarkIndex());
    WorldMapMenu::GetInstance()->LoadCitySign(GetMap().GetCityId());   // for StampSign()
    InterfaceLandmarkUi::GetInstance()->ShowOpenAnimation();           // the button that the player has tapped
    co_yield Commands::WaitForSeconds(1.1);
    if (landmarkGift) {
        constexpr int maxFrames = 180;
        Zuzivaz::PopupData gift = std::exchange(landmarkGift, {});
        co_yield PopupManager::GetInstance().ShowPopupAndWait<Zuzivaz::GiftEffect>(std::move(gift));
        // The gift flies to its counters. Wait until they have counted up, because StampSign() covers them.
        co_yield Commands::WaitWhile(&GoodsFlight::IsUnderWay, maxFrames);
        co_yield Commands::WaitForFrames(2);   // by then, the counter has noticed that gold has arrived, and is counting
        const auto goldCounter = GetMap().GetMenuUi()->GetGoldCounter();
        co_yield Commands::WaitWhile([goldCounter] { return goldCounter && goldCounter->IsCounting(); }, maxFrames);
    }
    co_yield StampSign();
    co_yield ScrollToLandmark(*landmark);
    co_yield landmark->ShowAppearance();
}

// Scrolls the map to a landmark that the player has just claimed. Stops if the player does something else, because
// `visit->attention` is over then.
CommandEnumerator LevelReturn::ScrollToLandmark(const Landmark& landmark) {
    constexpr float distanceFromScreenBottom = 600;   // a little below the middle
    MapScroll& scroll = *GetComponent<MapScroll>();
    // Each landmark on the map is inside another object, which determines its height.
    const float landmarkY = landmark.GetTransform().GetParent()->GetLocalPosition().y;
    return scroll.FocusViewTo(visit->attention, scroll.GetOffsetOf(landmarkY, distanceFromScreenBottom));
}

// Shows how the city's sign gets the stamp of the new landmark. Does nothing if the sign can't be loaded.
CommandEnumerator LevelReturn::StampSign() {
    const auto& worldMap = WorldMapMenu::GetInstance();
    constexpr int maxLoadFrames = 60;   // short, because the sign started loading before the gift was shown
    co_yield Commands::WaitWhile([] { return !WorldMapMenu::GetInstance()->GetCurrentCitySign(); }, maxLoadFrames);
    Zuzivaz::StampEffectData data;
    data.signTemplate = dynamic_cast<CitySign*>(worldMap->GetCurrentCitySign().Get());
    data.landmarkIndex = GetProgress().GetUnlockedLandmarkIndex();
    if (data.signTemplate) co_yield PopupManager::GetInstance().ShowPopupAndWait<Zuzivaz::StampEffect>(data);
}

// Called after the player has used a ticket to open a gate on the road. Shows how the ticket flies to the gate.
CommandEnumerator LevelReturn::ShowGate() {
    if (!GetProgress().hasGateProgress || !IsOnCityMap()) co_return;
    InterfaceTicketUi::GetInstance()->ShowOpenAnimation();
    co_yield Commands::WaitForSeconds(0.25);
    const auto gate = GetMap().GetGates().at(GetProgress().unlockedGateIndex);
    MapScroll& scroll = *GetComponent<MapScroll>();
    // Scrolls to the gate. Stops if the player does something else, because `attention` is over then.
    co_yield scroll.FocusViewTo(visit->attention, scroll.GetOffsetOf(gate->GetTransform().GetLocalPosition().y));
    co_yield FlyTicket(GetProgress().unlockedGateIndex);
}

// Gates block the road on the map, and the player opens them with tickets. Shows how a ticket opens a gate: first, the ticket
// appears in a popup. Then it flies from the middle of the screen into the slot on the gate, and the gate opens.
CommandEnumerator LevelReturn::FlyTicket(int gate) {
    constexpr float scaleInPopup = 2.4f, scaleOnGate = 1;
    constexpr Vector3 slotOnGate = {0, 206, 0};
    constexpr double seconds = 0.5;
    InterfaceTicketUi& ticketUi = *InterfaceTicketUi::GetInstance();   // shows the ticket at the side of the map
    const auto ticket = ticketUi.GetTicket();
    const auto gateOnMap = GetMap().GetGates().at(gate);
    Engine::Transform& ticketTransform = ticket->GetTransform();
    co_yield LiftTicket(*ticket);   // shows the popup
    // The popup has just closed. Put the ticket itself where the popup has shown it.
    ticketTransform.SetPosition(Engine::Camera::GetMain()->ScreenToWorld(Engine::Screen::GetSize() / 2.0f));
    ticketTransform.SetLocalScale(Vector3(scaleInPopup));
    const Vector3 end = gateOnMap->GetTransform().TransformPoint(slotOnGate);
    co_yield Commands::Parallel(Commands::MoveToSeparateEase(ticketTransform, end, seconds, Ease::InSin(), Ease::OutSin()),
                                Commands::ScaleTo(ticketTransform, scaleOnGate, seconds, Ease::OutSin()));
    ticketUi.LandTicket();   // from now on, the side of the map shows the ticket for the next gate
    const auto minDuration = Commands::WaitForSeconds(0.3);   // Parallel() ends with its last command
    co_yield Commands::Parallel(gateOnMap->Open(), Commands::PlayAudio(SoundEffectType::GateOpened), minDuration);
}

// Called when the player uses a ticket to open a gate on the map's road. First, a popup shows how the ticket moves from the edge of
// the map to the middle of the screen. This function waits until the popup closes. After that, the ticket flies to the gate.
CommandEnumerator LevelReturn::LiftTicket(Engine::Image& ticket) {
    constexpr double maxSeconds = 10;   // if the popup hasn't opened after this time, the ticket flies on without it
    const auto show = [&ticket](Commands::Done onClosed) { ShowTicketPopup(ticket, onClosed); };
    co_yield WithTimeout("Ticket", [show] { return Commands::WaitForCall(show); }, maxSeconds);
}

// Called when the player comes back to the map from a level, or has opened a gate. Shows what they have unlocked: a new city, or
// the next level. `visit->attention` ends when the player does something else, and these animations stop then.
CommandEnumerator LevelReturn::ShowUnlocked() {
    if (!IsOnCityMap()) co_return;
    if (GetProgress().newWorldUnlocked) {
        visit->mayOpenNextLevel = false;   // the player first has to open the new city
        co_yield OpenWorldMapForNewCity(visit->attention, GetProgress());
    } else if (GetProgress().newLevelUnlocked) {
        co_yield GetComponent<AvatarWalk>()->WalkOn(GetProgress(), visit->attention);   // to the next level
        // In an event, a dog sits at one of the levels, and has a reward for the player when they reach it. Its popups only open if
        // the player doesn't count as busy. Until now, they did, because the map was showing the results of the level.
        visit->LetOtherPopupsOpen();
        co_yield GetComponent<DogOnMap>()->ClaimReachedDog(visit->attention);
    }
}

// Called after the player has won the last level before a closed gate. Shows how their avatar walks to the gate.
CommandEnumerator LevelReturn::ShowClosedGate() {
    if (!GetProgress().closedGateReached || !IsOnCityMap()) co_return;
    visit->mayOpenNextLevel = false;
    co_yield GetComponent<AvatarWalk>()->WalkOn(GetProgress(), visit->attention);
}

// Called when the player has unlocked a new city. Leads them from the map of this city to the world map, which shows how the new
// city is unlocked. `attention` ends after that, or when the player does something else. Until then, this map ignores touches, and
// its buttons and counters are hidden.
CommandEnumerator LevelReturn::OpenWorldMapForNewCity(Attention attention, ProgressStruct unlocked) {
    attention.KeepUntilOver(GetMap().Lock());
    attention.KeepUntilOver(GetMap().HideControls());
    co_yield Commands::WaitForSeconds(0.5);   // until the controls have slid out
    WorldMapMenu::GetInstance()->CloseCityMap(attention, unlocked);   // opens the world map
}

// Animations on the map show what the player has achieved in a level. They can be skipped or fail. Called after them, to make sure
// that everything on the map looks as it should in the end.
void LevelReturn::Settle() {
    GetComponent<StarLanding>()->Settle();   // shows all stars on the button of the level
    landmarkGift = {};   // as long as this gift exists, the counters leave it out
    if (const auto rewards = GetComponentInChildren<MainScreenRewardView>(true)) rewards->Land();   // counts all rewards
    // The player may have claimed a landmark or opened a gate meanwhile. Its animation comes next, and needs the rest as it is now.
    const bool doesAnotherVisitFollow = !GetComponent<MapVisits>()->IsLatest(visit);
    if (doesAnotherVisitFollow) return;
    for (const auto& gate : GetMap().GetGates()) gate->SetMustLookClosed(false);
    for (const auto& level : GetMap().GetLevelButtons()) level->SetMustLookLocked(false);
    if (const auto& ticket = InterfaceTicketUi::GetInstance()) ticket->LandTicket();
    for (const auto& landmark : GetMap().GetLandmarks()) landmark->SetInTransition(false);
    GetMap().UpdateAvatar();
}

// Called after the map has shown what the player has achieved, for example in a level. If there is a newer version of the city, a
// popup tells the player, and reloads the city.
CommandEnumerator LevelReturn::CheckForReloadCity() {
    GetComponent<LevelEntry>()->levelIndex = {};   // otherwise TryReloadCity() assumes that the player is still in the level
    co_yield GetComponent<CityUpdate>()->TryReloadCity();
}

// The game asks the phone's store for the prices of its products. If some prices are missing, asks the player to restart the game,
// so that it tries again.
CommandEnumerator LevelReturn::CheckForForceRestart() {
    if (!DataFramework::GetInstance()->forceRestartOnMainScreen) co_return;
    visit->mayOpenNextLevel = false;
    Zuzivaz::MessageData data;
    data.errorType = Zuzivaz::ErrorType::UnknownProductMeta;
    const bool wasShown = co_yield PopupManager::GetInstance().ShowIfFree<Zuzivaz::PopupMessage>(data);
    DataFramework::GetInstance()->forceRestartOnMainScreen = !wasShown;   // if the player was busy, asks again next time
}

// Opens the popup of the next level by itself, so that players can play on at once. Doesn't do that if a tutorial has run, or if
// something else comes first, such as a closed gate.
CommandEnumerator LevelReturn::OpenNextLevel() {
    if (!visit->mayOpenNextLevel || GetProgress().hasGateProgress || GetProgress().newWorldUnlocked) co_return;
    if (PopupManager::GetInstance().HasUiBlockingCommands()) co_return;   // queued popups come first
    if (visit->attention) GetComponent<LevelEntry>()->PlayCurrentLevel();
}

}  // namespace Corvex
