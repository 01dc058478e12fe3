#include "game/maps/MapVisits.h"

#include <span>

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "engine/ui/Button.h"
#include "game/accounts/push/AWSSimpleNotification.h"
#include "game/analytics/hub/ScreenObserver.h"
#include "game/backend/AWSCognitoLambda.h"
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
#include "game/maps/DogOnMap.h"
#include "game/maps/DueTutorials.h"
#include "game/maps/LevelEntry.h"
#include "game/maps/LevelMapBehaviour.h"
#include "game/maps/PopupBudget.h"
#include "game/maps/WithTimeout.h"
#include "game/maps/world/WorldMapMenu.h"
#include "game/menu/BottomUi.h"
#include "game/menu/PageEvents.h"
#include "game/play/LeaveLevelTypeExtension.h"
#include "game/popups/framework/AutoPopupManager.h"
#include "game/popups/framework/PopupManager.h"
#include "game/popups/framework/ReleaseMapWhileWaiting.h"
#include "game/state/events/WelcomeWeekSetting.h"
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
};

template <class Manager, CommandEnumerator (Manager::*show)()>
CommandEnumerator Ask(MapVisit&) { return (*DataFramework::Get<Manager>().*show)(); }

template <CommandEnumerator (*show)()>
CommandEnumerator Ask(MapVisit&) { return show(); }

CommandEnumerator ShowWelcomeWagon(MapVisit&) {
    return DataFramework::Get<WelcomeWagonManager>()->TryTriggerWelcomeWagon(/*ignoreCooldown=*/false);
}

CommandEnumerator ShowForeground(MapVisit& visit) {
    return DataFramework::Get<TriggerManager>()->QueueForegroundTrigger(visit.occasion == MapOccasion::LevelReturn);
}

CommandEnumerator ShowMicroEvents(MapVisit&) {
    return DataFramework::Get<TriggerManager>()->GetMicroEventsManager().ShowPossibleCompleteGoals();
}

// Gives the player a gift once a day. For that, the backend has to answer, and the player can use the map until then. If the answer
// comes after the timeout, OnUpdate() starts another attempt.
CommandEnumerator GiveGiftOfDay(MapVisit& visit) {
    const auto hasBackendAnswered = [] { return DataFramework::Get<AWSCognitoLambda>()->HadSeenServerThisSession(); };
    if (visit.occasion == MapOccasion::NewsOnMap && !hasBackendAnswered()) co_return;
    const bool mustWait = EventNews::IsComebackAwaited();
    if (mustWait) visit.attention.ReleaseKept();   // unlocks the map
    co_yield EventNews::AttemptComeback();         // shows the popup with the gift
    if (mustWait) visit.attention.Keep(visit.map.Lock());
    visit.map.GetComponent<MapVisits>()->isGiftOverdue = !hasBackendAnswered() &&
                                                         GetPlayer().GetProgress().GetEvent<WelcomeWeekSetting>().IsNewDay();
}

CommandEnumerator ClaimDog(MapVisit& visit) { return visit.map.GetComponent<DogOnMap>()->ClaimReachedDog(visit.attention); }

// Shows how the regatta has started, gone on or ended. CanMakeAvailable() does that, too, in spite of its name.
CommandEnumerator ShowMiniTournament(MapVisit& visit) {
    const auto regatta = DataFramework::Get<MiniTournamentManager>();
    return visit.occasion == MapOccasion::LevelReturn ? regatta->ComeBack(visit.leaveType)
                                                      : regatta->CanMakeAvailable(visit.map.IsLevelMapReady());
}

// Shows offers after a level, and at a closed gate. If the player has just reached the gate, only the offers for gates appear,
// because both kinds would be too many popups at once.
CommandEnumerator ShowOffers(MapVisit& visit) {
    const auto triggers = DataFramework::Get<TriggerManager>();
    const ProgressStruct& progress = visit.progress;
    const auto levelResult = LeaveLevelTypeExtension::ToEndgameState(visit.leaveType);
    if (levelResult && !progress.closedGateReachedJustNow) co_yield triggers->ShowAfterBackFromGame(*levelResult);
    const auto* city = progress.isEOCLevel ? nullptr : visit.map.GetWorldSetting().GetCity();
    if (!progress.closedGateReached || !city) co_return;
    if (visit.map.GetWorldSetting().GetCollection().GateClaimable(*city, progress.closedGateReachedIndex)) co_return;
    co_yield triggers->ShowOnUnclaimableGateReached(progress.closedGateReachedIndex);
}

// Starts the first due tutorial that can start now. If there is none, asks for permission to send
// notifications, or opens automatic popups.
//
// Tutorials don't start while the player is busy. Otherwise a tutorial could cover a popup, and the player could close neither of
// them. During a tutorial the map isn't locked, because the tutorial itself blocks touches.
CommandEnumerator ShowLessonOrPopups(MapVisit& visit) {
    if (visit.progress.hasGateProgress || visit.progress.newWorldUnlocked) co_return;
    if (const auto tutorials = DueTutorials::GetDue(visit); !tutorials.empty()) {
        if (visit.occasion == MapOccasion::LevelReturn) co_yield Commands::WaitForSeconds(0.5);
        visit.attention.ReleaseKept();   // unlocks the map
        bool hasStarted = false;
        for (const DueTutorials::Start tryToStart : tutorials) {
            hasStarted = tryToStart(visit.map, visit.attention);
            if (hasStarted) break;
        }
        if (hasStarted) co_yield Commands::WaitWhile([] { return FTUEManager::GetInstance()->IsRunning(); });
        visit.attention.Keep(visit.map.Lock());
        if (hasStarted) {
            visit.mayOpenNextLevel = false;
            co_return;
        }
    }
    if (visit.occasion == MapOccasion::NewsOnMap) co_return;
    const auto popups = PopupManager::GetInstance().GetAutoPopupManager();
    if (visit.occasion == MapOccasion::GameStart) {
        co_yield popups->AutoPopupCommands(Condition::AfterAppStart);
    } else if (!GetPlayer().GetSettings().GetPushPermissionLevelReached()) {
        const auto playedLevel = visit.map.GetComponent<LevelEntry>()->levelIndex;
        if (playedLevel) DataFramework::Get<AWSSimpleNotification>()->RegisterAfterLevel({visit.map.GetCityId(), *playedLevel});
    } else if (visit.hasRoomForNews && !visit.progress.closedGateReachedJustNow) {
        if (visit.leaveType == LeaveLevelType::Win) co_yield popups->AutoPopupCommands(Condition::AfterWin);
        if (visit.leaveType == LeaveLevelType::Lose) co_yield popups->AutoPopupCommands(Condition::AfterFail);
    }
}

constexpr MapEvent lateGifts = {"LateGifts", Ask<&EventNews::ShowLateGifts>};
constexpr MapEvent tileSetSelection = {"TilesetSelection", Ask<&Zuzivaz::PopupTileSetSelection::ShowIfOffered>};
constexpr MapEvent luckyStreak = {"LuckyStreak", Ask<LuckyStreakManager, &LuckyStreakManager::CheckNewLuckyStreak>};
constexpr MapEvent welcomeWagon = {"WelcomeWagon", ShowWelcomeWagon};
constexpr MapEvent giftOfDay = {"Comeback", GiveGiftOfDay};
constexpr MapEvent dogChallenge = {"DogChallenge", ClaimDog};
constexpr MapEvent tournaments = {
    "Tournaments", Ask<LeaderboardBehaviour, &LeaderboardBehaviour::ShowPusWhenAllowed>, CanWait::Always};
constexpr MapEvent lessonOrPopups = {"LessonOrPopups", ShowLessonOrPopups};
constexpr MapEvent cityPass = {"CityPass", Ask<BattlePassManager, &BattlePassManager::CheckNewBattlePass>, CanWait::CityPass};
constexpr MapEvent beginPiggySale = {"BeginPiggySale", Ask<&EventNews::BeginPiggySale>};
constexpr MapEvent piggySale = {"PiggySale", Ask<&EventNews::CheckForPiggySale>, CanWait::Always};
constexpr MapEvent streakEvent = {"StreakEvent", Ask<&EventNews::TryShowStreakEvent>, CanWait::Lighthouse};
constexpr MapEvent superBooster = {"SuperBooster", Ask<&EventNews::TryShowSuperBoosterEvent>, CanWait::SuperBooster};
constexpr MapEvent miniTournament = {"MiniTournament", ShowMiniTournament, CanWait::Regatta};
constexpr MapEvent microEvents = {"MicroEvents", ShowMicroEvents};
constexpr MapEvent foreground = {"Foreground", ShowForeground, CanWait::Always};
constexpr MapEvent offers = {"Offers", ShowOffers, CanWait::Always};
constexpr MapEvent survey = {"Survey", Ask<&EventNews::TryToShowSurvey>, CanWait::Always};
constexpr MapEvent tuneLevels = {"TuneLevels", Ask<&EventNews::TuneLevels>};

// --- Order of events

constexpr MapEvent atGameStart[] = {
    tileSetSelection, lateGifts, welcomeWagon, giftOfDay, dogChallenge, tournaments, lessonOrPopups, cityPass, beginPiggySale,
    piggySale, streakEvent, superBooster, miniTournament, microEvents, foreground, survey, tuneLevels,
};
constexpr MapEvent afterLevel[] = {
    lateGifts, streakEvent, superBooster, tileSetSelection, luckyStreak, welcomeWagon, giftOfDay, tournaments, foreground,
    miniTournament, offers, cityPass, microEvents, lessonOrPopups, beginPiggySale, piggySale, tuneLevels,
};
constexpr MapEvent afterReturnToMap[] = {
    lateGifts, welcomeWagon, giftOfDay, streakEvent, superBooster, foreground, miniTournament, piggySale,
};
constexpr MapEvent afterTileSetLevel[] = {streakEvent, superBooster, microEvents};
constexpr MapEvent whilePlayerIsOnMap[] = {giftOfDay, tournaments, lessonOrPopups};

// Returns what can open by itself on the map, such as offers and tutorials, in the order in which it is shown.
std::span<const MapEvent> GetEvents(MapOccasion occasion) {
    switch (occasion) {
        case MapOccasion::GameStart: return atGameStart;
        case MapOccasion::LevelReturn: return afterLevel;
        case MapOccasion::MapReturn: return afterReturnToMap;           // from another page or another app
        case MapOccasion::TileSetReturn: return afterTileSetLevel;      // a level of the tile set event, which has its own page
        case MapOccasion::NewsOnMap: return whilePlayerIsOnMap;         // something has become available since the player came
    }
    return {};   // never reached
}

}  // namespace

// From now on, the player no longer counts as busy, so other popups can open by themselves. The map stays locked.
void MapVisit::YieldAttention() {
    attention = Attention::Ask();
    attention.Keep(map.Lock());
}

// Shows events such as offers, one after another. They may have to wait for pictures or for the backend. If no popup opens within a
// second, the map is unlocked, and the rest follows while the player uses the map.
CommandDelegate MapVisits::ShowEvents(Visit visit, RunEvent run) {
    const auto runWithTimeout = [](const char* name, CommandLibrary::CommandFactory show) {
        return WithTimeout(name, std::move(show));
    };
    const Attention attention = visit->attention;
    return Popup::ReleaseMapWhileWaiting(ShowEventsInOrder(std::move(visit), run ? std::move(run) : runWithTimeout), attention);
}

// Shows all events for the visit's occasion. If the player has seen enough popups, or is on another page, skips events that can
// wait. If the player does something else, the remaining events are tried again later.
CommandEnumerator MapVisits::ShowEventsInOrder(Visit visit, RunEvent run) {
    const Attention& attention = visit->attention;   // over when the player does something else
    const PopupBudget budget(visit->occasion == MapOccasion::NewsOnMap ? popupsSeen : 0);
    bool wasElsewhere = false;
    for (const MapEvent& event : GetEvents(visit->occasion)) {
        // Wait until the player has closed the popup that they have opened.
        co_yield WithTimeout("Quiet", [attention] {
            return Commands::WaitWhile([attention] { return !attention.IsOver() && !PopupManager::GetInstance().IsIdle(); });
        });
        if (attention.IsOver()) break;
        const bool isElsewhere = !IsInView();   // a tutorial may have opened another page
        if (isElsewhere) wasElsewhere = true;
        visit->hasRoomForNews = budget.HasRoom();
        const bool canWait = event.canWait && event.canWait();
        if (canWait && (isElsewhere || !visit->hasRoomForNews)) continue;
        TimeLogger::Log(std::string("LevelMapBehaviour.Turn ") + event.name);
        co_yield run(event.name, [visit, &event] { return CommandDelegate(event.show(*visit)); });
        popupsSeen = budget.CountPopups();
    }
    const bool isIncomplete = wasElsewhere || attention.IsOver();
    if (isIncomplete && IsLatest(visit)) TryShowEvents(/*force=*/true);
}

// --- Occasions

LevelMapBehaviour& MapVisits::GetMap() const { return *GetComponent<LevelMapBehaviour>(); }

void MapVisits::Describe(Engine::Fields& fields) { AUTHORED(fields, worldButton); }

// The player can't drag to another page before the first offers and tutorials were shown. After that, more of them can appear
// whenever an event starts or ends.
void MapVisits::OnCreate() {
    gameNotEntered = DragDetector::SetActiveBlock(UiBlocker::GameNotEntered);
    worldButton->clicked.Add(*this, [this] {
        if (!GetMap().IsLocked()) WorldMapMenu::GetInstance()->CloseCityMap(Attention::Take());
    });
    DataFramework::Get<EventManager>()->corvexEventsUpdated.Add(*this, [this] { TryShowEvents(/*force=*/true); });
    DataFramework::Get<TriggerManager>()->GetMicroEventsManager().mapPageWanted.Add(*this, [] {
        if (const auto& bar = BottomUi::GetInstance()) bar->SelectElement(bar->GetIndex<PageMaps>(), /*time=*/0.5);
    });
}

// Offers, tutorials and gifts wait while the player is busy. Shows them as soon as the player has time.
void MapVisits::OnUpdate() {
    if (isGiftOverdue && DataFramework::Get<AWSCognitoLambda>()->HadSeenServerThisSession()) {
        isGiftOverdue = false;
        ScheduleLatecomers();   // shows the gift of the day, among others
    }
    TryShowEvents(/*force=*/false);   // only shows events that had to wait because the player was busy
    if (areLateEventsDue && CanShowEvents()) Show(MapOccasion::NewsOnMap);
}

void MapVisits::OnFocus(bool hasFocus) {
    if (hasFocus) TryShowEvents(/*force=*/true);
}

// During a visit, offers and tutorials open by themselves on the map, one after another. The visit lasts until the
// returned object is destroyed.
MapVisits::Visit MapVisits::Begin(MapOccasion occasion) {
    const auto visit = std::make_shared<MapVisit>(GetMap(), occasion);
    if (occasion != MapOccasion::LevelReturn) visit->YieldAttention();
    latestVisit = visit;
    if (occasion == MapOccasion::NewsOnMap) {
        areLateEventsDue = false;
    } else {
        areEventsDue = false;
    }
    return visit;
}

// Called once, when the map has been loaded after the start of the game. From now on, offers and tutorials can open by themselves.
void MapVisits::AfterFirstLoad() {
    TimeLogger::LogStart("LevelMapBehaviour.FirstLoad Start");
    PopupManager::GetInstance().InjectLevelMap(this);
    Commands::RunOn(ShowFirst(Begin(MapOccasion::GameStart), PopupManager::GetInstance().HoldTransition()),
                    PopupManager::GetInstance());
    GetMap().FollowPopups(true);
}

// Opens the curtain after the start of the game, and then shows the first offers and tutorials.
CommandEnumerator MapVisits::ShowFirst(Visit visit, CommandLibrary::Token sceneChange) {
    // The player can't drag to another page until this coroutine ends.
    const CommandLibrary::Token dragBlock = std::move(gameNotEntered);
    GetMap().ShowUI();
    DataFramework::Get<LeaderboardBehaviour>()->allowUpdate = true;
    DataFramework::Get<TriggerManager>()->RefreshAvailable();
    co_yield WithTimeout("TransitionOut",
                          [] { return CommandDelegate(PopupManager::GetInstance().WaitForTransitionOut()); });
    sceneChange = nullptr;
    co_yield Commands::WaitForFrames(1);
    co_yield ShowEvents(visit);
    TimeLogger::LogEnd("LevelMapBehaviour.FirstLoad End ");
}

// Returns true if the player is on the map and isn't busy, so that offers and tutorials can open by themselves.
bool MapVisits::CanShowEvents() const {
    return Attention::Ask() && !GetMap().IsLocked() && !IsVisited() &&
           DataFramework::Get<ScreenObserver>()->GetCurrentSceneName() == "MenuScene";
}

// If the player is busy or on another page, events stay due, and OnUpdate() tries again.
void MapVisits::TryShowEvents(bool force) {
    if (force) areEventsDue = true;
    if (areEventsDue && CanShowEvents()) Show(MapOccasion::MapReturn);
}

void MapVisits::Show(MapOccasion occasion) { Commands::RunOn(ShowEvents(Begin(occasion)), PopupManager::GetInstance()); }

// --- Called by popups

bool MapVisits::PlayCurrentLevel() { return GetComponent<LevelEntry>()->PlayCurrentLevel(); }
CommandLibrary::Token MapVisits::Lock() { return GetMap().Lock(); }
void MapVisits::ReloadCity() { WorldMapMenu::GetInstance()->ReloadCity(); }
void MapVisits::RefreshDog() { GetComponent<DogOnMap>()->Refresh(); }

bool MapVisits::IsMapPageSelected() const {
    const auto& bar = BottomUi::GetInstance();
    return bar && bar->IsSelected<PageMaps>();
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
