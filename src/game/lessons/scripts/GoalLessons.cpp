#include "game/board/model/ComboCounterModel.h"
#include "game/board/model/TileModels.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/config/GameConfigurationWrapper.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/lessons/scripts/EntryLessons.h"
#include "game/play/views/SpecialTileView.h"

namespace Corvex {

using namespace Zuzivaz;

namespace {

// Lessons for levels with a goal other than clearing the board.
class Teddy : public LessonOn<TeddyFTUE, 3, FTUEType::Game, EntryLesson> {
    // Explains the goal before the first level with teddies. A second text follows when the player has freed the first teddy.
    CommandEnumerator Run() override {
        co_yield ExplainGoals(playButton, goalIndicators,
                              {.pauseBefore = 0.5, .text = "ftue_teddy_1_v2", .bubbleY = 161, .arrowFrom = UpperLeft});
        co_yield WaitForLevelStart();
        UnblockInput();
        co_yield WaitForEvent(FTUEGameState::ReleasedTeddy);
        BlockOtherInput();
        co_yield ExplainAfterDelay(0.3, Say("ftue_teddy_2"));
        SaveAsPlayed();
    }
};
const RegisteredLesson<Teddy> teddy;

class Gold : public LessonOn<GoldFTUE, 17, FTUEType::Game, EntryLesson> {
    // Explains the goal before the first level with golden tiles. A second text follows when the player has matched the first
    // golden pair.
    CommandEnumerator Run() override {
        co_yield ExplainGoals(playButton, goalIndicators,
                              {.pauseBefore = 0.3, .text = "ftue_gold_1_v2", .bubbleY = 161, .arrowFrom = LeftCenter});
        co_yield WaitForLevelStart();
        UnblockInput();
        co_yield WaitForEvent(FTUEGameState::GoldMatch);
        BlockOtherInput();
        co_yield ExplainAfterDelay(0.9, Say("ftue_gold_2"));   // the pair has left the board by then
        SaveAsPlayed();
    }
};
const RegisteredLesson<Gold> gold;

class Trunk : public LessonOn<TrunkFTUE, 36, FTUEType::Game, EntryLesson> {
    // Explains the goal before the first level with trunks. When the level has started, shows where the trunks and their luggage
    // are.
    CommandEnumerator Run() override {
        co_yield ExplainGoals(playButton, goalIndicators,
                              {.pauseBefore = 0.3, .text = "ftue_trunk1_v2", .bubbleY = 161, .arrowFrom = LeftCenter});
        co_yield WaitForLevelStart();
        co_yield Commands::WaitForSeconds(0.3);
        const Tiles tiles = GetTiles([](TileView& tile) {
            const TileModel& model = *tile.GetTileModel();
            return !tile.IsCovered() && (model.Is<TrunkTileModel>() || model.Is<LuggageTileModel>());
        });
        co_yield ShowBubbleUntilTap({.text = Say("ftue_trunk2_v2"), .about = GetObjects(tiles), .withMask = true});
        SaveAsPlayed();
    }
};
const RegisteredLesson<Trunk> trunk;

class ComboSpecial : public LessonOn<ComboSpecialFTUE, 25, FTUEType::Game, LevelLesson> {
public:
    void StepFTUE(FTUEGameState state, Handle<Engine::Transform> comboDropletTarget) override {
        if (comboDropletTarget) meter = comboDropletTarget->GetParent()->GetObject();
        LevelLesson::StepFTUE(state, comboDropletTarget);
    }

private:
    // This tutorial explains the combo meter. The meter fills when the player matches tiles quickly, and multiplies their points.
    // Then the player taps a combo tile, a special tile that fills the meter at once for some seconds. The tutorial has no
    // SaveAsPlayed(), so it only counts as played when it has reached its end.
    CommandEnumerator Run() override {
        co_yield WaitForLevelStart();
        BlockOtherInput();
        const Scope noPause = ForbidPause();   // until the end of the tutorial
        co_yield Commands::WaitForSeconds(1);
        ShowArrow(meter, /*from=*/LowerRight);
        co_yield ShowBubbleUntilTap(
            {.text = Say("ftue_comboTile_1_v2"), .characterIndex = IconType::Combo, .about = {meter}, .withMask = true});

        const Tiles comboTiles = GetTiles(IsFreeComboTile);
        if (comboTiles.empty()) co_return;
        const TileRef comboTile = comboTiles[0];
        ForgetEvents();   // WaitForEvent() below must not find an event from before
        AllowTaps({comboTile});
        HighlightTiles({comboTile});
        ShowArrow(comboTile->GetObject(), /*from=*/UpperRight);
        co_yield WaitForEvent(FTUEGameState::ComboSpecial);   // the player has tapped the tile
        HideArrow();
        overlay.Darken(false);
        AllowTaps({});

        // A booster adds combo tiles to levels, so its configuration says how long the meter stays full.
        const float secondsFull = GetConfiguration().consumablesConfiguration.boostScore.secondsActive;
        co_yield ExplainAfterDelay(0.5, Say("ftue_comboTile_2", ComboCounterModel::MaxMultiplier, secondsFull));
    }

    static bool IsFreeComboTile(TileView& tile) {
        const auto* special = tile.GetTileModel()->As<SpecialTileModel>();
        const bool isComboTile = special && special->GetSpecialType() == SpecialType::Combo;
        return isComboTile && !tile.IsCovered() && !tile.IsBlocked();
    }

    Object meter;
};
const RegisteredLesson<ComboSpecial> comboSpecial;

}  // namespace
}  // namespace Corvex
