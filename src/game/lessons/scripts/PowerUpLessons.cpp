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

    // Gives the player `count` of a power-up to try, unless an experiment gives them a different bundle. Saves the lesson as played
    // right away. Otherwise players could interrupt the lesson to get the stock again.
    void GiveFirstStockOnce(GoodType good, int count, std::string ConfigurationDelta::*experiment) const {
        if (!IsNew()) return;
        GiveFirstStock(good, count, experiment);
        SaveAsPlayed();
    }

    // Explains the power-up, and waits until the player uses it. The button only reacts after the speech bubble has
    // appeared. So the last match can finish its animation before the player undoes it.
    CommandEnumerator Teach(PowerUp powerUp, std::string text, IconType picture) {
        powerUp->SetAmount(powerUp->GetAmount());   // shows the first stock
        powerUp->EnableFTUEMode();                  // the next use is free
        const Scope free([powerUp] {
            if (powerUp && powerUp->IsFTUEMode()) powerUp->UsePowerUp();   // only ends the free mode: nothing is used up
        });
        noPause = ForbidPause();   // ends with the lesson, if it doesn't end earlier
        overlay.ExpectNoPopup();   // any popup that opens now, such as "Connection lost", covers the lesson
        co_yield ShowBubbleAndWait({.text = std::move(text), .characterIndex = picture, .about = {powerUp->GetObject()}});
        co_yield WaitForInterceptionButton(powerUp->GetComponent<Engine::Button>(), UpperLeft);
        overlay.ExpectNoPopup();   // after a tap, lessons expect a popup from the button, but power-ups don't open any
        HideBubble();
    }

    Scope noPause;
};

class Bomb : public LessonOn<BombFTUE, 4, FTUEType::Game, PowerUpLesson> {
    // Introduces the bomb, which removes some pairs from the board.
    CommandEnumerator Run() override {
        BlockOtherInput();
        GiveFirstStockOnce(GoodType::PowerUpBomb, /*count=*/3, /*experiment=*/&ConfigurationDelta::initialBomb);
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
        GiveFirstStockOnce(GoodType::PowerUpHint, /*count=*/6, /*experiment=*/&ConfigurationDelta::initialHint);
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
    // Introduces undo after a match. Players who are already past its level have played an older version without undo. They are
    // told that it is new in the game. The text "onRepeat" is for everybody else.
    CommandEnumerator Run() override {
        BlockOtherInput();
        const bool isNewInGame = IsNew() && levelIndex > FTUEManager::GetInstance()->GetLevelIndex<UndoFTUE>();
        auto& consumables = GetPlayer().GetConsumables();
        const bool hasNothingToTry = consumables.GetPowerUpAmount(SpecialType::Undo) == 0;   // undos can also come from gifts
        if (IsNew() && hasNothingToTry) {
            GiveFirstStock(GoodType::PowerUpUndo, /*count=*/6, /*experiment=*/&ConfigurationDelta::initialUndo);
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
        GiveFirstStockOnce(GoodType::PowerUpDart, /*count=*/3, /*experiment=*/&ConfigurationDelta::initialPowerUpsDart);
        co_yield Commands::WaitForSeconds(1);
        co_yield Teach(powerUp, Say("ftue_powerUps_5"), IconType::Dart);
        co_yield Commands::WaitForSeconds(1);
        if (tileToPoint) ShowArrow(tileToPoint->GetObject(), UpperRight);
        overlay.AllowTiles();
        // The dart is executing until the player has chosen the tile.
        co_yield Commands::WaitWhile([dart = powerUp] { return dart && dynamic_cast<Zuzivaz::PowerUpDart&>(*dart).IsAiming(); });
    }
};
const RegisteredLesson<Dart> dart;

class HighlightBoost : public LessonOn<HighlightBoostFTUE, 2, FTUEType::Game, PowerUpLesson> {
    // Introduces the flashlight, which highlights free tiles. Only players in an experiment get some to try.
    CommandEnumerator Run() override {
        BlockOtherInput();
        GiveFirstStockOnce(GoodType::BoostHighlight, /*count=*/0, /*experiment=*/&ConfigurationDelta::initialFlashlight);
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
        SaveAsPlayed();
        ShowArrow(possibleMatchIndicator, LowerRight);
        co_yield ShowBubbleUntilTap({.text = Say("possible_matches_ftue_v2"), .about = {possibleMatchIndicator}, .withMask = true});
        if (onShowPowerUpPanel) onShowPowerUpPanel();
        const Scope end(onFTUEDone);   // called at the end, even if the lesson is interrupted
        ShowArrow(powerUpPanel, UpperCenter);
        co_yield ShowBubbleUntilTap({.text = Say("possible_matches_ftue_v2_step2"), .about = {powerUpPanel}, .withMask = true});
    }
};
const RegisteredLesson<PossibleMatch> possibleMatch;

}  // namespace
}  // namespace Corvex
