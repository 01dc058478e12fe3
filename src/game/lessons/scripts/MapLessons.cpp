#include <algorithm>

#include "game/foundation/hub/DataFramework.h"
#include "game/lessons/Lesson.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserProgress.h"
#include "game/tutorials/EventTutorials.h"

namespace Corvex {
namespace {

class StartGame : public LessonOn<StartGameFTUE, 0, FTUEType::Menu> {
    // The first tutorial of the game. It welcomes a new player on the map, and ends when they tap the button of the first level.
    // Unlike other tutorials, it starts again and again until the player has won this level. So it doesn't call SaveAsPlayed().
    CommandEnumerator Run() override {
        BlockOtherInput();
        const Objects brightObjects = {avatarObject};   // the player's picture on the map; the rest of the screen is dark
        co_yield ExplainUntilPressed(levelButton, /*arrowFrom=*/LeftCenter, {.text = Say("ftue_gameStart_2"), .offset = {0, 40}},
                                     brightObjects);
    }
};
const RegisteredLesson<StartGame> startGame;

// Lessons that only announce something new, and point at its button.
struct News {
    std::string_view lesson;
    const char* text;   // empty if there is only an arrow
    float bubbleY;      // preferred height of the speech bubble
    FTUEAnchorPosition arrowFrom;
};
constexpr News news[] = {
    {"OpenGateFTUE", "ftue_openGate_1_v2", 0, FTUEAnchorPosition::UpperLeft},
    {"ClickTicketUiFTUE", "", 0, FTUEAnchorPosition::UpperLeft},
    {"LandMarkFixedFTUE", "ftue_landmark_1_v2", -300, FTUEAnchorPosition::UpperRight},
    {"SelfieFTUE", "ftue_landmark_2_v2", 0, FTUEAnchorPosition::LowerLeft},
    {"WorldUnlockedFTUE", "ftue_newWorld_1_v2", 340, FTUEAnchorPosition::LowerLeft},
    {"ClubFTUE", "ftue_club_1_v2", 0, FTUEAnchorPosition::LowerRight},
    {"PiggyBankFTUE", "ftue_piggyBank_step0_v2", -200, FTUEAnchorPosition::UpperLeft},
};

template <class FTUE, int step>
class Tell : public LessonOn<FTUE, step, FTUEType::Menu> {
    // Several tutorials only announce something new, for example clubs. This function runs all of them. It points at the button of
    // the new thing, and waits until the player taps it.
    Lesson::CommandEnumerator Run() override {
        const News& item = *std::ranges::find(news, this->name, &News::lesson);   // `news` is a table with their texts
        this->BlockOtherInput();
        co_yield this->ExplainUntilPressed(this->button, item.arrowFrom,
                                           {.text = this->Say(item.text), .offset = {0, item.bubbleY}});
        this->SaveAsPlayed();
    }
};
const RegisteredLesson<Tell<OpenGateFTUE, 16>> openGate;
const RegisteredLesson<Tell<ClickTicketUiFTUE, 37>> clickTicketUi;
const RegisteredLesson<Tell<LandMarkFixedFTUE, 9>> landMarkFixed;
const RegisteredLesson<Tell<SelfieFTUE, 10>> selfie;
const RegisteredLesson<Tell<WorldUnlockedFTUE, 33>> worldUnlocked;
const RegisteredLesson<Tell<ClubFTUE, 29>> club;
const RegisteredLesson<Tell<PiggyBankFTUE, 14>> piggyBank;

class ClosedBarrierReached : public LessonOn<ClosedBarrierReachedFTUE, 15, FTUEType::Menu> {
    // This tutorial starts when the player reaches a closed gate on the map. It explains that they need a ticket, on which they
    // collect souvenirs from levels. Then they tap the ticket (`button`), to see which levels have the missing souvenirs.
    CommandEnumerator Run() override {
        BlockOtherInput();
        co_yield ShowBubbleUntilTap({.text = Say("ftue_closedBarrier_1_v2"), .characterIndex = IconType::Ticket, .withMask = true});
        co_yield ExplainUntilPressed(button, /*arrowFrom=*/UpperLeft, {.text = Say("ftue_closedBarrier_2")});
        co_yield ShowBubbleUntilTap({.text = Say("ftue_closedBarrier_3"), .offset = {0, 237}});
        SaveAsPlayed();
    }
};
const RegisteredLesson<ClosedBarrierReached> closedBarrierReached;

class Dog : public LessonOn<DogFTUE, 18, FTUEType::Menu> {
    // This tutorial explains the dog on the map. The dog runs some levels ahead of the player, who gets a gift for catching up.
    CommandEnumerator Run() override {
        BlockOtherInput();
        // First the dog itself says something. Then the usual speaker of tutorials explains what it does.
        co_yield ShowBubbleUntilTap(
            {.text = Say("ftue_dog_1"), .characterIndex = IconType::Dog, .offset = {0, -355}, .about = {dog}, .withMask = true});
        co_yield ShowBubbleUntilTap({.text = Say("ftue_dog_2"), .offset = {0, 213}, .about = {dog}, .withMask = true});
        SaveAsPlayed();
    }
};
const RegisteredLesson<Dog> dog;

class Profile : public LessonOn<ProfileFTUE, 19, FTUEType::Menu> {
    // This tutorial shows the player where they can choose their name and picture. They tap three buttons. The settings button on
    // the map opens a small menu. The info button in this menu opens a popup, and the button there opens the player's profile.
    CommandEnumerator Run() override {
        BlockOtherInput();
        ShowBubble({.text = Say("ftue_social_1_v2"), .offset = {0, -100}, .about = {settingsButton->GetObject()}});
        co_yield WaitForToggleTap(settingsButton, /*arrowFrom=*/LowerLeft);
        co_yield HideBubbleAndWait();
        co_yield WaitForButtonTap(infoButton, /*arrowFrom=*/LowerLeft);
        co_yield WaitUntil([this] { return static_cast<bool>(profileButton); });   // set by the popup when it has opened
        co_yield WaitForButtonTap(profileButton, /*arrowFrom=*/LowerRight);
        co_yield WaitUntil([this] { return overlay.HasNewPopup(); });   // the profile
        co_yield ShowBubbleUntilTap({.text = Say("ftue_social_2_v2"), .offset = {0, -440}, .withMask = true});
        TellServerThatLessonIsPlayed();   // the server has a value of its own for this tutorial
        SaveAsPlayed();
    }

    // Despite its name, this value has nothing to do with tile sets.
    static void TellServerThatLessonIsPlayed() { GetPlayer().GetProgress().SetTileSetsLevelReached(true); }
};
const RegisteredLesson<Profile> profile;

class EndOfContent : public LessonOn<EOCFTUE, 41, FTUEType::Menu> {
    // Explains the Lantern Festival (EOC), which has new levels for players who have finished the last city.
    CommandEnumerator Run() override {
        BlockOtherInput();
        co_yield ShowBubbleUntilTap({.text = Say("ftue_eoc_1_v2"), .withMask = true});
        if (eocRankingContainer) {   // the button with the player's rank in the festival; null if the map doesn't show it
            co_yield ShowBubbleUntilTap({.text = Say("ftue_eoc_2_v3"), .about = {eocRankingContainer}, .withMask = true});
        }
        co_yield ExplainUntilPressed(button, LowerCenter, {.text = Say("ftue_eoc_3"), .offset = {0, 75}});
        SaveAsPlayed();
    }
};
const RegisteredLesson<EndOfContent> endOfContent;

}  // namespace
}  // namespace Corvex
