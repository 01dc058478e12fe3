#include "engine/platform/Preferences.h"
#include "engine/text/Text.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/foundation/extensions/Translation.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/foundation/hub/MainThreadDispatcher.h"
#include "game/popups/PopupTest.h"
#include "game/popups/framework/AutoPopupLogic.h"
#include "game/popups/rating/IReviewService.h"
#include "game/popups/rating/PopupRateMe.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserProgress.h"
#include "services/Services.h"

namespace Corvex::Popup {

// The store's rating dialog, which covers the game. It answers in a later frame.
struct RatingDialog : IReviewService {
    void RequestReviewFlow(Answer answer) override { AnswerLater(answer); }
    void LaunchReviewFlow(Answer answer) override { AnswerLater(answer); }
    void AnswerLater(const Answer& answer) const {
        MainThreadDispatcher::Enqueue([answer, code = errorCode] { answer(code); });
    }

    int errorCode = 0;
};

class RateMeTest : public PopupTest {
protected:
    RateMeTest() {
        Engine::Preferences::DeleteAll();
        IReviewService::instance = service;
    }
    ~RateMeTest() override { IReviewService::instance = nullptr; }

    void Open(int level) {
        GetPlayer().GetProgress().SetMaxLevel(level - 1);
        manager.ShowPopup<Zuzivaz::PopupRateMe>();
        Wait(1);
    }
    std::string Read(const char* text) const {
        return manager.GetCurrentPopup()->GetObject().Find(text)->GetComponent<Engine::Text>()->GetText();
    }
    void Answer(const char* button) {
        TapOn(*manager.GetCurrentPopup(), button);
        Wait(1);
    }
    static bool HasRated() {
        return DataFramework::Get<AutoPopupLogic>()->GetPopupConfirmation("RateMe") == DataFramework::GetAppVersion();
    }

    std::shared_ptr<RatingDialog> service = std::make_shared<RatingDialog>();
};

// The store's dialog doesn't tell whether the player has rated the game. So the player may be asked again. If the dialog
// fails, the store's page opens instead.
TEST_F(RateMeTest, SatisfiedPlayersAreSentToTheStore) {
    Open(30);
    EXPECT_EQ(Read("Panel/Yes/Label"), Translate("pu_rateMe_good"));
    EXPECT_EQ(Read("Panel/No/Label"), Translate("pu_rateMe_bad"));
    Answer("Panel/Yes");
    EXPECT_TRUE(manager.HasOpenPopup());
    EXPECT_FALSE(HasRated());
    manager.ClosePopup();
    Wait(1);

    service->errorCode = 3;
    Open(30);
    Answer("Panel/Yes");
    EXPECT_FALSE(manager.HasOpenPopup());
    EXPECT_TRUE(HasRated());
}

TEST_F(RateMeTest, StorePageOpensIfTheRatingDialogFails) {
    struct Broken : RatingDialog {
        void LaunchReviewFlow(Answer) override { throw std::runtime_error("no dialog"); }
    };
    IReviewService::instance = std::make_shared<Broken>();
    Open(30);
    Answer("Panel/Yes");
    EXPECT_FALSE(manager.HasOpenPopup());
    EXPECT_TRUE(HasRated());
}

TEST_F(RateMeTest, OneTapOpensTheStorePageWithoutARatingDialog) {
    IReviewService::instance = nullptr;
    Services::Install();   // on a computer, there is no such dialog
    Open(30);
    Answer("Panel/Yes");
    EXPECT_TRUE(Play::IsShown("WebPage"));
    EXPECT_FALSE(manager.HasOpenPopup());
}

TEST_F(RateMeTest, DissatisfiedPlayersCanGiveFeedbackFromACertainLevel) {
    const int firstLevel = DataFramework::Get<GameConfigBehaviour>()->GetUI().rateMePopup.minFeedbackLevel;
    Open(firstLevel - 1);
    Answer("Panel/No");
    EXPECT_FALSE(manager.HasOpenPopup());

    Open(firstLevel);
    Answer("Panel/No");
    ASSERT_TRUE(manager.HasOpenPopup());
    EXPECT_TRUE(manager.GetCurrentPopup()->GetObject().Find("Panel/Feedback")->IsActive());
    Answer("Panel/No");
    EXPECT_FALSE(manager.HasOpenPopup());
}

}  // namespace Corvex::Popup
