#include "game/maps/MapTurns.h"

#include <array>

#include "game/accounts/push/AWSSimpleNotification.h"
#include "game/events/BattlePassManager.h"
#include "game/events/EventsOnMap.h"
#include "game/events/LuckyStreakManager.h"
#include "game/events/TriggerManager.h"
#include "game/events/WelcomeWagonManager.h"
#include "game/events/tilesets/PopupTileSetSelection.h"
#include "game/foundation/commands/Commands.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/foundation/logging/TimeLogger.h"
#include "game/maps/Calm.h"
#include "game/maps/DogOnMap.h"
#include "game/maps/LevelEntry.h"
#include "game/maps/LevelMapBehaviour.h"
#include "game/maps/MapTutorials.h"
#include "game/maps/Patience.h"
#include "game/play/LeaveLevelTypeExtension.h"
#include "game/popups/framework/AutoPopupManager.h"
#include "game/popups/framework/GiveWay.h"
#include "game/popups/framework/PopupManager.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/tournaments/LeaderboardBehaviour.h"
#include "game/tournaments/mini/MiniTournamentManager.h"

namespace Corvex {

using CommandLibrary::CommandEnumerator;
using CommandLibrary::Commands;
using Popup::PopupManager;
using Condition = AutoPopupLogic::AutoPopupStartCondition;

namespace {

struct Turn {
    const char* name;
    std::array<int, 4> places;   // on each occasion; 0 where it has none
    CommandEnumerator (*show)(MapVisit& visit);
    Calm::CanWait canWait = nullptr;

    int GetPlace(MapOccasion occasion) const { return places[static_cast<std::size_t>(occasion)]; }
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

CommandEnumerator ClaimDog(MapVisit& visit) { return visit.map.GetComponent<DogOnMap>()->ClaimReachedDog(); }

CommandEnumerator ShowMiniTournament(MapVisit& visit) {
    const auto races = DataFramework::Get<MiniTournamentManager>();
    return visit.occasion == MapOccasion::LevelReturn ? races->ComeBack(visit.leaveType)
                                                      : races->CanMakeAvailable(visit.map.IsLevelMapReady());
}

CommandEnumerator ShowOffers(MapVisit& visit) {
    const auto triggers = DataFramework::Get<TriggerManager>();
    if (const auto end = LeaveLevelTypeExtension::ToEndgameState(visit.leaveType)) co_yield triggers->ShowAfterBackFromGame(*end);
    const ProgressStruct& progress = visit.progress;
    const auto* city = progress.isEOCLevel ? nullptr : visit.map.GetWorldSetting().GetCity();
    if (!progress.closedGateReached || !city) co_return;
    if (visit.map.GetWorldSetting().GetCollection().GateClaimable(*city, progress.closedGateReachedIndex)) co_return;
    co_yield triggers->ShowOnUnclaimableGateReached(progress.closedGateReachedIndex);
}

// One lesson, or else the request to send reminders, or else the popups that open by themselves.
CommandEnumerator ShowLessonOrPopups(MapVisit& visit) {
    const bool isStart = visit.occasion == MapOccasion::FirstLoad;
    if (visit.progress.hasGateProgress || visit.progress.newWorldUnlocked) co_return;
    const auto lesson = isStart ? MapTutorials::ChooseAtStart(visit.map)
                                : MapTutorials::ChooseAfter(visit.progress, visit.map, visit.hasRoomForNews);
    if (lesson) {
        visit.mayGoOn = false;
        if (!isStart) co_yield Commands::WaitForSeconds(0.5);
        co_yield MapTutorials::Run(lesson, visit);
        co_return;
    }
    const auto popups = PopupManager::GetInstance().GetAutoPopupManager();
    if (isStart) {
        co_yield popups->AutoPopupCommands(Condition::AfterAppStart);
    } else if (!GetPlayer().GetSettings().GetPushPermissionLevelReached()) {
        const auto level = visit.map.GetComponent<LevelEntry>()->levelIndex;
        if (level) DataFramework::Get<AWSSimpleNotification>()->RegisterAfterLevel({visit.map.GetCityId(), *level});
    } else if (visit.hasRoomForNews && (visit.leaveType == LeaveLevelType::Win || visit.leaveType == LeaveLevelType::Lose)) {
        co_yield popups->AutoPopupCommands(visit.leaveType == LeaveLevelType::Win ? Condition::AfterWin : Condition::AfterFail);
    }
}

//                         FirstLoad, LevelReturn, Later, TileSetReturn
constexpr Turn turns[] = {
    {"TilesetSelection",  { 1,  3, 0, 0}, Ask<&Zuzivaz::PopupTileSetSelection::ShowIfOffered>},
    {"LuckyStreak",       { 0,  4, 0, 0}, Ask<LuckyStreakManager, &LuckyStreakManager::CheckNewLuckyStreak>},
    {"WelcomeWagon",      { 2,  5, 1, 0}, ShowWelcomeWagon},
    {"Comeback",          { 3,  6, 2, 0}, Ask<&EventsOnMap::AttemptComeback>},
    {"DogChallenge",      { 4,  0, 0, 0}, ClaimDog},
    {"Tournaments",       { 5,  7, 0, 0}, Ask<LeaderboardBehaviour, &LeaderboardBehaviour::ShowPusWhenAllowed>, News::Tournaments},
    {"LessonOrPopups",    { 6, 13, 0, 0}, ShowLessonOrPopups},
    {"CityPass",          { 7, 11, 0, 0}, Ask<BattlePassManager, &BattlePassManager::CheckNewBattlePass>, News::CityPass},
    {"BeginPiggySale",    { 8, 14, 0, 0}, Ask<&EventsOnMap::BeginPiggySale>},
    {"PiggySale",         { 9, 15, 7, 0}, Ask<&EventsOnMap::CheckForPiggySale>, News::Always},
    {"StreakEvent",       {10,  1, 3, 1}, Ask<&EventsOnMap::TryShowStreakEvent>, News::Tower},
    {"SuperBooster",      {11,  2, 4, 2}, Ask<&EventsOnMap::TryShowSuperBoosterEvent>, News::SuperBooster},
    {"MiniTournament",    {12,  9, 6, 0}, ShowMiniTournament, News::Regatta},
    {"MicroEvents",       {13, 12, 0, 3}, ShowMicroEvents},
    {"Foreground",        {14,  8, 5, 0}, ShowForeground, News::Always},
    {"Offers",            { 0, 10, 0, 0}, ShowOffers, News::Always},
    {"Survey",            {15,  0, 0, 0}, Ask<&EventsOnMap::TryToShowSurvey>, News::Always},
    {"TuneLevels",        {16, 16, 0, 0}, Ask<&EventsOnMap::TuneLevels>},
};

std::vector<const Turn*> GetTurns(MapOccasion occasion) {
    std::vector<const Turn*> own;
    for (const Turn& turn : turns) {
        if (turn.GetPlace(occasion) > 0) own.push_back(&turn);
    }
    std::ranges::sort(own, {}, [occasion](const Turn* turn) { return turn->GetPlace(occasion); });
    return own;
}

}  // namespace

MapVisit::MapVisit(LevelMapBehaviour& map, MapOccasion occasion)
    : map(map), occasion(occasion), lock(map.Lock()), turns(map.GiveTurns(occasion == MapOccasion::TileSetReturn)),
      departures(map.GetComponent<LevelEntry>()->GetDepartures()) {}

bool MapVisit::HasLeft() const { return map.GetComponent<LevelEntry>()->GetDepartures() != departures; }

CommandEnumerator MapTurns::Take(std::shared_ptr<MapVisit> visit, TakeTurn take) {
    const Calm calm(visit->map);
    bool isMissed = false;
    for (const Turn* turn : GetTurns(visit->occasion)) {
        // What he has earned comes to him, but not over what he has opened himself.
        co_yield WithPatience("Quiet", [visit] {
            return Commands::WaitWhile([visit] { return !visit->HasLeft() && !visit->map.IsQuiet(); });
        });
        if (visit->HasLeft()) co_return;
        const bool isElsewhere = !visit->map.IsInView();   // a lesson has led him to another page
        isMissed |= isElsewhere;
        visit->hasRoomForNews = calm.HasRoomFor(News::Always);
        if (!calm.HasRoomFor(turn->canWait) || (isElsewhere && turn->canWait && turn->canWait())) continue;
        TimeLogger::Log(std::string("LevelMapBehaviour.Turn ") + turn->name);
        co_yield take(turn->name, [visit, turn] { return Popup::GiveWay(turn->show(*visit), [visit] { visit->lock = nullptr; }); });
    }
    if (isMissed) visit->map.TryShowEvents(true);
}

}  // namespace Corvex
