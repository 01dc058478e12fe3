#pragma once

#include <memory>

#include "engine/graphics/Image.h"
#include "engine/text/Text.h"
#include "game/play/hud/PowerUpBase.h"

namespace Engine {
class Button;
}

namespace Corvex {

class RewardedAdButton;

namespace Zuzivaz {

struct MatchResult;
struct TileSetData;

class PowerUpBomb : public PowerUpBase {
public:
    SpecialType GetType() const override { return SpecialType::Bomb; }
};

class PowerUpHint : public PowerUpBase {
public:
    SpecialType GetType() const override { return SpecialType::Hint; }
};

class PowerUpShuffle : public PowerUpBase {
public:
    SpecialType GetType() const override { return SpecialType::Shuffle; }
    bool CallsForAttention() const override { return false; }   // it is offered once no match is left
};

// Throws at a tile that the player then chooses.
class PowerUpDart : public PowerUpBase {
public:
    SpecialType GetType() const override { return SpecialType::Dart; }
    void Init(const LevelData& level) override;

    void SetEnabled(bool enabled);
    bool IsEnabled() const { return isEnabled; }       // and the player knows it
    void ExecuteDart(bool execute);
    bool IsExecuting() const { return isExecuting; }   // that choice is being made

    void Describe(Engine::Fields& fields) override;

private:
    Engine::Handle<Engine::Text> tilesToClearText;
    bool isEnabled = false, isExecuting = false;
};

// Shows the two tiles that it would bring back.
class PowerUpUndo : public PowerUpBase {
public:
    SpecialType GetType() const override { return SpecialType::Undo; }
    void Init(const LevelData& level) override;

    void SetEnabled(bool enabled);                     // there is a match to take back
    bool IsEnabled() const { return isEnabled; }
    void SetUndoTile(bool enabled, bool doAnimation, const std::shared_ptr<const TileSetData>& setData,
                     const std::shared_ptr<MatchResult>& result);   // with animation, the bar moves them
    Engine::Vector3 GetTilesMiddle() const;            // in the world

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;

private:
    struct UndoTile {
        Engine::Handle<Engine::Image> background, face;
    };

    Engine::Handle<Engine::Transform> undoTiles;
    UndoTile tiles[2];
    Engine::SpriteRef normalTileBackground;
    bool isEnabled = false;
};

// Highlights what can be played, once a level. Where the player has undo, that takes its place in the bar. It is sold
// in a dialog of its own, also for watching a video.
class PowerUpHighlight : public PowerUpBase {
public:
    SpecialType GetType() const override { return SpecialType::HighlightBoost; }
    bool HasSubMenu() const override { return true; }
    bool CallsForAttention() const override { return false; }
    void Init(const LevelData& level) override;

    void SetEnabled(bool enabled);                     // it is of no use in a level that highlights from the start
    void SetActivated(bool active) override;
    bool ToggleBuyDialog(std::function<void()> buy, std::function<void()> rewarded);   // true: it is open now

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;

private:
    void OnBuyButtonPressed();
    void OnWatchAdButtonPressed();
    void OnAdFinished(bool isRewarded);

    Engine::Handle<Engine::SceneObject> buyDialogGO;
    Engine::Handle<Engine::Button> buyButton, watchAdButton;
    Engine::Handle<RewardedAdButton> rewardedAdButton;
    std::function<void()> buyButtonCallback, rewardedCallback;
};

}  // namespace Zuzivaz
}  // namespace Corvex
