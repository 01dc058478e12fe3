#pragma once

#include "engine/graphics/Canvas.h"
#include "engine/text/Text.h"
#include "engine/ui/Button.h"
#include "game/backend/records/Profiles.h"
#include "game/config/records/Bundle.h"
#include "game/content/PlayerImage.h"
#include "game/popups/profile/ClubBadge.h"
#include "game/tournaments/eoc/EOCTournament.h"
#include "game/words/GiftType.h"

namespace Corvex::Zuzivaz {

struct PopupEOCEndData : PopupDataBase {
    RankingUserProfile winner;   // with their score
    int rank = -1, score = 0;    // the player's result; `rank` starts at 0
    std::optional<Bundle> bundle;   // the player's reward, which was already granted
};

// Shows the results of an end-of-content tournament: first the winner, and then the player's own rank and reward.
class PopupEOCEnd : public PopupEOC {
public:
    float GetBgAlpha() const override { return 0.6f; }
    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void OnEnable() override;
    void UpdatePopup(const PopupData& newData) override;

private:
    CommandLibrary::CommandEnumerator ShowScreen(bool showResults, double seconds);
    void ClaimReward();
    void Leave();
    static GiftType GetGiftBoxType(int rank);

    Engine::Handle<Engine::CanvasGroup> championScreen, resultsScreen;
    Engine::Handle<UI::PlayerImage> winnerImage, ownImage;
    Engine::Handle<ClubBadge> winnerClubBadge;
    Engine::Handle<Engine::Text> popupTitleText, winnerNameText, winnerScoreText, ownEntryRank, ownScoreText;
    Engine::Handle<Engine::SceneObject> otherText, congratulationsBanner;
    Engine::Handle<Engine::Button> showResultsButton, claimRewardsButton;
    std::shared_ptr<PopupEOCEndData> data;
};

}  // namespace Corvex::Zuzivaz
