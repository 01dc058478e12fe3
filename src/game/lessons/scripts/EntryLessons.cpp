#include "game/lessons/scripts/EntryLessons.h"

#include "game/config/GameConfigBehaviour.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/play/popups/ChooseTilesetIngameUI.h"
#include "game/popups/framework/PopupManager.h"

namespace Corvex {

using CommandLibrary::Ease;

// The first part of some tutorials. Before a level starts, a popup shows what the player has to do there (`goalIndicators`). This
// function explains it in a speech bubble, and waits until the player taps the popup's play button.
Lesson::CommandEnumerator EntryLesson::ExplainGoals(Handle<Engine::Button> playButton, Object goalIndicators, Speech speech) {
    BlockOtherInput();
    co_yield Commands::WaitForSeconds(speech.pauseBefore);
    const Scope pulse = Pulse(goalIndicators);      // they grow and shrink until the end of this function
    const Objects brightObjects = {goalIndicators};   // stay bright together with the button, while the rest of the screen is dark
    co_yield ExplainUntilPressed(playButton, speech.arrowFrom, {.text = Say(speech.text), .offset = {0, speech.bubbleY}},
                                 brightObjects);
}

// Lets the object grow and shrink again and again, until the returned Scope is destroyed.
Scope EntryLesson::Pulse(Object object) {
    const Engine::Vector3 scale = object->GetTransform().GetLocalScale();
    auto pulse = Commands::RunOnUnscaled(
        Commands::RepeatForever(Commands::ScaleTo(object, scale.x + 0.1f, 0.3, Ease::InSin()),
                                Commands::ScaleTo(object, scale.x, 0.3, Ease::OutSin()), Commands::WaitForSeconds(0.2)),
        overlay);
    return Scope([object, scale, pulse]() mutable {
        pulse.Stop();
        if (object) object->GetTransform().SetLocalScale(scale);
    });
}

namespace {

// The lesson of the very first level. It relies on that level's layout: see TeachFirstTwoPairs() and TeachPairOnTop().
class FirstLevel : public LessonOn<FirstLvlFTUE, 1, FTUEType::Game, EntryLesson> {
    // The tutorial of the very first level, which has six pairs of tiles. The player matches the first three pairs with help, and
    // the others alone.
    CommandEnumerator Run() override {
        AllowTaps({});   // the player can't tap any tile in the level yet
        co_yield ExplainGoals(playButton, goalIndicators,
                              {.pauseBefore = 0.5, .text = "ftue_firstLevel_1_v2", .bubbleY = 140, .arrowFrom = UpperLeft});
        co_yield WaitForLevelStart();
        {
            const Scope noPause = ForbidPause();   // until the end of this block
            co_yield Commands::WaitForSeconds(1);
            // In an experiment, some players first choose what the tiles look like.
            if (DataFramework::Get<GameConfigBehaviour>()->GetExperimentConfiguration().HasChooseTileSetExperiment()) {
                co_yield Popup::PopupManager::GetInstance().ShowPopupAndWait<Zuzivaz::ChooseTilesetIngameUI>();
            }
            const Tiles tiles = GetTiles();
            co_yield TeachFirstTwoPairs(tiles);
            co_yield TeachPairOnTop(tiles);
        }
        allowedTiles.reset();   // from now on, the player can tap all tiles
        UnblockInput();
        constexpr int pairs = 6, pairsWithHelp = 3;
        for (int i = pairsWithHelp; i < pairs; ++i) co_yield WaitForEvent(FTUEGameState::Match);
        SaveAsPlayed();
    }

    // A part of the very first tutorial. Shows the player how to match two tiles, by tapping one after the other. Then they match
    // another pair without an arrow.
    CommandEnumerator TeachFirstTwoPairs(Tiles tiles) {
        // The level always looks the same. The first four tiles are its top row.
        const TileRef first = tiles[1], second = tiles[3];
        const Tiles nextPair = {tiles[0], tiles[2]};
        AllowTaps({first});
        HighlightTiles({first});
        ShowArrow(first->GetObject(), /*from=*/UpperLeft);
        blockDeselectTiles = true;   // usually, a second tap on the same tile deselects it
        co_yield ShowBubbleAndWait({.text = Say("ftue_firstLevel_2_v2"), .characterIndex = IconType::Match,
                                    .offset = {0, -320}, .about = GetObjects(tiles)});
        co_yield WaitForEvent(FTUEGameState::Selection);

        HighlightTiles({second});
        HideArrow();
        co_yield Commands::WaitForSeconds(0.5);
        AllowTaps({second});
        ShowArrow(second->GetObject(), /*from=*/UpperRight);
        co_yield WaitForEvent(FTUEGameState::Selection);
        HideArrow();
        co_yield WaitForEvent(FTUEGameState::Match);

        HighlightTiles(nextPair);
        blockDeselectTiles = false;
        AllowTaps(nextPair);
        co_yield WaitForEvent(FTUEGameState::Match);
        AllowTaps({});
        co_yield HideBubbleAndWait();
    }

    // A part of the very first tutorial. Explains that players can only match tiles with nothing on top. Then the player matches a
    // pair that lies on other tiles.
    CommandEnumerator TeachPairOnTop(Tiles tiles) {
        const Tiles pairOnTop = {tiles[10], tiles[11]};   // this level always looks the same
        co_yield Commands::WaitForSeconds(0.2);
        // Waits until the speech bubble has appeared. It stays until HideBubble().
        co_yield ShowBubbleAndWait({.text = Say("ftue_firstLevel_3_v2"), .offset = {0, 210}, .about = GetObjects(pairOnTop)});
        HighlightTiles(pairOnTop);   // darkens the rest of the screen
        AllowTaps(pairOnTop);
        co_yield WaitForEvent(FTUEGameState::Match);
        co_yield Commands::WaitForSeconds(0.2);
        HideBubble();
        overlay.Darken(false);
    }
};
const RegisteredLesson<FirstLevel> firstLevel;

}  // namespace

}  // namespace Corvex
