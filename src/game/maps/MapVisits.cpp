#include "game/maps/MapVisits.h"

#include <algorithm>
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

struct Turn {   // lets one feature, such as the offers, show something during a visit
    const char* name;
    CommandEnumerator (*show)(MapVisit& visit);
    bool (*canWait)() = nullptr;   // null if the popup must always open
};

template <class Manager, CommandEnumerator (Manager::*show)()>
CommandEnumerator Ask(MapVisit&) { return (*DataFramework::Get<Manager>().*show)(); }

template <CommandEnumerator (*show)()>
CommandEnumerator Ask(MapVisit&) { return show(); }

CommandEnumerator ShowWelcomeWagon(MapVisit&) { return DataFramework::Get<WelcomeWagonManager>()->TryTriggerWelcomeWagon(false); }

CommandEnumerator ShowForeground(MapVisit& visit) {
    return DataFramework::Get<TriggerManager>()->QueueForegroundTrigger(visit.occasion == MapOccasion::LevelReturn);
}

CommandEnumerator ShowMicroEvents(MapVisit&) {
    return DataFramework::Get<TriggerManager>()->GetMicroEventsManager().ShowPossibleCompleteGoals();
}

// The player can use the map while this function waits for the backend. If the answer comes after
// the timeout, OnUpdate() starts another attempt.
CommandEnumerator GiveGiftOfDay(MapVisit& visit) {
    const auto hasAnswered = [] { return DataFramework::Get<AWSCognitoLambda>()->HadSeenServerThisSession(); };
    if (visit.occasion == MapOccasion::Meanwhile && !hasAnswered()) co_return;
    const bool isAwaited = EventNews::IsComebackAwaited();
    if (isAwaited) visit.attention.ReleaseKept();
    co_yield EventNews::AttemptComeback();
    if (isAwaited) visit.attention.Keep(visit.map.Lock());
    visit.map.GetComponent<MapVisits>()->isGiftOverdue = !hasAnswered() &&
                                                         GetPlayer().GetProgress().GetEvent<WelcomeWeekSetting>().IsNewDay();
}

CommandEnumerator ClaimDog(MapVisit& visit) { return visit.map.GetComponent<DogOnMap>()->ClaimReachedDog(visit.attention); }

CommandEnumerator ShowMiniTournament(MapVisit& visit) {
    const auto races = DataFramework::Get<MiniTournamentManager>();
    return visit.occasion == MapOccasion::LevelReturn ? races->ComeBack(visit.leaveType)
                                                      : races->CanMakeAvailable(visit.map.IsLevelMapReady());
}

// Shows offers after a level, and at a closed gate. If the player has just reached the gate, only the offers for gates appear,
// because both kinds would be too many popups at once.
CommandEnumerator ShowOffers(MapVisit& visit) {
    const auto triggers = DataFramework::Get<TriggerManager>();
    const ProgressStruct& progress = visit.progress;
    const auto end = LeaveLevelTypeExtension::ToEndgameState(visit.leaveType);
    if (end && !progress.closedGateReachedJustNow) co_yield triggers->ShowAfterBackFromGame(*end);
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
    if (const auto lessons = DueTutorials::GetDue(visit); !lessons.empty()) {
        if (visit.occasion == MapOccasion::LevelReturn) co_yield Commands::WaitForSeconds(0.5);
        visit.attention.ReleaseKept();
        const bool hasBegun = std::ranges::any_of(lessons, [&](const auto& start) { return start(visit.map, visit.attention); });
        if (hasBegun) co_yield Commands::WaitWhile([] { return FTUEManager::GetInstance()->IsRunning(); });
        visit.attention.Keep(visit.map.Lock());
        visit.mayOpenNextLevel &= !hasBegun;
        if (hasBegun) co_return;
    }
    if (visit.occasion == MapOccasion::Meanwhile) co_return;
    const auto popups = PopupManager::GetInstance().GetAutoPopupManager();
    if (visit.occasion == MapOccasion::FirstLoad) {
        co_yield popups->AutoPopupCommands(Condition::AfterAppStart);
    } else if (!GetPlayer().GetSettings().GetPushPermissionLevelReached()) {
        const auto level = visit.map.GetComponent<LevelEntry>()->levelIndex;
        if (level) DataFramework::Get<AWSSimpleNotification>()->RegisterAfterLevel({visit.map.GetCityId(), *level});
    } else if (visit.hasRoomForNews && !visit.progress.closedGateReachedJustNow) {
        if (visit.leaveType == LeaveLevelType::Win) co_yield popups->AutoPopupCommands(Condition::AfterWin);
        if (visit.leaveType == LeaveLevelType::Lose) co_yield popups->AutoPopupCommands(Condition::AfterFail);
    }
}

constexpr Turn lateGifts = {"LateGifts", Ask<&EventNews::ShowLateGifts>};
constexpr Turn tileSetSelection = {"TilesetSelection", Ask<&Zuzivaz::PopupTileSetSelection::ShowIfOffered>};
constexpr Turn luckyStreak = {"LuckyStreak", Ask<LuckyStreakManager, &LuckyStreakManager::CheckNewLuckyStreak>};
constexpr Turn welcomeWagon = {"WelcomeWagon", ShowWelcomeWagon};
constexpr Turn giftOfDay = {"Comeback", GiveGiftOfDay};
constexpr Turn dogChallenge = {"DogChallenge", ClaimDog};
constexpr Turn tournaments = {"Tournaments", Ask<LeaderboardBehaviour, &LeaderboardBehaviour::ShowPusWhenAllowed>, CanWait::Always};
constexpr Turn lessonOrPopups = {"LessonOrPopups", ShowLessonOrPopups};
constexpr Turn cityPass = {"CityPass", Ask<BattlePassManager, &BattlePassManager::CheckNewBattlePass>, CanWait::CityPass};
constexpr Turn beginPiggySale = {"BeginPiggySale", Ask<&EventNews::BeginPiggySale>};
constexpr Turn piggySale = {"PiggySale", Ask<&EventNews::CheckForPiggySale>, CanWait::Always};
constexpr Turn streakEvent = {"StreakEvent", Ask<&EventNews::TryShowStreakEvent>, CanWait::Lighthouse};
constexpr Turn superBooster = {"SuperBooster", Ask<&EventNews::TryShowSuperBoosterEvent>, CanWait::SuperBooster};
constexpr Turn miniTournament = {"MiniTournament", ShowMiniTournament, CanWait::Regatta};
constexpr Turn microEvents = {"MicroEvents", ShowMicroEvents};
constexpr Turn foreground = {"Foreground", ShowForeground, CanWait::Always};
constexpr Turn offers = {"Offers", ShowOffers, CanWait::Always};
constexpr Turn survey = {"Survey", Ask<&EventNews::TryToShowSurvey>, CanWait::Always};
constexpr Turn tuneLevels = {"TuneLevels", Ask<&EventNews::TuneLevels>};

// --- Order of turns

constexpr Turn firstLoad[] = {
    tileSetSelection, lateGifts, welcomeWagon, giftOfDay, dogChallenge, tournaments, lessonOrPopups, cityPass, beginPiggySale,
    piggySale, streakEvent, superBooster, miniTournament, microEvents, foreground, survey, tuneLevels,
};
constexpr Turn levelReturn[] = {
    lateGifts, streakEvent, superBooster, tileSetSelection, luckyStreak, welcomeWagon, giftOfDay, tournaments, foreground,
    miniTournament, offers, cityPass, microEvents, lessonOrPopups, beginPiggySale, piggySale, tuneLevels,
};
constexpr Turn later[] = {lateGifts, welcomeWagon, giftOfDay, streakEvent, superBooster, foreground, miniTournament, piggySale};
constexpr Turn tileSetReturn[] = {streakEvent, superBooster, microEvents};
constexpr Turn meanwhile[] = {giftOfDay, tournaments, lessonOrPopups};

std::span<const Turn> GetTurns(MapOccasion occasion) {
    switch (occasion) {
        case MapOccasion::FirstLoad: return firstLoad;
        case MapOccasion::LevelReturn: return levelReturn;
        case MapOccasion::Later: return later;
        case MapOccasion::TileSetReturn: return tileSetReturn;
        case MapOccasion::Meanwhile: return meanwhile;
    }
    return {};
}

}  // namespace

void MapVisit::YieldAttention() {
    attention = Attention::Ask();
    attention.Keep(map.Lock());
}

// Lets features such as offers open their popups, one after another. They may have to wait for pictures or for the backend. If no
// popup opens within a second, the map is unlocked, and the rest follows while the player uses the map.
CommandDelegate MapVisits::RunTurns(Visit visit, TakeTurn take) {
    const auto patiently = [](const char* name, CommandLibrary::CommandFactory show) {
        return WithTimeout(name, std::move(show));
    };
    const Attention attention = visit->attention;
    return Popup::ReleaseMapWhileWaiting(TakeTurns(std::move(visit), take ? std::move(take) : patiently), attention);
}

CommandEnumerator MapVisits::TakeTurns(Visit visit, TakeTurn take) {
    const Attention& attention = visit->attention;
    const PopupBudget budget(visit->occasion == MapOccasion::Meanwhile ? popupsSeen : 0);
    bool isMissed = false;
    for (const Turn& turn : GetTurns(visit->occasion)) {
        // Wait until the player has closed the popup that they have opened.
        co_yield WithTimeout("Quiet", [attention] {
            return Commands::WaitWhile([attention] { return !attention.IsOver() && !PopupManager::GetInstance().IsIdle(); });
        });
        if (attention.IsOver()) break;
        const bool isElsewhere = !IsInView();   // a tutorial may have opened another page
        isMissed |= isElsewhere;
        visit->hasRoomForNews = budget.HasRoomFor(CanWait::Always);
        if (!budget.HasRoomFor(turn.canWait) || (isElsewhere && turn.canWait && turn.canWait())) continue;
        TimeLogger::Log(std::string("LevelMapBehaviour.Turn ") + turn.name);
        co_yield take(turn.name, [visit, &turn] { return CommandDelegate(turn.show(*visit)); });
        popupsSeen = budget.CountPopups();
    }
    if ((isMissed || attention.IsOver()) && IsLatest(visit)) TryShowEvents(true);
}

// --- Occasions

LevelMapBehaviour& MapVisits::GetMap() const { return *GetComponent<LevelMapBehaviour>(); }

void MapVisits::Describe(Engine::Fields& fields) { AUTHORED(fields, worldButton); }

void MapVisits::OnCreate() {
    gameNotEntered = DragDetector::SetActiveBlock(UiBlocker::GameNotEntered);
    worldButton->clicked.Add(*this, [this] {
        if (!GetMap().IsLocked()) WorldMapMenu::GetInstance()->CloseCityMap(Attention::Take());
    });
    DataFramework::Get<EventManager>()->corvexEventsUpdated.Add(*this, [this] { TryShowEvents(true); });
    DataFramework::Get<TriggerManager>()->GetMicroEventsManager().mapPageWanted.Add(*this, [] {
        if (const auto& bar = BottomUi::GetInstance()) bar->SelectElement(bar->GetIndex<PageMaps>(), 0.5);
    });
}

void MapVisits::OnUpdate() {
    if (isGiftOverdue && DataFramework::Get<AWSCognitoLambda>()->HadSeenServerThisSession()) {
        isGiftOverdue = false;
        ScheduleLatecomers();
    }
    TryShowEvents(false);
    if (areLatecomersDue && CanShowEvents()) Show(MapOccasion::Meanwhile);
}

void MapVisits::OnFocus(bool hasFocus) {
    if (hasFocus) TryShowEvents(true);
}

MapVisits::Visit MapVisits::Begin(MapOccasion occasion) {
    const auto visit = std::make_shared<MapVisit>(GetMap(), occasion);
    if (occasion != MapOccasion::LevelReturn) visit->YieldAttention();
    last = visit;
    (occasion == MapOccasion::Meanwhile ? areLatecomersDue : areEventsDue) = false;
    return visit;
}

void MapVisits::AfterFirstLoad() {
    TimeLogger::LogStart("LevelMapBehaviour.FirstLoad Start");
    PopupManager::GetInstance().InjectLevelMap(this);
    Commands::RunOn(ShowFirst(Begin(MapOccasion::FirstLoad), PopupManager::GetInstance().HoldTransition()),
                    PopupManager::GetInstance());
    GetMap().FollowPopups(true);
}

CommandEnumerator MapVisits::ShowFirst(Visit visit, CommandLibrary::Token transition) {
    const CommandLibrary::Token notEntered = std::exchange(gameNotEntered, nullptr);
    GetMap().ShowUI();
    DataFramework::Get<LeaderboardBehaviour>()->allowUpdate = true;
    DataFramework::Get<TriggerManager>()->RefreshAvailable();
    co_yield WithTimeout("TransitionOut",
                          [] { return CommandDelegate(PopupManager::GetInstance().WaitForTransitionOut()); });
    transition = nullptr;
    co_yield Commands::WaitForFrames(1);
    co_yield RunTurns(visit);
    TimeLogger::LogEnd("LevelMapBehaviour.FirstLoad End ");
}

bool MapVisits::CanShowEvents() const {
    return Attention::Ask() && !GetMap().IsLocked() && !IsVisited() &&
           DataFramework::Get<ScreenObserver>()->GetCurrentSceneName() == "MenuScene";
}

// If the player is busy or on another page, events stay due, and OnUpdate() tries again.
void MapVisits::TryShowEvents(bool force) {
    areEventsDue |= force;
    if (areEventsDue && CanShowEvents()) Show(MapOccasion::Later);
}

void MapVisits::Show(MapOccasion occasion) { Commands::RunOn(RunTurns(Begin(occasion)), PopupManager::GetInstance()); }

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
    const auto visit = last.lock();
    return visit && visit->occasion == MapOccasion::TileSetReturn && bar->IsSelected<PageEvents>();
}

}  // namespace Corvex
