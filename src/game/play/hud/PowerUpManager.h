#pragma once

#include <memory>
#include <vector>

#include "engine/scene/Component.h"
#include "game/board/model/BoostTypes.h"
#include "game/board/model/TileTypes.h"

namespace Corvex::Zuzivaz {

class LevelData;
struct MatchResult;
struct TileSetData;

class PowerUpBase : public Engine::Component {
public:
    int GetBoughtCount() const { return 0; }   // in this level
};

class PowerUpDart : public PowerUpBase {
public:
    void ExecuteDart(bool execute) { isExecuting = execute; }
    bool IsExecuting() const { return isExecuting; }   // the player chooses a target

private:
    bool isExecuting = false;
};

class PowerUpHighlight : public PowerUpBase {
public:
    void SetActivated(bool active) {}   // it is of no use in a level that highlights from the start
};

class PowerUpUndo : public PowerUpBase {
public:
    Engine::Vector3 GetTilesMiddle() const { return GetTransform().GetPosition(); }   // of its two tiles, in the world
};

// The bar of power-ups below the board. It is still to come: this is what a running level tells it.
class PowerUpManager : public Engine::Component {
public:
    // A level starts
    void ActivatePowerupUndo(bool activate) {}
    void Reset() {}
    void InitPowerUps(const LevelData& level) {}

    // Tutorials
    void TryStartFTUEonStart(const LevelData& levelData, const std::vector<BoostTypes>& boosters) {}
    void TryStartFTUEonMatch(const LevelData& levelData, bool byBomb) {}
    void TryStartDartFTUE(const LevelData& levelData) {}
    bool IsInLevelFTUERunning() const { return false; }
    void SetBlockForFTUE(bool active, bool withUI) {}

    void AnimateActivePowerUps(bool canHighlight, float ilbHighLightDelay, bool isForced) {}
    void Freeze(bool freeze) {}
    void HighlightPowerup(SpecialType type) {}
    void UpdateUndoEnabled(bool enable, bool doAnimation, const std::shared_ptr<const TileSetData>& setData,
                           const std::shared_ptr<MatchResult>& result) {}
    void UpdatePrices() {}
    void ActivateSuperBoosterBombAnimation() {}

    const Engine::Handle<PowerUpBase>& GetShuffle() const { return shuffle; }
    const Engine::Handle<PowerUpUndo>& GetUndo() const { return undo; }
    const Engine::Handle<PowerUpDart>& GetDart() const { return dart; }
    const Engine::Handle<PowerUpHighlight>& GetHighlight() const { return highlight; }

    void Describe(Engine::Fields& fields) override;

private:
    Engine::Handle<PowerUpBase> shuffle;
    Engine::Handle<PowerUpUndo> undo;
    Engine::Handle<PowerUpDart> dart;
    Engine::Handle<PowerUpHighlight> highlight;
};

}  // namespace Corvex::Zuzivaz
