#include "game/lessons/scripts/EntryLessons.h"

#include "game/config/GameConfigBehaviour.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/play/popups/ChooseTilesetIngameUI.h"
#include "game/popups/framework/PopupManager.h"

namespace Corvex {

using CommandLibrary::Ease;

// Explains the goals of a level in the popup before it. The goals pulse, and an arrow points at the play button until the player
// taps it. `opening` tells when and where the speech bubble and the arrow appear.
Lesson::CommandEnumerator EntryLesson::ExplainGoals(Handle<Engine::Button> playButton, Object goalIndicators, Opening opening) {
    BlockOtherInput();
    co_yield Commands::WaitForSeconds(opening.pause);
    const Scope pulse = Pulse(goalIndicators);
    co_yield ExplainUntilPressed(playButton, opening.arrowFrom, {.text = Say(opening.text), .offset = {0, opening.y}},
                                 /*highlightables=*/{goalIndicators});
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
    // Leads the player through their very first level, which has six pairs of tiles. They match the first three pairs with help,
    // and the others alone.
    CommandEnumerator Run() override {
        AllowTaps({});
        co_yield ExplainGoals(playButton, goalIndicators,
                              {.pause = 0.5, .text = "ftue_firstLevel_1_v2", .y = 140, .arrowFrom = UpperLeft});
        co_yield WaitForLevelStart();
        {
            const Scope noPause = ForbidPause();
            co_yield Commands::WaitForSeconds(1);
            if (DataFramework::Get<GameConfigBehaviour>()->GetExperimentConfiguration().HasChooseTileSetExperiment()) {
                co_yield Popup::PopupManager::GetInstance().ShowPopupAndWait<Zuzivaz::ChooseTilesetIngameUI>();
            }
            const Tiles tiles = GetTiles();
            co_yield TeachFirstTwoPairs(tiles);
            co_yield TeachPairOnTop(tiles);
        }
        allowedTiles.reset();   // from now on, the player can tap all tiles
        UnblockInput();
        for (int matchedPairs = 3; matchedPairs < 6; ++matchedPairs) co_yield WaitForEvent(FTUEGameState::Match);
        SaveAsPlayed();
    }

    // Shows which two tiles match: the player taps one after the other, and then matches a second pair. Tiles 0 to 3 are the top
    // row. Tile 1 matches tile 3, and tile 0 matches tile 2.
    CommandEnumerator TeachFirstTwoPairs(Tiles tiles) {
        const TileRef first = tiles[1], second = tiles[3];
        const Tiles nextPair = {tiles[0], tiles[2]};
        AllowTaps({first});
        LiftTiles({first});
        ShowArrow(first->GetObject(), UpperLeft);
        blockDeselectTiles = true;   // the first tile stays selected if the player taps it again
        co_yield ShowBubbleAndWait({.text = Say("ftue_firstLevel_2_v2"), .characterIndex = IconType::Match,
                                    .offset = {0, -320}, .about = GetObjects(tiles)});
        co_yield WaitForEvent(FTUEGameState::Selection);

        LiftTiles({second});
        HideArrow();
        co_yield Commands::WaitForSeconds(0.5);
        AllowTaps({second});
        ShowArrow(second->GetObject(), UpperRight);
        co_yield WaitForEvent(FTUEGameState::Selection);
        HideArrow();
        co_yield WaitForEvent(FTUEGameState::Match);

        LiftTiles(nextPair);
        blockDeselectTiles = false;
        AllowTaps(nextPair);
        co_yield WaitForEvent(FTUEGameState::Match);
        AllowTaps({});
        co_yield HideBubbleAndWait();
    }

    // Explains which tiles are free, and lets the player match the pair that lies on top of other tiles: tiles 10 and 11.
    CommandEnumerator TeachPairOnTop(Tiles tiles) {
        const Tiles top = {tiles[10], tiles[11]};
        co_yield Commands::WaitForSeconds(0.2);
        co_yield ShowBubbleAndWait({.text = Say("ftue_firstLevel_3_v2"), .offset = {0, 210}, .about = GetObjects(top)});
        LiftTiles(top);
        AllowTaps(top);
        co_yield WaitForEvent(FTUEGameState::Match);
        co_yield Commands::WaitForSeconds(0.2);
        HideBubble();
        overlay.Darken(false);
    }
};
const RegisteredLesson<FirstLevel> firstLevel;

}  // namespace

}  // namespace Corvex
