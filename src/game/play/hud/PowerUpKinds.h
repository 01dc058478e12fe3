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
    bool CallsForAttention() const override { return false; }   // not needed: the game offers a shuffle when no match is left
};

// Throws a dart at a tile that the player chooses after pressing the button.
class PowerUpDart : public PowerUpBase {
public:
    SpecialType GetType() const override { return SpecialType::Dart; }
    void Init(const LevelData& level) override;

    void SetEnabled(bool enabled);
    bool IsEnabled() const { return isEnabled; }   // false if the dart is introduced in a later level
    void SetAiming(bool isOn);
    bool IsAiming() const { return isAiming; }   // true while the player chooses a tile

    void Describe(Engine::Fields& fields) override;

private:
    Engine::Handle<Engine::Text> chooseTileText;   // visible while the player aims
    bool isEnabled = false, isAiming = false;
};

// Undoes the last match. The button shows the two tiles of that match.
class PowerUpUndo : public PowerUpBase {
public:
    SpecialType GetType() const override { return SpecialType::Undo; }
    void Init(const LevelData& level) override;

    void SetEnabled(bool hasMatchToUndo);
    bool IsEnabled() const { return isEnabled; }
    // Shows the tiles of `result` on the button. If doAnimation is true, PowerUpManager's animator changes the size of the tiles.
    void SetUndoTile(bool enabled, bool doAnimation, const std::shared_ptr<const TileSetData>& setData,
                     const std::shared_ptr<MatchResult>& result);
    Engine::Vector3 GetTilesMiddle() const;   // in world coordinates

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;

private:
    struct UndoTile {
        Engine::Handle<Engine::Image> background, face;
    };

    Engine::Handle<Engine::Transform> tilesParent;
    UndoTile tiles[2];
    Engine::SpriteRef normalTileBackground;
    bool isEnabled = false;
};

// Highlights all tiles that can be matched, once per level. Players who have undo see the undo button instead. The
// highlight is sold in a dialog of its own, where players can also watch a video to get it for free.
class PowerUpHighlight : public PowerUpBase {
public:
    SpecialType GetType() const override { return SpecialType::HighlightBoost; }
    bool IsSoldInDialog() const override { return true; }
    bool CallsForAttention() const override { return false; }
    void Init(const LevelData& level) override;

    void SetEnabled(bool enabled);   // pass false if all free tiles are highlighted from the start
    void SetActivated(bool active) override;
    bool ToggleBuyDialog(std::function<void()> buy, std::function<void()> rewarded);   // returns true if the dialog is open now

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
