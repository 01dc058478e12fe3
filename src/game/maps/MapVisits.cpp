#include "game/maps/MapVisits.h"

#include <span>
#include <utility>

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "engine/ui/Button.h"
#include "game/accounts/push/AWSSimpleNotification.h"
#include "game/analytics/hub/ScreenObserver.h"
#include "game/events/BattlePassManager.h"
#include "game/events/EventManager.h"
#include "game/events/EventNews.h"
#include "game/events/LuckyStreakManager.h"
#include "game/events/TriggerManager.h"
#include "game/events/WelcomeWagonManager.h"
#include "game/events/tilesets/PopupTileSetSelection.h"
#include "game/foundation/commands/Commands.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/foundation/logging/TimeLogger.h"
#include "game/maps/CanWait.h"
#include "game/maps/DogOnMap.h"
#include "game/maps/DueTutorials.h"
#include "game/maps/LevelEntry.h"
#include "game/maps/LevelMapBehaviour.h"
#include "game/maps/WithTimeout.h"
#include "game/maps/world/WorldMapMenu.h"
#include "game/menu/BottomUi.h"
#include "game/menu/PageEvents.h"
#include "game/play/LeaveLevelTypeExtension.h"
#include "game/popups/framework/AutoPopupManager.h"
#include "game/popups/framework/PopupManager.h"
#include "game/popups/framework/ReleaseMapWhileWaiting.h"
#include "game/popups/rewards/GoodsFlight.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserProgress.h"
#include "game/state/trees/UserSettings.h"
#include "game/tournaments/LeaderboardBehaviour.h"
#include "game/tournaments/mini/MiniTournamentManager.h"
#include "game/tutorials/FTUEManager.h"
#include "game/widgets/input/DragDetector.h"

namespace Corvex {

using CommandLibrary::CommandDelegate;
using CommandLibrary::CommandEnumerator;
using CommandLibrary::Commands;
using Popup::PopupManager;
using Popup::UiBlocker;
using Zuzivaz::DragDetector;
using Condition = AutoPopupLogic::AutoPopupStartCondition;

REGISTER_COMPONENT(MapVisits)

// --- What a visit can show

namespace {

struct MapEvent {   // something that can appear during a visit, for example an offer or a tutorial
    const char* name;
    CommandEnumerator (*show)(MapVisit& visit);
    bool (*canWait)() = nullptr;   // null if the popup must always open

    // Returns false if the player gets something that they have earned.
    bool CanBeSkipped() const { return canWait && canWait(); }
};

template <class Manager, CommandEnumerator (Manager::*show)()>
CommandEnumerator Call(MapVisit&) { return (*DataFramework::Get<Manager>().*show)(); }

template <CommandEnumerator (*show)()>
CommandEnumerator Call(MapVisit&) { return show(); }

CommandEnumerator ShowWelcomeWagon(MapVisit&) {
    return DataFramework::Get<WelcomeWagonManager>()->TryTriggerWelcomeWagon(/*ignoreCooldown=*/false);
}

// Waits for offers until the player has closed them. While an offer is still loading, the player can already use the map. If they
// claim a landmark or open a gate there, it must appear at once, so this doesn't wait any longer.
CommandDelegate WaitForOffers(const MapVisit& visit, CommandDelegate offers) {
    const auto canWait = [attention = visit.attention] { return !attention.IsOver() || !PopupManager::GetInstance().IsClear(); };
    return Commands::Require(canWait, [offers = std::move(offers)] { return offers; });
}

CommandEnumerator ShowForeground(MapVisit& visit) {
    const bool onlyNewItems = visit.occasion == MapOccasion::LevelReturn;
    co_yield WaitForOffers(visit, DataFramework::Get<TriggerManager>()->ShowOnMap(onlyNewItems));
}

CommandEnumerator ShowMicroEvents(MapVisit&) {
    return DataFramework::Get<TriggerManager>()->GetMicroEventsManager().ShowPossibleCompleteGoals();
}

CommandEnumerator ClaimDog(MapVisit& visit) { return visit.map.GetComponent<DogOnMap>()->ClaimReachedDog(visit.attention); }

// Shows how the regatta has started, gone on or ended.
CommandEnumerator ShowMiniTournament(MapVisit& visit) {
    const auto regatta = DataFramework::Get<MiniTournamentManager>();
    return visit.occasion == MapOccasion::LevelReturn ? regatta->ComeBack(visit.leaveType)
                                                      : regatta->ShowOnMap(visit.map.IsLevelMapReady());
}

// Returns true if the player stands at a closed gate, and lacks souvenirs to open it.
bool LacksSouvenirsForGate(const MapVisit& visit) {
    const bool wasAtFestival = visit.progress.isEOCLevel;   // the Lantern Festival after the last city has no gates
    const auto* city = wasAtFestival ? nullptr : visit.map.GetWorldSetting().GetCity();
    if (!visit.progress.closedGateReached || !city) return false;
    const bool canOpenGate =
        visit.map.GetWorldSetting().GetCollection().GateClaimable(*city, visit.progress.closedGateReachedIndex);
    return !canOpenGate;
}

// Called when the player comes back to the map from a level. Shows two kinds of offers: some follow a won or lost level, and others
// are for players who lack souvenirs to open a gate. Players who have just reached the gate only see the second kind.
CommandEnumerator ShowOffers(MapVisit& visit) {
    const auto triggers = DataFramework::Get<TriggerManager>();
    const auto levelResult = LeaveLevelTypeExtension::ToEndgameState(visit.leaveType);   // empty after a landmark or a gate
    const bool hasJustReachedGate = visit.progress.closedGateReachedJustNow;
    if (levelResult && !hasJustReachedGate) co_yield WaitForOffers(visit, triggers->ShowAfterBackFromGame(*levelResult));
    if (LacksSouvenirsForGate(visit)) {
        co_yield WaitForOffers(visit, triggers->ShowOnUnclaimableGateReached(visit.progress.closedGateReachedIndex));
    }
}

// Called after each of the first levels of the game. After the last of them, asks the player for permission to send notifications.
void AskForNotificationsIfDue(const MapVisit& visit) {
    const auto playedLevel = visit.map.GetComponent<LevelEntry>()->levelIndex;   // empty after a landmark or a gate
    if (playedLevel) DataFramework::Get<AWSSimpleNotification>()->RegisterAfterLevel({visit.map.GetCityId(), *playedLevel});
}

// The configuration contains popups, such as offers, that open by themselves when the game starts, or after a won or lost level.
// Opens those that are due. During the first levels of the game, there are no such popups after a level.
CommandEnumerator ShowAutomaticPopups(MapVisit& visit) {
    const auto popups = PopupManager::GetInstance().GetAutoPopupManager();
    if (visit.occasion == MapOccasion::GameStart) {
        co_yield popups->AutoPopupCommands(Condition::AfterAppStart);
        co_return;
    }
    // The first levels end with the level after which the game asks for permission to send notifications.
    const bool areFirstLevelsOver = GetPlayer().GetSettings().GetPushPermissionLevelReached();
    if (!areFirstLevelsOver) {
        AskForNotificationsIfDue(visit);
        co_return;
    }
    const bool hasSeenEnoughPopups = !visit.mayAnnounceNews;   // also true if the player is busy
    const bool getsOffersForGate = visit.progress.closedGateReachedJustNow;   // see ShowOffers()
    if (hasSeenEnoughPopups || getsOffersForGate) co_return;
    if (visit.leaveType == LeaveLevelType::Win) co_yield popups->AutoPopupCommands(Condition::AfterWin);
    if (visit.leaveType == LeaveLevelType::Lose) co_yield popups->AutoPopupCommands(Condition::AfterFail);
}

// Starts the first of these tutorials that can start now. Returns false if none can, for example because the player is busy: a
// tutorial could cover an open popup, and the player could close neither of them.
bool StartFirstPossible(const DueTutorials::Starts& tutorials, const MapVisit& visit) {
    for (const DueTutorials::Start tryToStart : tutorials) {
        const bool hasStarted = tryToStart(visit.map, visit.attention);
        if (hasStarted) return true;
    }
    return false;
}

// Called when the player comes to the map, or something new has become available there. Starts a tutorial if one is due. If none
// can start, opens other popups instead, such as offers.
CommandEnumerator ShowLessonOrPopups(MapVisit& visit) {
    // The map has just shown how a gate or a new city was opened, so nothing else has to follow.
    if (visit.progress.hasGateProgress || visit.progress.newWorldUnlocked) co_return;
    if (const auto tutorials = DueTutorials::GetDue(visit); !tutorials.empty()) {
        if (visit.occasion == MapOccasion::LevelReturn) co_yield Commands::WaitForSeconds(0.5);
        // The map is locked during a visit, so that it ignores touches. Unlock it, because the player has to tap what a tutorial
        // shows them. The tutorial itself blocks all other touches.
        visit.attention.ReleaseTokens();
        const bool hasStarted = StartFirstPossible(tutorials, visit);
        if (hasStarted) co_yield Commands::WaitWhile([] { return FTUEManager::GetInstance()->IsRunning(); });
        visit.attention.KeepUntilOver(visit.map.Lock());   // locks the map again for the next popups
        if (hasStarted) {
            visit.mayOpenNextLevel = false;   // the popup of the next level doesn't open by itself after a tutorial
            co_return;
        }
    }
    const bool hasJustCome = visit.occasion != MapOccasion::NewsOnMap;   // false if something new appears while the player is here
    if (hasJustCome) co_yield ShowAutomaticPopups(visit);
}

constexpr MapEvent lateGifts = {"LateGifts", Call<&EventNews::ShowLateGifts>};
constexpr MapEvent tileSetSelection = {"TilesetSelection", Call<&Zuzivaz::PopupTileSetSelection::ShowIfOffered>};
constexpr MapEvent luckyStreak = {"LuckyStreak", Call<LuckyStreakManager, &LuckyStreakManager::CheckNewLuckyStreak>};
constexpr MapEvent welcomeWagon = {"WelcomeWagon", ShowWelcomeWagon};
constexpr MapEvent giftOfDay = {"Comeback", Call<&EventNews::ShowGiftOfDay>};
constexpr MapEvent dogChallenge = {"DogChallenge", ClaimDog};
constexpr MapEvent tournaments = {
    "Tournaments", Call<LeaderboardBehaviour, &LeaderboardBehaviour::ShowPusWhenAllowed>, CanWait::Always};
constexpr MapEvent lessonOrPopups = {"LessonOrPopups", ShowLessonOrPopups};
constexpr MapEvent cityPass = {"CityPass", Call<BattlePassManager, &BattlePassManager::CheckNewBattlePass>, CanWait::CityPass};
constexpr MapEvent startCityPass = {"StartCityPass", Call<BattlePassManager, &BattlePassManager::StartUnannounced>};
constexpr MapEvent beginPiggySale = {"BeginPiggySale", Call<&EventNews::BeginPiggySale>};
constexpr MapEvent piggySale = {"PiggySale", Call<&EventNews::CheckForPiggySale>, CanWait::Always};
constexpr MapEvent streakEvent = {"StreakEvent", Call<&EventNews::TryShowStreakEvent>, CanWait::Lighthouse};
constexpr MapEvent superBooster = {"SuperBooster", Call<&EventNews::TryShowSuperBoosterEvent>, CanWait::SuperBooster};
constexpr MapEvent miniTournament = {"MiniTournament", ShowMiniTournament, CanWait::Regatta};
constexpr MapEvent microEvents = {"MicroEvents", ShowMicroEvents};
constexpr MapEvent foreground = {"Foreground", ShowForeground, CanWait::Always};
constexpr MapEvent offers = {"Offers", ShowOffers, CanWait::Always};
constexpr MapEvent survey = {"Survey", Call<&EventNews::TryToShowSurvey>, CanWait::Always};
constexpr MapEvent tuneLevels = {"TuneLevels", Call<&EventNews::TuneLevels>};

// --- Order of events

constexpr MapEvent atGameStart[] = {
    tileSetSelection, lateGifts, welcomeWagon, giftOfDay, dogChallenge, tournaments, lessonOrPopups, cityPass, startCityPass,
    beginPiggySale, piggySale, streakEvent, superBooster, miniTournament, microEvents, foreground, survey, tuneLevels,
};
constexpr MapEvent afterLevel[] = {
    lateGifts, streakEvent, superBooster, tileSetSelection, luckyStreak, welcomeWagon, giftOfDay, tournaments, foreground,
    miniTournament, offers, cityPass, startCityPass, microEvents, lessonOrPopups, beginPiggySale, piggySale, tuneLevels,
};
constexpr MapEvent afterReturnToMap[] = {
    lateGifts, welcomeWagon, giftOfDay, startCityPass, streakEvent, superBooster, foreground, miniTournament, piggySale,
};
constexpr MapEvent afterTileSetLevel[] = {streakEvent, superBooster, microEvents};
constexpr MapEvent whilePlayerIsOnMap[] = {tournaments, lessonOrPopups};

// Offers, tutorials and gifts can open by themselves on the map. The code calls them events. Returns those that are possible on an
// occasion, in the order in which they are shown.
std::span<const MapEvent> GetEvents(MapOccasion occasion) {
    switch (occasion) {
        case MapOccasion::GameStart: return atGameStart;
        case MapOccasion::LevelReturn: return afterLevel;            // also after the player has claimed a landmark or a gate
        case MapOccasion::MapReturn: return afterReturnToMap;        // the player returns from another page or another app
        case MapOccasion::TileSetReturn: return afterTileSetLevel;   // the player returns from a level of the tile set event
        case MapOccasion::NewsOnMap: return whilePlayerIsOnMap;      // the player is on the map, and something is new
    }
    return {};   // never reached
}

}  // namespace

// From now on, the player no longer counts as busy, so other popups can open by themselves. The map stays locked. `attention` is
// over when the player does something else.
void MapVisit::LetOtherPopupsOpen() {
    attention = Attention::IfPlayerIsFree();
    attention.KeepUntilOver(map.Lock());
}

// When the player comes to the map, offers, tutorials and gifts open by themselves, one after another. The code calls them events.
// Returns a command that shows them. Callers can pass `runEvent`, a function that runs a single event, for example to log it.
CommandDelegate MapVisits::ShowEvents(Visit visit, RunEvent runEvent) {
    if (!runEvent) {
        // If an event fails or takes too long, WithTimeout() ends it, and the next one follows.
        runEvent = [](const char* name, CommandLibrary::CommandFactory show) { return WithTimeout(name, std::move(show)); };
    }
    // `attention` locks the map, so that it ignores touches between two popups. If an event shows nothing for more than a second,
    // because it waits for the backend, ReleaseMapWhileWaiting() unlocks the map meanwhile.
    const Attention attention = visit->attention;
    return Popup::ReleaseMapWhileWaiting(ShowEventsInOrder(std::move(visit), std::move(runEvent)), attention);
}

namespace {

// Waits until the player has closed all popups. After a level, also waits until the gold from the last gift has been counted,
// because the popup of the next level would cover the counter. At other times, the player can already go on. Ends early when they
// do something else, because the visit's attention is over then.
CommandDelegate WaitUntilPopupsAreClosed(const MapVisit& visit) {
    const bool mustCountGold = visit.occasion == MapOccasion::LevelReturn;
    return WithTimeout("Quiet", [mustCountGold, attention = visit.attention] {
        return Commands::WaitWhile([mustCountGold, attention] {
            const bool isCounting = mustCountGold && GoodsFlight::IsWatched();
            const bool isQuiet = PopupManager::GetInstance().IsIdle() && !isCounting;
            return !attention.IsOver() && !isQuiet;
        });
    });
}

}  // namespace

// When the player comes to the map, offers, tutorials and gifts open by themselves, one after another. The code calls them events.
// Shows all events that are due. Once the player has seen two popups, events that only announce something are skipped.
//
// If the player also has progress on another phone, they first choose between the two. The remaining events follow after that.
CommandEnumerator MapVisits::ShowEventsInOrder(Visit visit, RunEvent runEvent) {
    const Attention& attention = visit->attention;   // over when the player does something else
    // If the player has only looked at another page or app, skipped events still have to wait until after the next level.
    const bool wasAlreadyOnMap = visit->occasion == MapOccasion::MapReturn || visit->occasion == MapOccasion::NewsOnMap;
    if (!wasAlreadyOnMap) popupsSeen = 0;
    const auto mustStop = [&attention] { return attention.IsOver() || GetPlayer().GetCloudSync().MustPlayerChoose(); };
    bool wasOnOtherPage = false;
    for (const MapEvent& event : GetEvents(visit->occasion)) {
        co_yield WaitUntilPopupsAreClosed(*visit);
        if (mustStop()) break;
        const bool isOnOtherPage = !IsInView();   // for example, a tutorial may have led the player there
        if (isOnOtherPage) wasOnOtherPage = true;
        visit->mayAnnounceNews = popupsSeen < maxPopups && PopupManager::GetInstance().IsIdle();
        const bool isBadTime = isOnOtherPage || !visit->mayAnnounceNews;
        if (isBadTime && event.CanBeSkipped()) continue;   // never skips what the player has earned, such as gifts
        TimeLogger::Log(std::string("LevelMapBehaviour.Turn ") + event.name);
        co_yield runEvent(event.name, [visit, &event] { return CommandDelegate(event.show(*visit)); });
    }
    // If the player has done something else, they have missed some events. OnUpdate() shows these when the player is back on the
    // map and isn't busy. If a newer visit has begun, it shows events itself.
    const bool hasMissedEvents = wasOnOtherPage || mustStop();
    if (hasMissedEvents && IsLatest(visit)) isArrivalDue = true;
}

// --- Occasions

LevelMapBehaviour& MapVisits::GetMap() const { return *GetComponent<LevelMapBehaviour>(); }

void MapVisits::Describe(Engine::Fields& fields) { LIST_FIELDS(fields, worldButton); }

// Called when the game starts. Connects the map with what the player can do there, and with events that appear there.
void MapVisits::OnCreate() {
    // The player can't drag the menu to another page before they have seen the first offers and tutorials.
    gameNotEntered = DragDetector::SetActiveBlock(UiBlocker::GameNotEntered);
    PopupManager::firstPopupOpening.Add(*this, [this] {
        if (IsVisited()) ++popupsSeen;
    });
    worldButton->clicked.Add(*this, [this] {   // leads from the city to the world map
        if (!GetMap().IsLocked()) WorldMapMenu::GetInstance()->CloseCityMap(Attention::TakeFromOthers());
    });
    // Called when a tester has started an event, which then appears at once.
    DataFramework::Get<EventManager>()->corvexEventsUpdated.Add(*this, [this] { TryShowEvents(/*force=*/true); });
    // The progress of another phone can contain a gift that the player hasn't opened there. They may need it for the next gate.
    GetPlayer().GetCloudSync().serverProgressApplied.Add(*this, [this] { TryShowEvents(/*force=*/true); });
    // Called when the player is on another page of the menu, and a reward is waiting on the map. Opens the page of the map.
    DataFramework::Get<TriggerManager>()->GetMicroEventsManager().mapPageWanted.Add(*this, [] {
        if (const auto& bar = BottomUi::GetInstance()) bar->SelectElement(bar->GetIndex<PageMaps>(), /*time=*/0.5);
    });
}

// Offers, tutorials and gifts open by themselves on the map, but not while the player is busy. Shows them as soon as the player has
// time. There are two kinds: some are due because the player has come to the map, and others have become available since then, the
// news. Show() marks its kind as done.
void MapVisits::OnUpdate() {
    TryShowEvents(/*force=*/false);   // shows what was already due when the player came to the map
    if (isNewsDue && CanShowEvents()) Show(MapOccasion::NewsOnMap);
}

// Called when the player switches to another app, and when they return. Popups that were skipped wait until after the next level,
// but not if the player was away for hours: new events then begin before that level.
void MapVisits::OnFocus(bool hasFocus) {
    if (!hasFocus) return;
    constexpr double longAbsence = 3600;   // in seconds
    const bool wasAwayLong = GetPlayer().GetSettings().GetSecondsSinceSessionStop() > longAbsence;
    if (wasAwayLong) popupsSeen = 0;
    isArrivalDue = true;
}

// Offers and tutorials open by themselves on the map, one after another. The code calls this a visit. It lasts until the returned
// object is destroyed. `occasion` is its reason: usually, the player has come to the map, for example from a level. With NewsOnMap,
// they were already there, and something new has become available.
MapVisits::Visit MapVisits::BeginVisit(MapOccasion occasion) {
    const auto visit = std::make_shared<MapVisit>(GetMap(), occasion);
    // After a level, LevelReturn first shows the results. Offers and tutorials would cover them, so it lets these open later.
    const bool mustShowResultsFirst = occasion == MapOccasion::LevelReturn;
    if (!mustShowResultsFirst) visit->LetOtherPopupsOpen();
    latestVisit = visit;
    // OnUpdate() begins a visit for each kind of reason that is due. This visit is for one of them, so it isn't due any more.
    if (occasion == MapOccasion::NewsOnMap) {
        isNewsDue = false;
    } else {
        isArrivalDue = false;
    }
    return visit;
}

// After the start of the game, the map is loaded while a curtain covers the screen. Called when the map is ready. Opens the
// curtain, and shows the first offers and tutorials.
void MapVisits::AfterFirstLoad() {
    TimeLogger::LogStart("LevelMapBehaviour.FirstLoad Start");
    PopupManager::GetInstance().InjectLevelMap(this);   // lets offers and tutorials open by themselves from now on
    // As long as this token exists, the curtain stays closed. Without it, the game would assume that an error has interrupted the
    // change from the title screen to the map, and open the curtain.
    CommandLibrary::Token sceneChange = PopupManager::GetInstance().BeginSceneChange();
    const Visit visit = BeginVisit(MapOccasion::GameStart);
    Commands::RunOn(OpenCurtainAndShowEvents(visit, std::move(sceneChange)), PopupManager::GetInstance());
    GetMap().HideControlsDuringPopups(true);   // popups hide the buttons and counters around the map
}

// Called after the start of the game, when the map is ready behind a closed curtain. Opens the curtain, and then shows the first
// offers and tutorials.
CommandEnumerator MapVisits::OpenCurtainAndShowEvents(Visit visit, CommandLibrary::Token sceneChange) {
    // As long as this token exists, the player can't drag the menu to another page. It is destroyed when this coroutine ends.
    const CommandLibrary::Token dragBlock = std::move(gameNotEntered);
    GetMap().ShowUI();   // the buttons and counters slide in while the curtain opens
    DataFramework::Get<LeaderboardBehaviour>()->allowUpdate = true;   // tournaments are updated from now on
    DataFramework::Get<TriggerManager>()->RefreshAvailable();         // makes the offers available that start on the map
    co_yield WithTimeout("TransitionOut", [] { return CommandDelegate(PopupManager::GetInstance().WaitForTransitionOut()); });
    sceneChange = nullptr;                 // the curtain is open, so the change from the title screen to the map has ended
    co_yield Commands::WaitForFrames(1);   // shows the whole map for a frame before the first popup covers it
    co_yield ShowEvents(visit);
    TimeLogger::LogEnd("LevelMapBehaviour.FirstLoad End ");
}

// Returns true if the player is on the map and isn't busy, so that offers and tutorials can open by themselves. If the player also
// has progress on another phone, they first choose between the two. They could lose a gift otherwise.
bool MapVisits::CanShowEvents() const {
    return Attention::IfPlayerIsFree() && !GetMap().IsLocked() && !IsVisited() && !GetPlayer().GetCloudSync().MustPlayerChoose() &&
           DataFramework::Get<ScreenObserver>()->GetCurrentSceneName() == "MenuScene";
}

// If the player is busy or on another page, events stay due, and OnUpdate() tries again.
void MapVisits::TryShowEvents(bool force) {
    if (force) {
        isArrivalDue = true;
        popupsSeen = 0;
    }
    if (isArrivalDue && CanShowEvents()) Show(MapOccasion::MapReturn);
}

void MapVisits::Show(MapOccasion occasion) { Commands::RunOn(ShowEvents(BeginVisit(occasion)), PopupManager::GetInstance()); }

// --- Called by popups

// Called when the player taps "Play" in a popup. Opens the popup of their next level. If the map shows an earlier city, leads them
// to this map instead, from whatever page they are on. There they can choose a level.
bool MapVisits::PlayCurrentLevel() {
    const bool isLevelOffered = GetComponent<LevelEntry>()->PlayCurrentLevel();
    if (!isLevelOffered) ShowCity();
    return isLevelOffered;
}

CommandLibrary::Token MapVisits::Lock() { return GetMap().Lock(); }
void MapVisits::ReloadCity() { WorldMapMenu::GetInstance()->ReloadCity(); }
void MapVisits::RefreshDog() { GetComponent<DogOnMap>()->Refresh(); }

bool MapVisits::IsMapPageSelected() const {
    const auto& bar = BottomUi::GetInstance();
    return bar && bar->IsSelected<PageMaps>();
}

void MapVisits::ShowCity() {
    if (const auto& bar = BottomUi::GetInstance()) bar->SelectElement(bar->GetIndex<PageMaps>());
    if (WorldMapMenu::IsActive()) WorldMapMenu::GetInstance()->ReopenCityMap();
}

// Returns true if the player sees the page on which events are shown: the map, or the events page after a tile set level.
bool MapVisits::IsInView() const {
    const auto& bar = BottomUi::GetInstance();
    if (!GetMap().IsActivated() || !bar || DragDetector::IsDraggingHorizontal()) return false;
    if (bar->IsSelected<PageMaps>()) return GetObject().IsActive();
    const auto visit = latestVisit.lock();
    return visit && visit->occasion == MapOccasion::TileSetReturn && bar->IsSelected<PageEvents>();
}

}  // namespace Corvex
