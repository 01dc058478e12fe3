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
        // Most buttons in lessons open a popup that the lesson explains. So after a tap, the lesson would cover the next popup. But
        // power-ups open none, and messages must stay visible.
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
    // Introduces the bomb, which removes some pairs from the board.
    CommandEnumerator Run() override {
        BlockOtherInput();
        GiveFirstStockOnce(GoodType::PowerUpBomb, /*usualCount=*/3, /*experiment=*/&ConfigurationDelta::initialBomb);
        co_yield Commands::WaitForSeconds(1);
        co_yield WaitForLevelStart();
        const int pairs = GetConfiguration().consumablesConfiguration.powerUpBomb.blastedPairs;
        co_yield Teach(powerUp, Say("ftue_powerUps_1_v2", pairs), IconType::Bomb);
    }
};
const RegisteredLesson<Bomb> bomb;

class Hint : public LessonOn<HintFTUE, 4, FTUEType::Game, PowerUpLesson> {
    // Introduces the hint. After it has shown a pair, waits until the player has matched two tiles.
    CommandEnumerator Run() override {
        BlockOtherInput();
        GiveFirstStockOnce(GoodType::PowerUpHint, /*usualCount=*/6, /*experiment=*/&ConfigurationDelta::initialHint);
        co_yield WaitForLevelStart();
        co_yield Commands::WaitForSeconds(1);
        co_yield Teach(powerUp, Say("ftue_powerUps_2_v2"), IconType::Hint);
        UnblockInput();
        noPause.End();   // Teach() has prevented a pause until now
        co_yield WaitForEvent(FTUEGameState::Selection);
        co_yield WaitForEvent(FTUEGameState::Match);
    }
};
const RegisteredLesson<Hint> hint;

class Undo : public LessonOn<UndoFTUE, 4, FTUEType::Game, PowerUpLesson> {
    // Introduces undo after a match.
    CommandEnumerator Run() override {
        BlockOtherInput();
        // Players who see this lesson for the first time in a later level have played an older version of the game without undo.
        // Their text says that undo is new. All others get a neutral text, whose key "onRepeat" is misleading.
        const bool isNewInGame = IsNew() && levelIndex > FTUEManager::GetInstance()->GetLevelIndex<UndoFTUE>();
        auto& consumables = GetPlayer().GetConsumables();
        const bool hasNothingToTry = consumables.GetPowerUpAmount(SpecialType::Undo) == 0;   // gifts can contain undos, too
        if (IsNew() && hasNothingToTry) {
            GiveFirstStock(GoodType::PowerUpUndo, /*usualCount=*/6, /*experiment=*/&ConfigurationDelta::initialUndo);
        }
        SaveAsPlayed();
        co_yield Teach(powerUp, Say(isNewInGame ? "ftue_powerUps_4_v2" : "ftue_powerUps_4_onRepeat_v2"), IconType::Undo);
    }
};
const RegisteredLesson<Undo> undo;

class Dart : public LessonOn<DartFTUE, 2, FTUEType::Game, PowerUpLesson> {
    // Introduces the dart. It takes two taps: one on its button, and one on the tile that it should hit.
    CommandEnumerator Run() override {
        BlockOtherInput();
        GiveFirstStockOnce(GoodType::PowerUpDart, /*usualCount=*/3, /*experiment=*/&ConfigurationDelta::initialPowerUpsDart);
        co_yield Commands::WaitForSeconds(1);
        co_yield Teach(powerUp, Say("ftue_powerUps_5"), IconType::Dart);
        co_yield Commands::WaitForSeconds(1);
        if (tileToPoint) ShowArrow(tileToPoint->GetObject(), UpperRight);
        overlay.LetTapsReachTiles();
        // Waits until the player has chosen a tile for the dart.
        co_yield Commands::WaitWhile([dart = powerUp] { return dart && dynamic_cast<Zuzivaz::PowerUpDart&>(*dart).IsAiming(); });
    }
};
const RegisteredLesson<Dart> dart;

class HighlightBoost : public LessonOn<HighlightBoostFTUE, 2, FTUEType::Game, PowerUpLesson> {
    // Introduces the flashlight, which highlights free tiles. Only players in an experiment get some to try.
    CommandEnumerator Run() override {
        BlockOtherInput();
        GiveFirstStockOnce(GoodType::BoostHighlight, /*usualCount=*/0, /*experiment=*/&ConfigurationDelta::initialFlashlight);
        co_yield Teach(powerUp, Say("ftue_highlightBoost_1_v2"), IconType::Girl);
    }
};
const RegisteredLesson<HighlightBoost> highlightBoost;

class PossibleMatch : public LessonOn<PossibleMatchFTUE, 20, FTUEType::Game, LevelLesson> {
    // Explains the number of possible matches, and that power-ups help when there are only a few.
    CommandEnumerator Run() override {
        BlockOtherInput();
        co_yield WaitForLevelStart();
        co_yield Commands::WaitForSeconds(0.1);
        SaveAsPlayed();   // even if the player leaves the level now, later levels don't repeat the lesson
        ShowArrow(possibleMatchIndicator, LowerRight);
        co_yield ShowBubbleUntilTap({.text = Say("possible_matches_ftue_v2"), .about = {possibleMatchIndicator}, .withMask = true});
        if (startPowerUpAnimation) startPowerUpAnimation();
        const Scope animation(stopPowerUpAnimation);   // called at the end, even if the lesson is interrupted
        ShowArrow(powerUpPanel, UpperCenter);
        co_yield ShowBubbleUntilTap({.text = Say("possible_matches_ftue_v2_step2"), .about = {powerUpPanel}, .withMask = true});
    }
};
const RegisteredLesson<PossibleMatch> possibleMatch;

}  // namespace
}  // namespace Corvex
