#pragma once

#include "game/words/WorldLevelIndex.h"

namespace Corvex {
class GameConfigurationWrapper;
struct DifficultyParamsEvent;
struct SuperBooster;
}  // namespace Corvex

namespace Corvex::Zuzivaz {

// The tutorials whose levels are built or chosen with care.
enum class BoardTutorial {
    SpecialTiles, ComboSpecial, Intermatchables, Teddy, Gold, Block, Stone, SuperStone, OpaqueNormalEnvelope,
    OpaqueSuperEnvelope, Trunk, DogTile
};

// All that boards and levels ask of the game around them. Tools and tests play without it: then there are no boosters,
// no storm and no watermarks. A host answers only what it knows; the rest is as if it did not exist.
class IBoardHost {
public:
    virtual ~IBoardHost() = default;

    static IBoardHost* Get();            // the game's own, while its hub is there
    static void Set(IBoardHost* host);   // another in its place, for tests

    virtual GameConfigurationWrapper& GetConfiguration() const = 0;
    virtual bool UsesBlacklist() const { return false; }   // of seeds

    // Timed events
    virtual const DifficultyParamsEvent* GetDifficultyParams() const { return nullptr; }
    virtual bool IsInLevelDifficultyExperiment() const { return false; }
    virtual bool IsInOnboardingPhase2() const { return false; }
    virtual const SuperBooster* GetSuperBooster() const { return nullptr; }
    virtual bool IsSuperBoosterActiveForBombs() const { return false; }
    virtual float DrawSuperBoosterDifficultyModifier() { return 0; }

    // The player's progress
    virtual WorldLevelIndex GetHighestLevel() const { return {}; }   // that is unlocked
    virtual int GetWinCount(WorldLevelIndex level) const { return 0; }
    virtual int GetMinDailyChallengesLevel() const { return 0; }   // challenges begin after it
    virtual int GetEndOfContentTournamentId() const { return 0; }
    virtual int GetEndOfContentLevelIndex() const { return 0; }

    // Tutorials
    virtual bool HasTutorial(BoardTutorial tutorial, WorldLevelIndex level) const { return false; }
    virtual WorldLevelIndex GetTutorialLevel(BoardTutorial tutorial) const { return {}; }
};

}  // namespace Corvex::Zuzivaz
