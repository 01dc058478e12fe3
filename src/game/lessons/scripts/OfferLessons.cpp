#include <algorithm>

#include "game/lessons/LevelLesson.h"
#include "game/tutorials/PowerUpTutorials.h"

namespace Corvex {
namespace {

using Zuzivaz::SpecialType;

// Explains the offer to continue a lost level. If the offer is free this time, the player has to accept it.
class Continue : public LessonOn<ContinueFTUE, 12, FTUEType::Game, LevelLesson> {
    CommandEnumerator Run() override {
        Block();
        overlay.AdoptPopup();
        co_yield Commands::WaitForSeconds(1);
        FTUEPopupData speech = {.text = Say(GetText()), .offset = {0, -345}};
        if (isFree) {
            co_yield Present(continueButton, UpperLeft, std::move(speech));
        } else {
            speech.about = {continueButton->GetObject()};
            speech.withMask = true;
            co_yield ShowPopupAndWaitForAnyTouch(std::move(speech));
        }
        SaveAsPlayed();
    }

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
    CommandEnumerator Run() override {
        Block();
        const auto offer = std::ranges::find(offers, rewardedVideoType, &Offer::type);
        if (offer == std::end(offers)) {
            co_yield ExplainBooster();
        } else {
            const auto answer = std::make_shared<std::optional<bool>>();
            co_yield Ask(*offer, answer);
            if (**answer) {
                co_yield Present(clickTarget, offer->arrowFrom,
                                 {.text = Say("ftue_rewardedVideo_2"), .offset = {0, offer->shownY}});
            }
        }
        SaveAsPlayed();
    }

    CommandEnumerator ExplainBooster() {
        ShowArrow(clickTarget->GetObject(), UpperRight);
        co_yield ShowPopupAndWaitForAnyTouch({.text = Say("ftue_rewardedVideo_2_v2"),
                                              .offset = {0, 200},
                                              .about = {clickTarget->GetObject()},
                                              .withMask = true,
                                              .yellowAction = [this] { overlay.TouchAnywhere(); },
                                              .yellowButtonText = Translate("no_thanks")},
                                             clickTarget);
    }

    CommandEnumerator Ask(Offer offer, std::shared_ptr<std::optional<bool>> answer) {
        ShowPopup({.text = Say(offer.text),
                   .offset = {0, offer.askedY},
                   .yesAction = [answer] { *answer = true; },
                   .noAction = [answer] { *answer = false; }});
        overlay.SetTarget(overlay.GetPopup().GetObject());
        co_yield WaitUntil([answer] { return answer->has_value(); }, clickTarget->GetObject());
        overlay.StopWaiting();
        co_yield HidePopupAndWaitFor();
    }
};
const RegisteredLesson<RewardedVideo> rewardedVideo;

}  // namespace
}  // namespace Corvex
