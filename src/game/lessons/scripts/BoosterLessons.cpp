#include "game/config/GameConfigBehaviour.h"
#include "game/config/GameConfigurationWrapper.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/lessons/FirstStock.h"
#include "game/lessons/Lesson.h"
#include "game/tutorials/EntryTutorials.h"

namespace Corvex {
namespace {

// Explains a booster in the popup before a level. Ends when the player has selected the booster.
class BoosterLesson : public Lesson {
protected:
    CommandEnumerator Teach(Handle<Engine::Button> boost, std::string text, float y, FTUEAnchorPosition arrowFrom) {
        Block();
        co_yield Present(boost, arrowFrom, {.text = std::move(text), .offset = {0, y}});
        SaveAsPlayed();
    }
};

class BombBoost : public LessonOn<BombBoostFTUE, 13, FTUEType::Menu, BoosterLesson> {
    CommandEnumerator Run() override {
        const PlbSegmentation* segment = GetConfiguration().GetPLBSegmented();
        const int tiles = segment ? 2 * segment->numberofPairReplaced : 2;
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
    CommandEnumerator Run() override {
        const FTUEManager& lessons = *FTUEManager::GetInstance();
        if (!lessons.HasPlayedFTUE(name) && !lessons.HasPlayedFTUE("HighlightBoostFTUE")) {
            GiveFirstStock(GoodType::BoostHighlight, &ConfigurationDelta::initialFlashlight, 0);
            SaveAsPlayed();
        }
        co_yield Teach(boost, Say(descriptionLoc), 100, UpperLeft);
    }
};
const RegisteredLesson<HighlightPrelevelBoost> highlightPrelevelBoost;

}  // namespace
}  // namespace Corvex
