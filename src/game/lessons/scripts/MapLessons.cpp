#include "game/lessons/Lesson.h"
#include "game/tutorials/MapTutorials.h"

namespace Corvex {
namespace {

// A new player's first tap.
class StartGame : public LessonOn<StartGameFTUE, 0, FTUEType::Menu> {
    CommandEnumerator Run() override {
        Block();
        ShowArrow(levelButton, LeftCenter);
        ShowPopup({.text = Say("ftue_gameStart_2"), .offset = {0, 40}, .about = {levelButton->GetObject(), avatarObject}});
        co_yield WaitForInterceptionButton(levelButton, {avatarObject});
    }
};
const RegisteredLesson<StartGame> startGame;

}  // namespace
}  // namespace Corvex
