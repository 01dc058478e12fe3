#include "game/play/controller/LevelTracking.h"

#include <algorithm>

#include "engine/core/Barrier.h"
#include "game/analytics/hub/AnalyticsDataDispatcher.h"
#include "game/analytics/records/AnalyticsLevelData.h"
#include "game/board/content/LevelContext.h"
#include "game/board/content/LevelData.h"
#include "game/board/model/GameModel.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/config/GameConfigurationWrapper.h"
#include "game/events/Challenges.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/play/GameController.h"
#include "game/play/controller/LevelEnd.h"
#include "game/play/controller/SeedChoice.h"
#include "game/state/events/LuckyStreakSetting.h"
#include "game/state/events/PlainEventSettings.h"
#include "game/state/events/SuperBoosterSetting.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserConsumables.h"
#include "game/state/trees/UserNonPersistent.h"
#include "game/state/trees/UserProgress.h"
#include "game/state/trees/UserSettings.h"
#include "game/tournaments/LeaderboardBehaviour.h"
#include "game/tutorials/FTUEManager.h"

namespace Corvex::AnalyticsDataDispatching {
namespace {

using namespace Zuzivaz;

LevelSetting& GetRecord(const GameController& controller) {
    return GetPlayer().GetProgress().GetLevel(controller.GetCurrentLevel()->worldLevelIndex);
}

// A bucket contains seeds with similar win chances. Returns the index of the seed's bucket, or -1 if there is none.
int FindBucket(const SeedIntervals& intervals, const Seed& seed) {
    const auto found = std::ranges::find_if(intervals.intervals, [&](const SeedInterval& interval) {
        return std::ranges::find(interval.seeds, seed.seed, &Seed::seed) != interval.seeds.end();
    });
    return found == intervals.intervals.end() ? -1 : static_cast<int>(found - intervals.intervals.begin());
}

// Returns an empty value if no match is possible, so that nothing is reported.
std::optional<int> CountMatches(const GameModel& model) {
    const auto tiles = model.GetFaceLookupTable().AllPlayableMatchingTilesWithMatches();
    return tiles.empty() ? std::nullopt : std::optional(static_cast<int>(tiles.size()));
}

// Whether the player already has every souvenir that this level can give. Levels outside the known cities give none.
bool HasAllSouvenirs(const GameController& controller) {
    const WorldLevelIndex index = controller.GetCurrentLevel()->worldLevelIndex;
    WorldSetting& world = GetPlayer().GetProgress().GetWorld(index.worldIndex);
    const auto* city = world.GetCity();
    return !city || std::ranges::all_of(city->GetAcquirableCollectablesForLevel(index.levelIndex), [&](int souvenir) {
        return world.GetCollection().GetCollectables()[souvenir].GetClaimed();
    });
}

// Adds which boosters are used in this level, and how long the player can still use boosters without limit.
void DescribeBoosters(AnalyticsLevelData& data, const GameModel& model) {
    const auto isUsed = [&](BoostTypes type) { return std::ranges::find(model.GetBoosters(), type) != model.GetBoosters().end(); };
    const auto toSecondsLeft = [](double seconds) { return static_cast<float>(std::max(seconds, 0.0)); };
    const UserConsumables& goods = GetPlayer().GetConsumables();
    data.SetUsedBombBoost(isUsed(BoostTypes::TwoAdditionalBombs))
        .SetUsedScoreBoost(isUsed(BoostTypes::ScoreMultiplier))
        .SetUsedHighlightBoost(isUsed(BoostTypes::HighlightPlayableTiles))
        .SetUsedBunnyBoost(isUsed(BoostTypes::Bunny))
        .SetUnlimitedBomb(toSecondsLeft(goods.GetUnlimitedBoostBombTimeLeft()))
        .SetUnlimitedScore(toSecondsLeft(goods.GetUnlimitedBoostScoreTimeLeft()))
        .SetUnlimitedBunny(toSecondsLeft(goods.GetUnlimitedBoostBunnyTimeLeft()))
        .SetUnlimitedHighlight(toSecondsLeft(goods.GetUnlimitedBoostHighlightLeft()));
}

// Adds how much the player still has to do to win the level, and how many matches they have made.
void DescribeGoals(AnalyticsLevelData& data, const GameModel& model) {
    data.SetMatchGoalTilesLeft(model.GetMatchGoalTilesLeft())
        .SetTeddyGoalTiles(model.GetTeddyGoalTilesLeft())
        .SetGoldGoalTiles(model.GetGoldGoalTilesLeft())
        .SetTrunksLeft(model.GetTrunksLeft())
        .SetMatchesDone(model.GetMatchesDone());
}

// Adds data that only exist for the levels of a city.
void DescribeLevelOfCity(AnalyticsLevelData& data, const GameController& controller) {
    // The hashes change when a new version of the game changes the level.
    const auto [hash, hashWithoutScore] = controller.GetCurrentLevel()->GetHashes();
    data.SetHasAllItems(HasAllSouvenirs(controller))
        .SetHash(hash)
        .SetNoScoreHash(hashWithoutScore)
        .SetSelectedTileSetId(GetPlayer().GetSettings().GetSelectedTileSetId());
}

WorldSetting& GetSelectedWorld() {
    UserDataBehaviour& userData = GetPlayer();
    return userData.GetProgress().GetWorld(userData.GetNonPersistent().GetSelectedWorldId());
}

// A level gets easier when the player has retried it often enough. SeedChoice counts the retries in the city that is open on the
// map, even if the level belongs to another city. So analytics gets the same number.
int GetRetries(const LevelData& level) {
    return GetSelectedWorld().GetLevels()[level.worldLevelIndex.levelIndex].GetRetries();
}

// Returns how much is added to the player's chance to win this level. Hard levels ignore it. While a certain event is running, its
// value replaces the level's own one.
float GetNormalLevelModifier(const LevelData& level) {
    const auto* event = GetPlayer().GetProgress().GetEvent<DifficultyParamsSetting>().GetCurrentConfig();
    return event ? event->normalLevelModifier : level.normalLevelDifficultyModifier;
}

// Adds the player's record in this level.
void DescribeRecord(AnalyticsLevelData& data, LevelSetting& record) {
    data.SetStarred(record.GetStarCount())
        .SetLosses(record.GetLoses())
        .SetWorldStarCount(GetSelectedWorld().GetWorldStarCount());
}

// Returns how many stars the player has won in addition to those that they already had in this level. The result is empty if they
// have lost or quit, because `progress` is null then.
std::optional<int> CountNewStars(const ProgressStruct* progress) {
    if (!progress) return {};
    return std::max(progress->starCountNew - progress->starCountOld, 0);
}

// Adds the IDs of the tournaments that the player can take part in.
void DescribeTournaments(AnalyticsLevelData& data) {
    using SetId = AnalyticsLevelData& (AnalyticsLevelData::*)(std::optional<int>);
    constexpr std::pair<TournamentTypes, SetId> kinds[] = {
        {TournamentTypes::UserBlueStar, &AnalyticsLevelData::SetRedStarTournamentId},   // analytics calls blue stars red stars
        {TournamentTypes::UserFirstWins, &AnalyticsLevelData::SetFirstWinsTournamentId},
        {TournamentTypes::UserEOC, &AnalyticsLevelData::SetEOCTournamentId},
    };
    const auto tournaments = DataFramework::Get<LeaderboardBehaviour>();
    for (auto& [type, setId] : kinds) {
        const TournamentHandler& tournament = tournaments->GetTournament(type);
        if (tournament.CanParticipate()) (data.*setId)(tournament.GetConfiguredId());
    }
}

// When the player has won a level, the game sends a report (`data`) to analytics. The win can count for several tournaments. This
// function adds the player's points for each of them. `record` is what the game has saved about the level.
void DescribeTournamentScores(AnalyticsLevelData& data, LevelSetting& record, const ProgressStruct* progress) {
    using enum TournamentTypes;
    const auto tournaments = DataFramework::Get<LeaderboardBehaviour>();
    if (tournaments->GetTournament(UserBlueStar).CanParticipate()) {
        const auto& score = record.GetTournamentScore(UserBlueStar);
        // Analytics calls these stars red, although they are blue in the game.
        data.SetRedStarCount(score.GetScore()).SetRedStarTournamentId(score.GetId());
    }
    // In this tournament, only the first win in each level counts. Later wins don't update `record`, so it can still have the ID of
    // an earlier tournament.
    const TournamentHandler& firstWins = tournaments->GetTournament(UserFirstWins);
    if (firstWins.CanParticipate()) {
        const std::optional<int> score = progress ? progress->firstWinsScore : std::nullopt;
        data.SetFirstWinsTournamentId(firstWins.GetConfiguredId()).SetFirstWinsTournamentLevelScore(score);
    }
    // The tournament at the Lantern Festival ("EOC"), which follows the last city.
    if (tournaments->GetTournament(UserEOC).CanParticipate()) {
        const auto& score = record.GetTournamentScore(UserEOC);
        data.SetEOCTournamentId(score.GetId()).SetEOCTournamentLevelScore(score.GetScore());
    }
}

AnalyticsDataDispatcher& GetAnalytics() { return *DataFramework::Get<AnalyticsDataDispatcher>(); }

}  // namespace

// Reports the start of a level. `newChoice` tells how difficult the board is, and why.
void LevelTracking::LevelStarted(const GameController& controller, const SeedChoice& newChoice) {
    currentUUID = vn::analytics::event::UUID::Create();
    choice = std::make_shared<SeedChoice>(newChoice);
    // The game goes on even if the report fails.
    Engine::Guard([&] {
        // Stored for the report at the end of the level, too, because the result of the level changes the streak.
        luckyStreakLevel = DescribeLuckyStreak(controller.GetCurrentLevel()->worldLevelIndex.worldIndex);
        AnalyticsLevelData data = Describe(controller);
        DescribeChoice(data, controller);
        DescribeTournaments(data);
        GetAnalytics().FireLevelStarted(std::move(data));
    }, "while reporting the start of a level");
}

// Reports to analytics that the player has won, lost or quit the level. `levelProgress` tells what they have gained by a win. It is
// null if they have lost or quit.
void LevelTracking::LevelCompleted(LevelCompletedResultState state, const GameController& controller,
                                   const ProgressStruct* levelProgress) {
    // The game goes on even if the report fails.
    Engine::Guard([&] {
        AnalyticsLevelData data = Describe(controller);
        DescribeRound(data, controller);
        data.SetNewStars(CountNewStars(levelProgress));
        const bool countsForTournaments = !controller.IsTileSetMode();   // levels of the tile set event don't
        if (countsForTournaments) {
            LevelSetting& record = GetRecord(controller);
            DescribeRecord(data, record);
            data.SetAttemptAtLevel(record.GetWinCount() + record.GetLoses());
            if (state == LevelCompletedResultState::Won) {
                DescribeTournamentScores(data, record, levelProgress);
            } else {
                DescribeTournaments(data);   // only which tournaments are running, because the player has won no points
            }
        }
        switch (state) {
            case LevelCompletedResultState::Won: GetAnalytics().FireLevelWon(std::move(data)); break;
            case LevelCompletedResultState::Lost: GetAnalytics().FireLevelLost(std::move(data)); break;
            case LevelCompletedResultState::Cancelled: GetAnalytics().FireLevelCancelled(std::move(data)); break;
        }
        DataFramework::Get<Challenges>()->TrackDailyChallengeProgresses();
    }, "while reporting the end of a level");
}

void LevelTracking::CountUndoUsedInARow() {
    ++undoInARow;
    maxUndoInARow = std::max(maxUndoInARow, undoInARow);
}

// The game sends a report to analytics when a level starts, and another one when it ends. Collects the data that both contain.
AnalyticsLevelData LevelTracking::Describe(const GameController& controller) const {
    const LevelData& level = *controller.GetCurrentLevel();
    const auto& configuration = DataFramework::Get<GameConfigBehaviour>()->GetGameConfiguration();
    const std::string tileSet = configuration->GetChosenTileSetName();   // decides how the tiles look

    AnalyticsLevelData data;
    data.SetAbsoluteNumber(level.absoluteLevelNumber)
        .SetLevelType(level.IsHard() ? "Hard" : "Normal")
        .SetRunningFTUE(FTUEManager::GetInstance()->GetCurrentFTUEName())   // a tutorial
        .SetTilesetName(tileSet.empty() ? std::nullopt : std::optional(tileSet))
        .SetOldDefaultTilesetCount(GetPlayer().GetSettings().GetOldTilesetCount());   // how often they have chosen the default one
    DescribeDifficulty(data, *controller.GetModel());
    DescribeGoals(data, *controller.GetModel());
    DescribeBoosters(data, *controller.GetModel());

    const auto* festival = dynamic_cast<const EOCLevelContext*>(controller.GetLevelContext().get());
    data.SetIsEOC(festival != nullptr);   // the Lantern Festival follows the last city, at the "end of content"
    if (controller.IsTileSetMode()) {     // the level belongs to an event
        data.SetPlayedTileSetEventId(controller.GetTileSetId());
        return data;
    }
    if (!luckyStreakLevel.empty()) data.SetLuckyStreakLevel(luckyStreakLevel);   // how many levels the player has won in a row
    if (festival) {
        data.SetEOCDifficultyFactor(festival->difficultyFactor);
    } else {
        DescribeLevelOfCity(data, controller);
    }
    return data;
}

// Adds how likely the player is to win the level. The game chooses the board for a certain chance to win.
void LevelTracking::DescribeDifficulty(AnalyticsLevelData& data, const GameModel& model) const {
    data.SetSeed(model.GetSeed())   // each seed produces a different board
        .SetSeedWinPercentage(choice->seed.winChance)   // of this board, measured in tests
        .SetAdjustedDate(choice->seed.updatedDate)      // a date that our tools have saved with the seed
        .SetTargetWinChance(choice->baseWinChance)
        .SetWinChanceChange(choice->winChanceChange)    // because of the player's boosters and gold
        .SetTotalWinChance(choice->baseWinChance + choice->winChanceChange)
        .SetWelcomeWagonActive(choice->welcomeWagonActive)          // levels are easier after a long absence
        .SetRetryThresholdReached(choice->retryThresholdReached);   // the player has lost often enough to get an easier board
}

// Players who win several levels in a row get free boosters. Returns the number of wins, up to a limit, and the boosters. Example:
// "3[Bomb, Bunny]". The booster called "Bunny" is a dog in the game.
std::string LevelTracking::DescribeLuckyStreak(int worldIndex) const {
    UserProgress& progress = GetPlayer().GetProgress();
    const auto& streak = progress.GetEvent<LuckyStreakSetting>();
    const bool isInFurthestCity = worldIndex == progress.GetMaxWorld();   // only wins in this city count
    if (!streak.IsLuckyStreakAvailable() || !isInFurthestCity) return {};
    return fmt::format("{}[{}]", streak.GetLuckyStreakLevel(), fmt::join(streak.GetCurrentRewards(), ", "));
}

// The game has many boards for each level, and each board has a number, its seed. Tests have measured how likely players are to win
// each board. This adds to the report for analytics why the game has chosen this board. Analytics calls groups of boards with a
// similar chance to win "buckets". The zero bucket contains the boards that were never won in tests.
void LevelTracking::DescribeChoice(AnalyticsLevelData& data, const GameController& controller) const {
    const LevelData& level = *controller.GetCurrentLevel();
    const GameModel& model = *controller.GetModel();
    LevelSetting& record = GetRecord(controller);   // the player's results in this level
    DescribeRecord(data, record);
    const float configuredWinChance = level.curveValue;   // how likely all players should be to win the level
    // The player's boosters and gold change how likely they should be to win.
    const float totalWinChance = std::clamp(choice->baseWinChance + choice->winChanceChange, 0.0f, 1.0f);
    data.SetWon(record.GetMaxScore() > 0)
        .SetModifiedSeed(model.IsSeedModifiable())
        .SetIsSeedAdjusted(choice->seed.isAdjusted)         // a mark that our tools have saved with the seed
        .SetIsSeedBlacklisted(choice->seed.isBlacklisted)   // the configuration can forbid these seeds
        // The super booster is a gift of an event. It makes levels easier, and bombs stronger.
        .SetSuperBoosterActive(GetPlayer().GetProgress().GetEvent<SuperBoosterSetting>().GetBoosterActivated())
        // Hard levels get easier when the player has retried them often enough.
        .SetRetryThreshold(SeedChoice::GetRetryThreshold(level))
        .SetCurrentRetries(GetRetries(level))
        .SetCurveTargetDifficulty(configuredWinChance)
        .SetTargetDifficultySource(choice->baseWinChanceSource)
        // An event can change how likely players should be to win "normal" levels, which aren't hard.
        .SetModifiedByNormalLevelModifier(configuredWinChance + GetNormalLevelModifier(level))
        .SetZeroBucketDrawn(choice->zeroBucketDraws)
        .SetTargetBucket(static_cast<int>(SeedIntervals::GetIntervalIndexForWinChance(totalWinChance)))
        .SetActualBucket(FindBucket(level.seedIntervals, choice->seed))
        .SetPossibleMatches(CountMatches(model));
}

// Adds what has happened in the level to the report that analytics gets at its end. A "round" is one attempt at a level.
void LevelTracking::DescribeRound(AnalyticsLevelData& data, const GameController& controller) const {
    const GameModel& model = *controller.GetModel();
    const auto getCount = [](const std::map<SpecialType, int>& counts, SpecialType type) {
        const auto found = counts.find(type);
        return found == counts.end() ? 0 : found->second;
    };
    // Players who have run out of moves or time can pay to continue. They get a shuffle, a bomb or more time.
    int continueCount = 0;
    for (const auto& [type, count] : continuesUsed) continueCount += count;
    data.SetRoundUUID(currentUUID)
        .SetScore(model.GetGameScore())
        .SetTimeSpendSec(static_cast<float>(playingTime))   // in this attempt, without pauses
        .SetRoundDuration(static_cast<int>(controller.GetSecondsInScene()))   // with pauses, and with earlier attempts
        .SetLevelSeedData(controller.GetSeed().seed)   // the number from which the board was built
        .SetContinueShown(continueShown)               // how often the game has offered to continue
        .SetContinueCount(continueCount)
        .SetContinuesUsed(continueCount)   // the same number: analytics has two properties for it
        .SetBombContinuesUsed(getCount(continuesUsed, SpecialType::Bomb))
        .SetShuffleContinuesUsed(getCount(continuesUsed, SpecialType::Shuffle))
        .SetBombPowerUpsUsed(getCount(powerUpsUsed, SpecialType::Bomb))
        .SetHintPowerUpsUsed(getCount(powerUpsUsed, SpecialType::Hint))
        .SetShufflePowerUpsUsed(getCount(powerUpsUsed, SpecialType::Shuffle))
        .SetUndoPowerUpsUsed(getCount(powerUpsUsed, SpecialType::Undo))
        .SetDartPowerUpsUsed(getCount(powerUpsUsed, SpecialType::Dart))
        .SetUndoCountInARow(maxUndoInARow)
        .SetWatermarksInLevel(model.GetLevelWatermarkCount())   // fireflies on the tiles, which the player can collect
        .SetCollectedWatermarks(model.GetCollectedWatermarks());
}

}  // namespace Corvex::AnalyticsDataDispatching
