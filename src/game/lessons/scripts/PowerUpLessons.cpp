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

// A power-up that the player meets for the first time: he gets some, and uses the first one for free.
class PowerUpLesson : public LevelLesson {
protected:
    using PowerUp = Handle<PowerUpBase>;

    bool IsNew() const { return !FTUEManager::GetInstance()->HasPlayedFTUE(name); }

    // Once, however often it is cut short.
    void GiveFirst(GoodType good, std::string ConfigurationDelta::*experiment, int count) const {
        if (!IsNew()) return;
        GiveFirstStock(good, experiment, count);
        SaveAsPlayed();
    }

    // Until he has used it. It answers when she has spoken: what it is to take back may still be under way.
    CommandEnumerator Teach(PowerUp powerUp, std::string text, IconType picture) {
        powerUp->SetAmount(powerUp->GetAmount());
        powerUp->EnableFTUEMode();
        const Scope free([powerUp] {
            if (powerUp && powerUp->IsFTUEMode()) powerUp->UsePowerUp();   // it costs again
        });
        noPause = ForbidPause();
        overlay.StayOnBoard();
        co_yield ShowPopupAndWaitForAnimateIn(
            {.text = std::move(text), .characterIndex = picture, .about = {powerUp->GetObject()}});
        co_yield WaitForInterceptionButton(powerUp->GetComponent<Engine::Button>(), UpperLeft);
        overlay.StayOnBoard();   // it opens no popup
        HidePopup();
    }

    Scope noPause;
};

class Bomb : public LessonOn<BombFTUE, 4, FTUEType::Game, PowerUpLesson> {
    CommandEnumerator Run() override {
        Block();
        GiveFirst(GoodType::PowerUpBomb, &ConfigurationDelta::initialBomb, 3);
        co_yield Commands::WaitForSeconds(1);
        co_yield WaitForLevelStart();
        const int pairs = GetConfiguration().consumablesConfiguration.powerUpBomb.blastedPairs;
        co_yield Teach(powerUp, Say("ftue_powerUps_1_v2", pairs), IconType::Bomb);
    }
};
const RegisteredLesson<Bomb> bomb;

// He also finds the pair that it shows.
class Hint : public LessonOn<HintFTUE, 4, FTUEType::Game, PowerUpLesson> {
    CommandEnumerator Run() override {
        Block();
        GiveFirst(GoodType::PowerUpHint, &ConfigurationDelta::initialHint, 6);
        co_yield WaitForLevelStart();
        co_yield Commands::WaitForSeconds(1);
        co_yield Teach(powerUp, Say("ftue_powerUps_2_v2"), IconType::Hint);
        Unblock();
        noPause.End();
        co_yield WaitForEvent(FTUEGameState::Selection);
        co_yield WaitForEvent(FTUEGameState::Match);
    }
};
const RegisteredLesson<Hint> hint;

class Undo : public LessonOn<UndoFTUE, 4, FTUEType::Game, PowerUpLesson> {
    CommandEnumerator Run() override {
        Block();
        const bool isLate = IsNew() && levelIndex > FTUEManager::GetInstance()->GetLevelIndex<UndoFTUE>();
        auto& consumables = GetPlayer().GetConsumables();
        if (IsNew() && consumables.GetPowerUpAmount(SpecialType::Undo) == 0) {
            GiveFirstStock(GoodType::PowerUpUndo, &ConfigurationDelta::initialUndo, 6);
        }
        SaveAsPlayed();
        co_yield Teach(powerUp, Say(isLate ? "ftue_powerUps_4_v2" : "ftue_powerUps_4_onRepeat_v2"), IconType::Undo);
    }
};
const RegisteredLesson<Undo> undo;

// It takes two taps: on the dart, and on what it is to hit.
class Dart : public LessonOn<DartFTUE, 2, FTUEType::Game, PowerUpLesson> {
    CommandEnumerator Run() override {
        Block();
        GiveFirst(GoodType::PowerUpDart, &ConfigurationDelta::initialPowerUpsDart, 3);
        co_yield Commands::WaitForSeconds(1);
        co_yield Teach(powerUp, Say("ftue_powerUps_5"), IconType::Dart);
        co_yield Commands::WaitForSeconds(1);
        if (tileToPoint) ShowArrow(tileToPoint->GetObject(), UpperRight);
        overlay.SetTilesAnswer(true);
        co_yield Commands::WaitWhile([dart = powerUp] { return dart && dynamic_cast<Zuzivaz::PowerUpDart&>(*dart).IsExecuting(); });
    }
};
const RegisteredLesson<Dart> dart;

class HighlightBoost : public LessonOn<HighlightBoostFTUE, 2, FTUEType::Game, PowerUpLesson> {
    CommandEnumerator Run() override {
        Block();
        GiveFirst(GoodType::BoostHighlight, &ConfigurationDelta::initialFlashlight, 0);
        co_yield Teach(powerUp, Say("ftue_highlightBoost_1_v2"), IconType::Girl);
    }
};
const RegisteredLesson<HighlightBoost> highlightBoost;

class PossibleMatch : public LessonOn<PossibleMatchFTUE, 20, FTUEType::Game, LevelLesson> {
    CommandEnumerator Run() override {
        Block();
        co_yield WaitForLevelStart();
        co_yield Commands::WaitForSeconds(0.1);
        SaveAsPlayed();
        ShowArrow(possibleMatchIndicator, LowerRight);
        co_yield ShowPopupAndWaitForAnyTouch(
            {.text = Say("possible_matches_ftue_v2"), .about = {possibleMatchIndicator}, .withMask = true});
        if (onShowPowerUpPanel) onShowPowerUpPanel();
        const Scope calm(onFTUEDone);
        ShowArrow(powerUpPanel, UpperCenter);
        co_yield ShowPopupAndWaitForAnyTouch(
            {.text = Say("possible_matches_ftue_v2_step2"), .about = {powerUpPanel}, .withMask = true});
    }
};
const RegisteredLesson<PossibleMatch> possibleMatch;

}  // namespace
}  // namespace Corvex
