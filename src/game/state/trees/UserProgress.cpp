#include "game/state/trees/UserProgress.h"

#include <algorithm>

#include "engine/core/Barrier.h"
#include "engine/core/Enum.h"
#include "game/board/content/LevelContext.h"
#include "game/board/content/LevelData.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/foundation/extensions/LocalNow.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/state/events/BattlePassSetting.h"
#include "game/state/events/BoosterSaleSetting.h"
#include "game/state/events/BoostersQuickSalesSetting.h"
#include "game/state/events/ComebackSetting.h"
#include "game/state/events/DogChallengeSetting.h"
#include "game/state/events/LateGifts.h"
#include "game/state/events/LuckyStreakSetting.h"
#include "game/state/events/LuckyWheelSetting.h"
#include "game/state/events/MiniTournamentSetting.h"
#include "game/state/events/OnboardingPhase2ABTestSetting.h"
#include "game/state/events/PLBAdsSetting.h"
#include "game/state/events/PiggySaleSetting.h"
#include "game/state/events/PlainEventSettings.h"
#include "game/state/events/ShortLevelABTestSetting.h"
#include "game/state/events/StreakEventSetting.h"
#include "game/state/events/SuperBoosterSetting.h"
#include "game/state/events/SurveySetting.h"
#include "game/state/events/ThemeSetting.h"
#include "game/state/events/TileSetEventSetting.h"
#include "game/state/events/WelcomeWeekSetting.h"
#include "game/state/liveops/MicroEventsSetting.h"
#include "game/state/ports/ITournaments.h"
#include "game/tutorials/FTUEManager.h"
#include "game/words/GoodKind.h"

namespace Corvex {

using Extension::DateTimeExtension;
using Zuzivaz::BoostTypes;
using Zuzivaz::EOCLevelContext;
using Zuzivaz::LevelContext;
using Zuzivaz::LevelData;
using Zuzivaz::SpecialType;
using Zuzivaz::TileSetLevelContext;

class PossibleMatchFTUE;

namespace {

using Events = std::vector<std::unique_ptr<EventSetting>>;

// Creates one setting of each type.
template <class... Event>
Events Make(UserProgress& progress) {
    Events events;
    (events.push_back(std::make_unique<Event>(progress)), ...);
    return events;
}

// The game has events that only run for some time, for example the city pass (BattlePass). Creates an object for each of them,
// which saves how far the player is in this event. When something happens in the game, the events react to it in this order.
//
// To add an event, insert it anywhere: saved games find it by its name. Also add it to CorvexEvent.cpp.
Events MakeEvents(UserProgress& progress) {
    return Make<BattlePassSetting, LuckyStreakSetting, ComebackSetting, DogChallengeSetting, ThemeSetting, LuckyWheelSetting,
                WelcomeWeekSetting, BoosterSaleSetting, PiggySaleSetting, PLBAdsSetting, DifficultyParamsSetting, SurveySetting,
                LevelDifficultyABTestSetting, ShortLevelABTestSetting, StreakEventSetting, SuperBoosterSetting,
                BoostersQuickSalesSetting, MiniTournamentSetting>(progress);
}

}  // namespace

// Lists what the game saves about the player's progress, for example their furthest level and the tutorials that they have played.
// Values in AddSettings() are only saved on this phone. Values in AddSyncedSettings() are also sent to the backend, so that the
// player has them on other phones, too.
//
// Don't change the order or the names of these values, because existing saved games contain them.
UserProgress::UserProgress()
    : tileSetEvent(std::make_unique<TileSetEventSetting>()),
      onboardingPhase2(std::make_unique<OnboardingPhase2ABTestSetting>(*this)), events(MakeEvents(*this)),
      lateGifts(std::make_unique<LateGifts>()) {
    AddSyncedSettings(maxWorld, maxLevel, tileSetsLevelReached);
    AddSyncedSetting(worlds, "worlds");   // some values have another name in the data for the backend, such as this one
    AddSyncedSettings(eocWorld, boughtPictures, boughtFrames, playedFTUEs, oneTimePopupsSeen, tileSets, *tileSetEvent,
                      dailyChallenges);
    AddSettings(nextChallengeAt, nextTileSetEventsAt);
    AddSyncedSetting(levelsWonWithBombBoost, "levelsWonWithBomb");
    AddSyncedSetting(levelsWonWithBunnyBoost, "levelsWonWithBunny");
    AddSyncedSetting(levelsWonWithComboBoost, "levelsWonWithCombo");
    AddSyncedSettings(*onboardingPhase2, maxEngagedLevel);
    AddSetting(syncedProgressVersion);
    for (const auto& event : events) AddSyncedSetting(*event);
    AddSyncedSettings(deeplink, lastRewardedAdTimestamp, watchedAds, awaitingAccountDeletionConfirmation, spinStarsCollected,
                      spinUnlockable, luckyStreakLevel);
    AddSettings(tempLuckyStreakToLose, luckyStreakLastSeenLevel);
    AddSyncedSettings(tileSetCollections, ownedTileSets, meQuestRepeatCount, ccpaOpt, lastCatalogPurgeVersion,
                      lastSuperBoosterType, maxEngagedWorld, maxEngagedIndex, *lateGifts);
}

UserProgress::~UserProgress() = default;

GameConfigurationWrapper& UserProgress::GetConfiguration() const {
    return *DataFramework::Get<GameConfigBehaviour>()->GetGameConfiguration();
}

// Finds the setting of an event by its C++ type. Throws if MakeEvents() doesn't create it.
EventSetting& UserProgress::GetEvent(const std::type_info& type) {
    for (const auto& event : events) {
        EventSetting& setting = *event;
        if (typeid(setting) == type) return setting;
    }
    throw std::logic_error(fmt::format("{} is missing from the events of UserProgress", type.name()));
}

int UserProgress::GetCurrentLevelIndex() const { return GetConfiguration().GetAbsoluteLevelIndex(GetMax()); }

const ContentContainer::City* UserProgress::GetMaxCity() const {
    const auto* city = GetConfiguration().GetCity(GetMaxWorld());
    return city && GetMaxLevel() < city->levelCount ? city : nullptr;
}

void UserProgress::RenumberCity(int by) {
    SetMaxWorld(GetMaxWorld() + by);
    if (maxEngagedWorld.GetValue() > 0) maxEngagedWorld.SetValue(maxEngagedWorld.GetValue() + by);
}

// For the debug menu. The player is at this level after the next start.
void UserProgress::SetMaxEngagedLevel(int level) {
    SetMaxEngagedLevel(level, GetConfiguration().GetWorldLevelIndex(level - 1));
}

// The game saves the furthest level that the player has ever started. Called when they start a level. Changes nothing if they have
// started a later one before.
//
// `levelNumber` counts the levels of all cities. `place` is the same level as a city and an index. Both are saved, because the
// number stands for another level if the cities of the game change.
void UserProgress::SetMaxEngagedLevel(int levelNumber, WorldLevelIndex place) {
    const WorldLevelIndex furthestPlace = std::max(place, GetFurthestStarted());   // depends on the old number, so read it first
    maxEngagedLevel.SetValue(std::max(levelNumber, GetMaxEngagedLevel()));
    maxEngagedWorld.SetValue(furthestPlace.worldIndex);
    maxEngagedIndex.SetValue(furthestPlace.levelIndex);
}

// Older versions only saved the level's number, so the position has to be calculated. The first level is always {0, 0},
// even if the configuration now starts with another city.
WorldLevelIndex UserProgress::GetFurthestStarted() const {
    const WorldLevelIndex place = {maxEngagedWorld.GetValue(), maxEngagedIndex.GetValue()};
    const bool isOnlyNumber = place.IsFirstLevel() && GetLevelIndex() > 0;
    return isOnlyNumber ? GetConfiguration().GetWorldLevelIndex(GetLevelIndex()) : place;
}

std::vector<WorldSetting*> UserProgress::GetAllWorlds() {
    std::vector<WorldSetting*> all;
    for (auto& world : worlds) all.push_back(&world);
    all.push_back(&eocWorld);   // the Lantern Festival, which players reach at the end of the content (EOC)
    return all;
}

// Returns the last unlocked city, or the Lantern Festival if the player has finished the last city.
WorldSetting& UserProgress::GetCurrentWorld() {
    if (eocWorld.GetUnlocked()) return eocWorld;
    int lastUnlocked = 0;
    for (const auto* city : GetConfiguration().GetCities(/*releasedContentOnly=*/true)) {
        if (GetWorld(city->cityId).GetUnlocked()) lastUnlocked = city->cityId;
    }
    return GetWorld(lastUnlocked);
}

int UserProgress::GetStarCount() {
    int count = 0;
    for (auto* world : GetAllWorlds()) count += world->GetWorldStarCount();
    return count;
}

int UserProgress::GetCollectablesCount() {
    int count = 0;
    for (auto* world : GetAllWorlds()) count += world->GetCollectablesCount();
    return count;
}

// Players get points for a tournament by winning levels. Returns the sum of all levels. `eventId` identifies the tournament.
//
// There can be hundreds of levels. So callers that need the points often can set `fromCache`, which returns the last result.
int UserProgress::GetTournamentScore(TournamentTypes type, int eventId, bool fromCache) {
    const auto cached = cachedTournamentScores.find(eventId);   // tournaments of different types never have the same ID
    if (fromCache && cached != cachedTournamentScores.end()) return cached->second;
    int score = 0;
    for (auto* world : GetAllWorlds()) score += world->GetWorldTournamentScore(type, eventId);
    cachedTournamentScores[eventId] = score;
    return score;
}

// Counts an advertisement that the player has watched for a reward. Returns the number of these advertisements today.
int UserProgress::CountRewardedAd() {
    const std::int64_t today = DateTimeExtension::ToUnixMS(std::chrono::floor<std::chrono::days>(Extension::GetLocalNow()));
    const bool isFirstToday = today != lastRewardedAdTimestamp.GetValue();
    if (isFirstToday) {
        watchedAds.SetValue(0);
        lastRewardedAdTimestamp.SetValue(today);
    }
    watchedAds.SetValue(watchedAds.GetValue() + 1);
    return watchedAds.GetValue();
}

std::vector<std::string> UserProgress::GetOwnedTileSets() const {
    std::vector<std::string> ownedIds;
    for (const auto& [id, tileSet] : tileSets) {
        if (tileSet.GetOwned()) ownedIds.push_back(id);
    }
    return ownedIds;
}

void UserProgress::ConvertOldSettings() {
    GetEvent<LuckyStreakSetting>().ConvertOldSettings({luckyStreakLevel, tempLuckyStreakToLose, luckyStreakLastSeenLevel});
    ConvertTileSetCollections();
}

// Players unlock a tile set by collecting its pieces. Older versions could save several counts for the same tile set, in
// `tileSetCollections`. Adds them up.
void UserProgress::ConvertTileSetCollections() {
    std::map<int, int> piecesByTileSet;
    for (const auto& collection : tileSetCollections) {
        if (collection.IsAssigned()) piecesByTileSet[collection.GetTileSetId()] += collection.GetCollectedCount();
    }
    for (const auto& [id, pieces] : piecesByTileSet) {
        TileSetSetting& tileSet = GetTileSet(id);
        if (tileSet.GetCount() < pieces) tileSet.SetCount(pieces);
        const auto* record = GetConfiguration().GetTileSet(id);   // null if the tile set is missing from the configuration
        const bool isComplete = record && record->GetGoal() > 0 && tileSet.GetCount() >= record->GetGoal();
        if (isComplete) tileSet.SetOwned(true);
    }
}

// --- Levels

// If an event throws, the error is logged, and the other events still handle the level.
void UserProgress::HandleLevelStart(const LevelContext& context, const LevelData& level) {
    if (dynamic_cast<const TileSetLevelContext*>(&context)) tileSetEvent->CountLevel();
    for (const auto& event : events) Engine::Guard([&] { event->HandleLevelStart(context, level); }, event->GetName());
}

// Called when the player has won or lost a level. Counts the win for the Lantern Festival (EOC) and for small tasks, and notifies
// all events.
void UserProgress::HandleLevelQuit(LeaveLevelType leaveType, const LevelContext& context, const LevelData& level) {
    if (leaveType == LeaveLevelType::Win) {
        const auto* festivalLevel = dynamic_cast<const EOCLevelContext*>(&context);
        const auto isFestivalRunning = [&] {   // a new festival may have started during the level
            const ITournament& festival = DataFramework::Get<ITournaments>()->GetTournament(TournamentTypes::UserEOC);
            return festivalLevel->tournamentId == festival.GetIdOfSavedScores();
        };
        if (festivalLevel && isFestivalRunning()) {
            Setting<int>& nextLevel = eocWorld.GetEOCLevelIndex();
            Setting<int>& wonLevels = eocWorld.GetEOCWonLevels();   // only for analytics
            nextLevel.SetValue(nextLevel.GetValue() + 1);
            wonLevels.SetValue(wonLevels.GetValue() + 1);
        }
        MicroEventSetting::ProgressFor({MicroEvent::Goal::WinLevels, MicroEvent::Goal::WinLevelsWithoutLosing});
    } else {
        MicroEventSetting::UpdateOnLevelLost();
    }
    for (const auto& event : events) Engine::Guard([&] { event->HandleLevelQuit(leaveType, context, level); }, event->GetName());
}

// In a level, a counter can show the player how many matches are possible. A tutorial introduces it at a certain level. Returns
// true if this level shows the counter.
bool UserProgress::IsPossibleMatchActive(const LevelData& level) const {
    const FTUEManager& tutorials = *FTUEManager::GetInstance();
    const WorldLevelIndex index = level.worldLevelIndex;
    const bool hasPlayedTutorial = HasPlayed("PossibleMatchFTUE");
    // The levels of this event can come at any time, so it doesn't matter which levels the player has reached.
    const bool isTileSetEvent = level.levelContext == typeid(TileSetLevelContext);
    if (isTileSetEvent) return hasPlayedTutorial;

    const bool isTutorialLevel = tutorials.IsLevelOf<PossibleMatchFTUE>(index);
    const bool isAfterTutorial = tutorials.IsAfterLevelOf<PossibleMatchFTUE>(index);
    const bool isFestivalLevel = level.levelContext == typeid(EOCLevelContext);   // the Lantern Festival comes after all cities
    const bool isBeforeTutorial = !isTutorialLevel && !isAfterTutorial && !isFestivalLevel;
    if (isBeforeTutorial) return false;

    if (isTutorialLevel || hasPlayedTutorial) return true;
    // The player has missed the tutorial. They see the counter nevertheless, but not while another tutorial explains something.
    return !tutorials.IsLevelOfAnyTutorial(index);
}

// --- Tutorials

std::set<std::string> UserProgress::GetPlayedFTUEs() const {
    const auto& played = playedFTUEs.GetList();
    return {played.begin(), played.end()};
}

void UserProgress::SetPlayedFTUEs(const std::set<std::string>& played) {
    playedFTUEs.SetFromList({played.begin(), played.end()});
}

bool UserProgress::HasPlayed(const std::string& tutorial) const {
    return std::ranges::find(playedFTUEs.GetList(), tutorial) != playedFTUEs.GetList().end();
}

void UserProgress::SetPlayed(const std::string& tutorial, bool played) {
    auto playedTutorials = GetPlayedFTUEs();
    if (played) {
        playedTutorials.insert(tutorial);
    } else {
        playedTutorials.erase(tutorial);
    }
    SetPlayedFTUEs(playedTutorials);
}

bool UserProgress::HasPlayedPowerUpFTUE(SpecialType type) const {
    const GoodKind* kind = GoodKind::Find(type);
    return kind && HasPlayed(std::string(kind->lesson));
}

// The highlight booster has two tutorials. Players who started after undo was added to the game see HighlightPrelevelBoostFTUE.
bool UserProgress::HasPlayedBoostFTUE(BoostTypes type) const {
    const GoodKind* kind = GoodKind::Find(type);
    return (kind && HasPlayed(std::string(kind->lesson))) ||
           (type == BoostTypes::HighlightPlayableTiles && HasPlayed("HighlightPrelevelBoostFTUE"));
}

void UserProgress::SetContinueFTUEPlayedSetting(SpecialType type, bool played) {
    SetPlayed("ContinueFTUE" + Engine::ToName(type), played);
}
void UserProgress::SetRewardedFTUEPlayedSetting(RewardedVideoType type, bool played) {
    SetPlayed("RewardedVideoFTUE" + Engine::ToName(type), played);
}

// Marks all tutorials up to this level as played, for players who didn't come here by playing the levels.
void UserProgress::SetFTUEsToDone(int worldIndex, int levelIndex) {
    auto played = GetPlayedFTUEs();
    for (auto& [tutorialLevel, tutorials] : FTUEManager::GetInstance()->GetData().GetFtueDict()) {
        if (tutorialLevel <= WorldLevelIndex{worldIndex, levelIndex}) played.insert(tutorials.begin(), tutorials.end());
    }
    SetPlayedFTUEs(played);
}

bool UserProgress::AlreadySeenOneTimePopup(const std::string& id) const {
    return std::ranges::find(GetOneTimePopupsSeen(), id) != GetOneTimePopupsSeen().end();
}

// --- Boosters

// Some boosters also make the board easier, until the player has won a certain number of levels with them. Returns how many levels
// they have won with this booster, or null if it isn't one of these.
Setting<int>* UserProgress::FindBoostCounter(BoostTypes type) {
    switch (type) {
        case BoostTypes::ScoreMultiplier: return &levelsWonWithComboBoost;
        case BoostTypes::TwoAdditionalBombs: return &levelsWonWithBombBoost;
        case BoostTypes::Bunny: return &levelsWonWithBunnyBoost;
        default: return nullptr;
    }
}

int UserProgress::GetLevelsWonWithBoost(BoostTypes type) {
    const Setting<int>* counter = FindBoostCounter(type);
    return counter ? counter->GetValue() : 0;
}

void UserProgress::SetLevelsWonWithBoost(BoostTypes type, int value) {
    if (Setting<int>* counter = FindBoostCounter(type)) counter->SetValue(value);
}

}  // namespace Corvex
