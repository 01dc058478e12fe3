#include "game/lessons/scripts/EntryLessons.h"

#include "game/config/GameConfigBehaviour.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/play/popups/ChooseTilesetIngameUI.h"
#include "game/popups/framework/PopupManager.h"

namespace Corvex {

using CommandLibrary::Ease;

Lesson::CommandEnumerator EntryLesson::Open(PlayPopupFTUE popup, Opening opening) {
    Block();
    co_yield Commands::WaitForSeconds(opening.pause);
    const Scope pulse = Pulse(popup.goalIndicators);
    co_yield Present(popup.playButton, opening.arrowFrom, {.text = Say(opening.text), .offset = {0, opening.y}},
                     {popup.goalIndicators});
}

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

// The lesson of the very first level. It relies on that level's layout: tiles 0 to 3 are the two pairs of the top row, and tiles
// 10 and 11 are a pair on top of other tiles.
class FirstLevel : public LessonOn<FirstLvlFTUE, 1, FTUEType::Game, EntryLesson> {
    CommandEnumerator Run() override {
        AllowTaps({});
        co_yield Open(*this, {0.5, "ftue_firstLevel_1_v2", 140, UpperLeft});
        co_yield WaitForLevelStart();
        {
            const Scope noPause = ForbidPause();
            co_yield Commands::WaitForSeconds(1);
            if (DataFramework::Get<GameConfigBehaviour>()->GetExperimentConfiguration().HasChooseTileSetExperiment()) {
                co_yield Popup::PopupManager::GetInstance().ShowPUAndWaitForClose<Zuzivaz::ChooseTilesetIngameUI>();
            }
            const Tiles tiles = GetTiles();
            co_yield TeachPair(tiles);
            co_yield TeachTop(tiles);
        }
        allowedTiles.reset();   // the player matches the remaining three pairs without help
        Unblock();
        for (int matches = 3; matches < 6; ++matches) co_yield WaitForEvent(FTUEGameState::Match);
        SaveAsPlayed();
    }

    CommandEnumerator TeachPair(Tiles tiles) {
        AllowTaps({tiles[1]});
        LiftTiles({tiles[1]});
        ShowArrow(tiles[1]->GetObject(), UpperLeft);
        blockDeselectTiles = true;
        co_yield ShowPopupAndWaitForAnimateIn({.text = Say("ftue_firstLevel_2_v2"), .characterIndex = IconType::Match,
                                               .offset = {0, -320}, .about = GetObjects(tiles)});
        co_yield WaitForEvent(FTUEGameState::Selection);

        LiftTiles({tiles[3]});
        HideArrow();
        co_yield Commands::WaitForSeconds(0.5);
        AllowTaps({tiles[3]});
        ShowArrow(tiles[3]->GetObject(), UpperRight);
        co_yield WaitForEvent(FTUEGameState::Selection);
        HideArrow();
        co_yield WaitForEvent(FTUEGameState::Match);

        LiftTiles({tiles[0], tiles[2]});
        blockDeselectTiles = false;
        AllowTaps({tiles[0], tiles[2]});
        co_yield WaitForEvent(FTUEGameState::Match);
        AllowTaps({});
        co_yield HidePopupAndWaitFor();
    }

    // Explains which tiles are free, and has the player match the pair on top.
    CommandEnumerator TeachTop(Tiles tiles) {
        const Tiles top = {tiles[10], tiles[11]};
        co_yield Commands::WaitForSeconds(0.2);
        co_yield ShowPopupAndWaitForAnimateIn({.text = Say("ftue_firstLevel_3_v2"), .offset = {0, 210}, .about = GetObjects(top)});
        LiftTiles(top);
        AllowTaps(top);
        co_yield WaitForEvent(FTUEGameState::Match);
        co_yield Commands::WaitForSeconds(0.2);
        HidePopup();
        overlay.Darken(false);
    }
};
const RegisteredLesson<FirstLevel> firstLevel;

}  // namespace

}  // namespace Corvex
