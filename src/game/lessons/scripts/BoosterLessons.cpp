#include "game/config/GameConfigBehaviour.h"
#include "game/config/GameConfigurationWrapper.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/lessons/FirstStock.h"
#include "game/lessons/Lesson.h"
#include "game/tutorials/EntryTutorials.h"

namespace Corvex {
namespace {

class BoosterLesson : public Lesson {
protected:
    // Explains a booster in the popup before a level. Ends when the player has selected the booster.
    CommandEnumerator Teach(Handle<Engine::Button> boost, std::string text, float y, FTUEAnchorPosition arrowFrom) {
        BlockOtherInput();
        co_yield ExplainUntilPressed(boost, arrowFrom, {.text = std::move(text), .offset = {0, y}});
        SaveAsPlayed();
    }
};

class BombBoost : public LessonOn<BombBoostFTUE, 13, FTUEType::Menu, BoosterLesson> {
    CommandEnumerator Run() override {
        const PlbSegmentation* strength = GetConfiguration().GetPLBSegmented();   // null if this player has the usual booster
        const int tiles = strength ? 2 * strength->numberofPairReplaced : 2;
        co_yield Teach(boost, Say("ftue_bombBoost_1_v2", tiles), 53, UpperLeft);
    }
};
const RegisteredLesson<BombBoost> bombBoost;

class ScoreBoost : public LessonOn<ScoreBoostFTUE, 26, FTUEType::Game, BoosterLesson> {
    CommandEnumerator Run() override {
        const int tiles = GetConfiguration().consumablesConfiguration.boostScore.tileCount;
        co_yield Teach(boost, Say("ftue_comboBoost_1_v2", tiles), 53, UpperRight);
    }
};
const RegisteredLesson<ScoreBoost> scoreBoost;

class DogBoost : public LessonOn<DogBoostFTUE, 21, FTUEType::Game, BoosterLesson> {
    CommandEnumerator Run() override {
        const int tiles = GetConfiguration().consumablesConfiguration.boostBunny.tileCount;
        co_yield Teach(boost, Say("ftue_dogBoost_1_v2", tiles), 53, UpperRight);
    }
};
const RegisteredLesson<DogBoost> dogBoost;

class UnlimitedTimeBoost : public LessonOn<UnlimitedTimeBoostFTUE, 13, FTUEType::Game, BoosterLesson> {
    CommandEnumerator Run() override { co_yield Teach(boost, Say("ftue_unlimitedBooster_v2"), 53, UpperLeft); }
};
const RegisteredLesson<UnlimitedTimeBoost> unlimitedTimeBoost;

class HighlightPrelevelBoost : public LessonOn<HighlightPrelevelBoostFTUE, 13, FTUEType::Game, BoosterLesson> {
    // Explains the flashlight, which highlights free tiles.
    CommandEnumerator Run() override {
        GiveFirstFlashlights();
        co_yield Teach(boost, Say(descriptionLoc), /*y=*/100, UpperLeft);
    }

    // Gives some flashlights to players in an experiment, unless they got them in an earlier lesson about the flashlight. Saves the
    // lesson as played right away. Otherwise, players could interrupt it to get more.
    void GiveFirstFlashlights() const {
        const FTUEManager& lessons = *FTUEManager::GetInstance();
        if (lessons.HasPlayedFTUE(name) || lessons.HasPlayedFTUE("HighlightBoostFTUE")) return;
        GiveFirstStock(GoodType::BoostHighlight, /*usualCount=*/0, /*experiment=*/&ConfigurationDelta::initialFlashlight);
        SaveAsPlayed();
    }
};
const RegisteredLesson<HighlightPrelevelBoost> highlightPrelevelBoost;

}  // namespace
}  // namespace Corvex
