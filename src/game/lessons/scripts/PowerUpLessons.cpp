#include "game/config/GameConfigBehaviour.h"
#include "game/config/GameConfigurationWrapper.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/lessons/FirstStock.h"
#include "game/lessons/LevelLesson.h"
#include "game/play/hud/PowerUpKinds.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserConsumables.h"
#include "game/tutorials/PowerUpTutorials.h"

namespace Corvex {

using Zuzivaz::PowerUpBase;
using Zuzivaz::SpecialType;

namespace {

// Introduces a power-up. The player gets a first stock, and uses the power-up once for free.
class PowerUpLesson : public LevelLesson {
protected:
    using PowerUp = Handle<PowerUpBase>;

    bool IsNew() const { return !FTUEManager::GetInstance()->HasPlayedFTUE(name); }

    // Gives the player some power-ups to try: `usualCount`, or the bundle of an experiment. Saves the lesson as played right away.
    // Otherwise players could interrupt the lesson to get the power-ups again.
    void GiveFirstStockOnce(GoodType good, int usualCount, std::string ConfigurationDelta::*experiment) const {
        if (!IsNew()) return;
        GiveFirstStock(good, usualCount, experiment);
        SaveAsPlayed();
    }

    // A lesson is a tutorial, which is drawn above the game. This part explains a power-up in a speech bubble, and waits until the
    // player has used it by tapping its button. The player doesn't lose a power-up this time.
    CommandEnumerator Teach(PowerUp powerUp, std::string text, IconType picture) {
        ShowCurrentStock(*powerUp);   // the lesson may have just given the player some
        const Scope freeUse = MakeNextUseFree(powerUp);   // until this function ends
        noPause = ForbidPause();                          // until the lesson ends, or needs this no longer
        overlay.LetPopupsCoverLesson();                   // messages such as "Connection lost" must stay visible
        co_yield ShowBubbleAndWait({.text = std::move(text), .characterIndex = picture, .about = {powerUp->GetObject()}});
        co_yield WaitForButtonTap(powerUp->GetComponent<Engine::Button>(), /*arrowFrom=*/UpperLeft);
        // WaitForButtonTap() expects that the button opens a popup, and that the lesson explains it. So the lesson would cover the
        // next popup. But the button of a power-up opens none, so the next popup can only be a message.
        overlay.LetPopupsCoverLesson();
        HideBubble();
    }

    Scope noPause;

private:
    static void ShowCurrentStock(PowerUpBase& powerUp) { powerUp.SetAmount(powerUp.GetAmount()); }

    // The player can use the power-up once without losing one. The offer ends with the returned Scope.
    static Scope MakeNextUseFree(PowerUp powerUp) {
        powerUp->EnableFTUEMode();
        return Scope([powerUp] {
            // In spite of its name, UsePowerUp() only ends the offer here. The player doesn't lose a power-up.
            if (powerUp && powerUp->IsFTUEMode()) powerUp->UsePowerUp();
        });
    }
};

class Bomb : public LessonOn<BombFTUE, 4, FTUEType::Game, PowerUpLesson> {
    // The tutorial of the bomb, a power-up that removes some pairs of tiles at once. The player gets three bombs, or another number
    // in an experiment. When the level has started, they have to use one.
    CommandEnumerator Run() override {
        BlockOtherInput();
        GiveFirstStockOnce(GoodType::PowerUpBomb, /*usualCount=*/3, /*experiment=*/&ConfigurationDelta::initialBomb);
        co_yield Commands::WaitForSeconds(1);
        co_yield WaitForLevelStart();
        const int pairs = GetConfiguration().consumablesConfiguration.powerUpBomb.blastedPairs;
        co_yield Teach(powerUp, Say("ftue_powerUps_1_v2", pairs), IconType::Bomb);   // waits until the player has used a bomb
    }
};
const RegisteredLesson<Bomb> bomb;

class Hint : public LessonOn<HintFTUE, 4, FTUEType::Game, PowerUpLesson> {
    // The tutorial of the hint, a power-up that shows two matching tiles. The player gets six hints, or another number in an
    // experiment. When the level has started, they have to use one, and then match two tiles.
    CommandEnumerator Run() override {
        BlockOtherInput();
        GiveFirstStockOnce(GoodType::PowerUpHint, /*usualCount=*/6, /*experiment=*/&ConfigurationDelta::initialHint);
        co_yield WaitForLevelStart();
        co_yield Commands::WaitForSeconds(1);
        co_yield Teach(powerUp, Say("ftue_powerUps_2_v2"), IconType::Hint);   // waits until the player has used a hint
        UnblockInput();
        noPause.End();   // the player can pause the level again, which Teach() has prevented
        co_yield WaitForEvent(FTUEGameState::Selection);   // the player has tapped the first tile
        co_yield WaitForEvent(FTUEGameState::Match);
    }
};
const RegisteredLesson<Hint> hint;

class Undo : public LessonOn<UndoFTUE, 4, FTUEType::Game, PowerUpLesson> {
    // The tutorial of undo, a power-up that takes back the last match. It starts after a match. The player has to use undo once.
    // The first time, they get six undos, or another number in an experiment, unless they already have some from a gift.
    CommandEnumerator Run() override {
        BlockOtherInput();
        const bool isFirstTime = IsNew();
        const bool hasNoUndo = GetPlayer().GetConsumables().GetPowerUpAmount(SpecialType::Undo) == 0;
        if (isFirstTime && hasNoUndo) {
            GiveFirstStock(GoodType::PowerUpUndo, /*usualCount=*/6, /*experiment=*/&ConfigurationDelta::initialUndo);
        }
        // Older versions of the game had no undo. Players who had already passed this tutorial's level see it in a later one. Their
        // text says that undo is new.
        const bool isLaterThanUsual = levelIndex > FTUEManager::GetInstance()->GetLevelIndex<UndoFTUE>();
        const char* text = isFirstTime && isLaterThanUsual ? "ftue_powerUps_4_v2" : "ftue_powerUps_4_onRepeat_v2";
        SaveAsPlayed();   // at once, so that players who interrupt the tutorial don't get more undos the next time
        co_yield Teach(powerUp, Say(text), IconType::Undo);   // waits until the player has used undo
    }
};
const RegisteredLesson<Undo> undo;

class Dart : public LessonOn<DartFTUE, 2, FTUEType::Game, PowerUpLesson> {
    // The tutorial of the dart, a power-up that hits a single tile. The player gets three darts, or another number in an
    // experiment. To use one, they tap the dart's button, and then the tile that it should hit. The tutorial suggests a tile
    // (`tileToPoint`), but the player can choose another one.
    CommandEnumerator Run() override {
        BlockOtherInput();
        // Also saves the tutorial as played, so that players can't interrupt it to get more darts.
        GiveFirstStockOnce(GoodType::PowerUpDart, /*usualCount=*/3, /*experiment=*/&ConfigurationDelta::initialPowerUpsDart);
        co_yield Commands::WaitForSeconds(1);
        co_yield Teach(powerUp, Say("ftue_powerUps_5"), IconType::Dart);   // waits until the player has tapped the dart's button
        co_yield Commands::WaitForSeconds(1);
        if (tileToPoint) ShowArrow(tileToPoint->GetObject(), /*from=*/UpperRight);
        overlay.LetTapsReachTiles();
        const auto isChoosingTile = [button = powerUp] {
            return button && dynamic_cast<Zuzivaz::PowerUpDart&>(*button).IsAiming();
        };
        co_yield Commands::WaitWhile(isChoosingTile);
    }
};
const RegisteredLesson<Dart> dart;

class HighlightBoost : public LessonOn<HighlightBoostFTUE, 2, FTUEType::Game, PowerUpLesson> {
    // The tutorial of the flashlight, a power-up that highlights all free tiles. The player has to use it once.
    CommandEnumerator Run() override {
        BlockOtherInput();
        // Only players in an experiment get flashlights to keep. For all others, Teach() lets them use one for free.
        GiveFirstStockOnce(GoodType::BoostHighlight, /*usualCount=*/0, /*experiment=*/&ConfigurationDelta::initialFlashlight);
        co_yield Teach(powerUp, Say("ftue_highlightBoost_1_v2"), IconType::Girl);   // waits until the player has used it
    }
};
const RegisteredLesson<HighlightBoost> highlightBoost;

class PossibleMatch : public LessonOn<PossibleMatchFTUE, 20, FTUEType::Game, LevelLesson> {
    // In a level, the player sees how many matches are possible at the moment. This tutorial explains the number, and that
    // power-ups help when it is low.
    CommandEnumerator Run() override {
        BlockOtherInput();
        co_yield WaitForLevelStart();
        co_yield Commands::WaitForSeconds(0.1);
        SaveAsPlayed();   // even if the player leaves the level now, later levels don't repeat the tutorial
        ShowArrow(possibleMatchIndicator, /*from=*/LowerRight);
        co_yield ShowBubbleUntilTap({.text = Say("possible_matches_ftue_v2"), .about = {possibleMatchIndicator}, .withMask = true});
        if (startPowerUpAnimation) startPowerUpAnimation();
        const Scope animation(stopPowerUpAnimation);   // called at the end, or when the player interrupts the tutorial
        ShowArrow(powerUpPanel, /*from=*/UpperCenter);
        co_yield ShowBubbleUntilTap({.text = Say("possible_matches_ftue_v2_step2"), .about = {powerUpPanel}, .withMask = true});
    }
};
const RegisteredLesson<PossibleMatch> possibleMatch;

}  // namespace
}  // namespace Corvex
