#include <algorithm>

#include "game/foundation/hub/DataFramework.h"
#include "game/lessons/Lesson.h"
#include "game/popups/framework/PopupManager.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserProgress.h"
#include "game/tutorials/EventTutorials.h"

namespace Corvex {
namespace {

using Popup::PopupManager;

// Welcomes a new player, and points at the first level.
class StartGame : public LessonOn<StartGameFTUE, 0, FTUEType::Menu> {
    CommandEnumerator Run() override {
        BlockOtherInput();
        co_yield ExplainUntilPressed(levelButton, LeftCenter, {.text = Say("ftue_gameStart_2"), .offset = {0, 40}}, {avatarObject});
    }
};
const RegisteredLesson<StartGame> startGame;

// Lessons that only announce something new, and point at its button.
struct News {
    std::string_view lesson;
    const char* text;   // empty if there is only an arrow
    float y;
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
    // Points at the button of something new, with the text from the table, and waits until the player taps the button.
    Lesson::CommandEnumerator Run() override {
        const News& item = *std::ranges::find(news, this->name, &News::lesson);
        this->BlockOtherInput();
        co_yield this->ExplainUntilPressed(this->button, item.arrowFrom, {.text = this->Say(item.text), .offset = {0, item.y}});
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
    // Explains a closed gate: it opens when the player has collected all souvenirs on the gate's ticket.
    CommandEnumerator Run() override {
        BlockOtherInput();
        co_yield ShowBubbleUntilTap({.text = Say("ftue_closedBarrier_1_v2"), .characterIndex = IconType::Ticket, .withMask = true});
        co_yield ExplainUntilPressed(button, UpperLeft, {.text = Say("ftue_closedBarrier_2")});
        co_yield ShowBubbleUntilTap({.text = Say("ftue_closedBarrier_3"), .offset = {0, 237}});
        SaveAsPlayed();
    }
};
const RegisteredLesson<ClosedBarrierReached> closedBarrierReached;

class Dog : public LessonOn<DogFTUE, 18, FTUEType::Menu> {
    // Explains the dog on the map, which runs ahead of the player. They get a gift if they catch up.
    CommandEnumerator Run() override {
        BlockOtherInput();
        co_yield ShowBubbleUntilTap(
            {.text = Say("ftue_dog_1"), .characterIndex = IconType::Dog, .offset = {0, -355}, .about = {dog}, .withMask = true});
        co_yield ShowBubbleUntilTap({.text = Say("ftue_dog_2"), .offset = {0, 213}, .about = {dog}, .withMask = true});
        SaveAsPlayed();
    }
};
const RegisteredLesson<Dog> dog;

class Profile : public LessonOn<ProfileFTUE, 19, FTUEType::Menu> {
    // Leads from the settings button to the player's profile.
    CommandEnumerator Run() override {
        BlockOtherInput();
        ShowBubble({.text = Say("ftue_social_1_v2"), .offset = {0, -100}, .about = {settingsButton->GetObject()}});
        co_yield WaitForToggleTap(settingsButton, LowerLeft);
        {
            const Scope unfolded = KeepUnfolded();
            co_yield HideBubbleAndWait();
            co_yield WaitForButtonTap(infoButton, LowerLeft);
        }
        co_yield WaitUntil([this] { return static_cast<bool>(profileButton); });
        co_yield WaitForButtonTap(profileButton, LowerRight);
        co_yield WaitUntil([this] { return overlay.HasNewPopup(); });
        co_yield ShowBubbleUntilTap({.text = Say("ftue_social_2_v2"), .offset = {0, -440}, .withMask = true});
        TellServerThatLessonIsPlayed();
        SaveAsPlayed();
    }

    // The server calls this value so, although it has nothing to do with tile sets.
    static void TellServerThatLessonIsPlayed() { GetPlayer().GetProgress().SetTileSetsLevelReached(true); }

    // Opening a popup closes the menu of the settings button. As long as the returned Scope exists, opens that menu again after the
    // last popup has closed.
    Scope KeepUnfolded() {
        const auto token = PopupManager::lastPopupClosing.Add([toggle = settingsButton] {
            if (toggle) toggle->SetOn(true);
        });
        return Scope([token] { PopupManager::lastPopupClosing.Remove(token); });
    }
};
const RegisteredLesson<Profile> profile;

class EndOfContent : public LessonOn<EOCFTUE, 41, FTUEType::Menu> {
    // Explains the Lantern Festival, which has new levels for players who have finished the last city.
    CommandEnumerator Run() override {
        BlockOtherInput();
        co_yield ShowBubbleUntilTap({.text = Say("ftue_eoc_1_v2"), .withMask = true});
        if (eocRankingContainer) {
            co_yield ShowBubbleUntilTap({.text = Say("ftue_eoc_2_v3"), .about = {eocRankingContainer}, .withMask = true});
        }
        co_yield ExplainUntilPressed(button, LowerCenter, {.text = Say("ftue_eoc_3"), .offset = {0, 75}});
        SaveAsPlayed();
    }
};
const RegisteredLesson<EndOfContent> endOfContent;

}  // namespace
}  // namespace Corvex
