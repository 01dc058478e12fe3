#include <algorithm>

#include "game/lessons/LevelLesson.h"
#include "game/tutorials/PowerUpTutorials.h"

namespace Corvex {
namespace {

using Zuzivaz::SpecialType;

class Continue : public LessonOn<ContinueFTUE, 12, FTUEType::Game, LevelLesson> {
    // Explains the offer to continue a lost level. If the offer is free this time, the player has to accept it.
    CommandEnumerator Run() override {
        BlockOtherInput();
        overlay.StayInFrontOfExplainedPopup();   // the lesson explains the popup with the offer
        co_yield Commands::WaitForSeconds(1);
        FTUEPopupData speech = {.text = Say(GetText()), .offset = {0, -345}};
        if (isFree) {
            co_yield ExplainUntilPressed(continueButton, UpperLeft, std::move(speech));
        } else {
            speech.about = {continueButton->GetObject()};
            speech.withMask = true;
            co_yield ShowBubbleUntilTap(std::move(speech));
        }
        SaveAsPlayed();
    }

    // Returns the key of the text about the power-up that lets the player continue.
    const char* GetText() const {
        switch (specialType) {
            case SpecialType::Bomb: return isFree ? "ftue_continue_bomb" : "ftue_continue_bomb_noFreeBomb";
            case SpecialType::Time: return "ftue_continue_time";
            case SpecialType::Shuffle: return "ftue_continue_shuffleNew";
            default: return "";
        }
    }
};
const RegisteredLesson<Continue> continueLesson;

// Rewards for watching a video. The lesson asks whether the player wants the reward. If so, it points at
// the button that starts the video.
struct Offer {
    RewardedVideoType type;
    const char* text;
    float askedY, shownY;
    FTUEAnchorPosition arrowFrom;
};
constexpr Offer offers[] = {
    {RewardedVideoType::FreeHeart, "ftue_rewardedVideo_heart", -179, 188, FTUEAnchorPosition::UpperCenter},
    {RewardedVideoType::FreeGold, "ftue_rewardedVideo_gold_v2", 0, -188, FTUEAnchorPosition::UpperLeft},
};

class RewardedVideo : public LessonOn<RewardedVideoFTUE, 27, FTUEType::Menu> {
    // Tells the player that they can get a life, gold or a booster for watching a video. Lives and gold are in the table of offers.
    CommandEnumerator Run() override {
        BlockOtherInput();
        const auto offer = std::ranges::find(offers, rewardedVideoType, &Offer::type);
        if (offer == std::end(offers)) {
            co_yield ExplainBooster();
        } else {
            const auto answer = std::make_shared<std::optional<bool>>();   // Ask() sets it to yes (true) or no
            co_yield Ask(*offer, answer);
            const bool wantsVideo = **answer;
            if (wantsVideo) {
                co_yield ExplainUntilPressed(clickTarget, offer->arrowFrom,
                                             {.text = Say("ftue_rewardedVideo_2"), .offset = {0, offer->shownY}});
            }
        }
        SaveAsPlayed();
    }

    // A part of a tutorial. Tells the player that they get a booster if they watch a video, and points at the button that starts
    // the video (`clickTarget`). A tap anywhere ends the tutorial. If the tap hits this button, the video starts.
    CommandEnumerator ExplainBooster() {
        ShowArrow(clickTarget->GetObject(), /*from=*/UpperRight);
        FTUEPopupData speech;
        speech.text = Say("ftue_rewardedVideo_2_v2");
        speech.offset = {0, 200};
        speech.about = {clickTarget->GetObject()};
        speech.withMask = true;
        // The speech bubble has a button "No thanks". It does the same as a tap anywhere else.
        speech.yellowButtonText = Translate("no_thanks");
        speech.yellowAction = [this] { overlay.TouchAnywhere(); };
        co_yield ShowBubbleUntilTap(std::move(speech), /*usableButton=*/clickTarget);
    }

    // A part of a tutorial. Asks in a speech bubble whether the player wants to watch a video for a reward, and waits for the
    // answer.
    CommandEnumerator Ask(Offer offer, std::shared_ptr<std::optional<bool>> answer) {
        ShowBubble({.text = Say(offer.text),
                    .offset = {0, offer.askedY},
                    .yesAction = [answer] { *answer = true; },
                    .noAction = [answer] { *answer = false; }});
        overlay.SetTarget(overlay.GetPopup().GetObject());   // the player can only tap the speech bubble with its two buttons
        // If the button that starts the video disappears meanwhile, the question makes no sense any more, and the tutorial ends.
        const Object videoButton = clickTarget->GetObject();
        co_yield WaitUntil([answer] { return answer->has_value(); }, videoButton);
        overlay.StopWaiting();
        co_yield HideBubbleAndWait();
    }
};
const RegisteredLesson<RewardedVideo> rewardedVideo;

}  // namespace
}  // namespace Corvex
