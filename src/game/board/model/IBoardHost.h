#pragma once

#include "game/words/WorldLevelIndex.h"

namespace Corvex {
class GameConfigurationWrapper;
struct DifficultyParamsEvent;
struct SuperBooster;
}  // namespace Corvex

namespace Corvex::Zuzivaz {

// Tutorials that affect how a board is built, or which levels can be chosen.
enum class BoardTutorial {
    SpecialTiles, ComboSpecial, Intermatchables, Teddy, Gold, Block, Stone, SuperStone, OpaqueNormalEnvelope,
    OpaqueSuperEnvelope, Trunk, DogTile
};

// Everything that boards and levels need to know about the rest of the game. Tools and tests can run without a host. Their boards
// have no boosters, no storm and no watermarks. The default implementations below turn off the feature that they belong to.
class IBoardHost {
public:
    virtual ~IBoardHost() = default;

    static IBoardHost* Get();            // the host of the running game; null if there is none
    static void Set(IBoardHost* host);   // replaces the host in tests

    virtual GameConfigurationWrapper& GetConfiguration() const = 0;
    virtual bool UsesBlacklist() const { return false; }   // whether some seeds must not be used

    // --- Events
    virtual const DifficultyParamsEvent* GetDifficultyParams() const { return nullptr; }
    virtual bool IsInLevelDifficultyExperiment() const { return false; }
    virtual bool IsInOnboardingPhase2() const { return false; }
    virtual const SuperBooster* GetSuperBooster() const { return nullptr; }
    virtual bool IsSuperBoosterActiveForBombs() const { return false; }
    virtual float ActivateSuperBoosterAndDrawWinChanceGain() { return 0; }

    // --- The player's progress
    virtual WorldLevelIndex GetHighestLevel() const { return {}; }   // the highest unlocked level
    virtual int GetWinCount(WorldLevelIndex level) const { return 0; }
    virtual int GetLastLevelWithoutDailyChallenges() const { return 0; }   // daily challenges start after this level
    virtual int GetEndOfContentTournamentId() const { return 0; }
    virtual int GetEndOfContentLevelIndex() const { return 0; }

    // --- Tutorials
    virtual bool HasTutorial(BoardTutorial tutorial, WorldLevelIndex level) const { return false; }
    virtual WorldLevelIndex GetTutorialLevel(BoardTutorial tutorial) const { return {}; }
};

}  // namespace Corvex::Zuzivaz
