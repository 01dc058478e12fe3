#pragma once

#include "game/analytics/records/AnalyticsData.h"

namespace Corvex::AnalyticsDataDispatching {

// The offer to continue a lost level. The same record is used when the offer is shown, and when the player accepts or declines it.
struct AnalyticsContinueData : AnalyticsData {
    KEYED(int, TilesLeft, "continue.tilesLeft")
    KEYED(std::string, Type, "continue.type")
    KEYED(bool, FromOOMOffer, "continue.fromOOMOffer")
    KEYED(int, UsedCount, "continue.usedCount")
    KEYED(int, PowerUpAmount, "continue.powerUpAmount")
    KEYED(int, Costs, "continue.costs")
    KEYED(bool, FTUEMode, "continue.fTUEMode")
    KEYED(vn::analytics::event::UUID, RoundId, "continue.roundId")
    KEYED_OR_ZERO(int, ShownCount, "continue.shownCount")
    KEYED(int, ShuffleAcceptance, "continue.shuffleAcceptance")
    KEYED(int, MatchGoalTilesLeft, "level.matchGoalTilesLeft")
    KEYED(int, TeddyGoalTiles, "level.teddyGoalTiles")
    KEYED(int, GoldGoalTiles, "level.goldGoalTiles")
    KEYED(int, TrunksLeft, "level.trunksLeft")
    KEYED(int, MatchesDone, "level.matchesDone")
    KEYED(int, LevelSeed, "level.seed")
    KEYED(std::string, PLBsAdded, "level.PLBsAdded")
};

// A touch. The last three properties are only set if the player has touched a tile.
struct AnalyticsUserInputData : AnalyticsData {
    KEYED(std::string, Action, "userInput.action")
    KEYED(std::string, TouchPos, "userInput.touchPos")
    KEYED(std::string, ComponentPath, "userInput.componentPath")
    KEYED(std::string, TilePosition, "userInput.tilePosition")
    KEYED(std::string, TileType, "userInput.tileType")
    KEYED(std::string, Status, "userInput.status")
};

// A daily challenge.
struct AnalyticsChallengeData : AnalyticsData {
    KEYED(std::string, Type, "challenge.type")
    KEYED(int, Level, "challenge.level")
    KEYED(int, GoalAmount, "challenge.goalAmount")
    KEYED(int, Progress, "challenge.progress")
};

struct AnalyticsTournamentData : AnalyticsData {
    KEYED(std::string, Id, "tournament.id")
    KEYED(std::string, League, "tournament.league")
    KEYED(std::string, Type, "tournament.type")
    KEYED(int, Score, "tournament.score")
    KEYED(int, OwnRank, "tournament.ownRank")
    KEYED(std::string, LeaderboardId, "tournament.leaderboardId")
};

// A dog was placed on the map, a few levels ahead of the player. Players who reach the dog in time get a gift.
struct AnalyticsDogData : AnalyticsData {
    KEYED(std::string, CurrentScreen, "dog.currentScreen")
    KEYED(int, CurrentPlayingAbsLevel, "dog.currentPlayingAbsLevel")
    KEYED(int, LevelDistance, "dog.levelDistance")
};

// The tile set event: a mode of the game in which players can win new tile sets.
struct AnalyticsTileSetEventData : AnalyticsData {
    KEYED(int, FirstTileSetId, "tileSetEvent.firstTileSetId")
    KEYED(int, SecondTileSetId, "tileSetEvent.secondTileSetId")
    KEYED(int, ThirdTileSetId, "tileSetEvent.thirdTileSetId")
    KEYED(int, HardLevelIndex, "tileSetEvent.hardLevelIndex")
    KEYED(float, WinProbability, "tileSetEvent.winProbability")
    KEYED(float, HardLevelWinProbability, "tileSetEvent.hardLevelWinProbability")
};

struct AnalyticsTileSetData : AnalyticsData {
    KEYED(int, Id, "tileSet.id")
};

struct AnalyticsChooseTileSetData : AnalyticsTileSetData {
    KEYED(std::string, ExperimentGroup, "experiment.group")
};

struct AnalyticsCasualTilesetSelectionData : AnalyticsData {
    KEYED(std::string, TilesetSelected, "tilesetSelection.tilesetSelected")
};

struct AnalyticsStormBoostData : AnalyticsData {
    KEYED(std::string, EventType, "eventProgression.eventType")
    KEYED(bool, Activated, "eventProgression.activated")
};

}  // namespace Corvex::AnalyticsDataDispatching
