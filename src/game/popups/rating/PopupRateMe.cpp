#include "game/popups/rating/PopupRateMe.h"

#include "engine/platform/Platform.h"
#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/analytics/hub/AnalyticsDataDispatcher.h"
#include "game/analytics/records/AppRecords.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/config/GameParametersObject.h"
#include "game/foundation/extensions/Translation.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/foundation/logging/Assert.h"
#include "game/popups/framework/AutoPopupLogic.h"
#include "game/popups/rating/GoogleReviewManager.h"
#include "game/popups/support/HelpshiftBehaviour.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserProgress.h"

namespace Corvex::Zuzivaz {

using AnalyticsDataDispatching::AnalyticsDataDispatcher;
using AnalyticsDataDispatching::AnalyticsRateMeData;

REGISTER_COMPONENT(PopupRateBase)
REGISTER_COMPONENT(PopupRateMe)

namespace {

constexpr const char* LocTextFirstRate = "pu_rateMe_likeUs";
constexpr const char* LocTextUpdateRate = "pu_rateMe_likeUpdate";
constexpr const char* autoPopupName = "RateMe";
constexpr int assumedStars = 5;

}  // namespace

void PopupRateBase::Describe(Engine::Fields& fields) {
    PopupBase::Describe(fields);
    LIST_FIELDS(fields, rateText, yayButton, nayButton, yayText, nayText);
}

// Asks whether the player likes the game. The first button says yes, the second says no.
void PopupRateBase::OnCreate() {
    PopupBase::OnCreate();
    ASSERT_PRESENT(rateText, yayText, nayText);
    SetTexts("pu_rateme_yesno_text", "button_yes", "button_no");
    yayButton->clicked.Add(*this, [this] { OnPositiveAnswer(); });
    nayButton->clicked.Add(*this, [this] { OnNegativeAnswer(); });
}

void PopupRateBase::SetTexts(const std::string& question, const std::string& yes, const std::string& no) {
    rateText->SetText(Translate(question));
    SetButtonTexts(yes, no);
}

void PopupRateBase::SetButtonTexts(const std::string& yes, const std::string& no) {
    yayText->SetText(Translate(yes));
    nayText->SetText(Translate(no));
}

void PopupRateBase::Show(const std::string& currentScreen) {
    PopupBase::Show(currentScreen);
    StartRoutine(GoogleReviewManager::RequestReviewFlowAsync());
}

// Called if the player has said that they like the game. Lets them rate it in the app store: in a dialog in front of the game, or,
// without such a dialog, on the game's page in the store.
void PopupRateBase::SubmitRating() {
    const auto openDialog = [this] { StartRoutine(GoogleReviewManager::LaunchReviewFlowAsync()); };
    const bool isDialogOpened = GoogleReviewManager::CanLaunchReviewFlow() && Engine::Guard(openDialog);   // false after an error
    if (!isDialogOpened) return OpenRateUrl();
    TrackRating(assumedStars, "Rated in App store");   // for analytics; the store doesn't tell how many stars the player has given
}

// Opens the game's page in the app store, where the player can rate it. The store doesn't tell how they do that, so analytics
// assumes five stars.
void PopupRateBase::OpenRateUrl() {
    TrackRating(assumedStars, "Rated in App store");
    ConfirmAutoPopup();   // the popup needn't open by itself any more
    Engine::Platform::OpenUrl(DataFramework::Get<GameConfigBehaviour>()->GetGameParameters().GetRateMeLink());
    ClosePopup();
}

void PopupRateBase::TrackRating(int stars, const std::string& reason) {
    DataFramework::Get<AnalyticsDataDispatcher>()->FireAppRated(
        AnalyticsRateMeData().SetStars(stars).SetReason(reason));
}

void PopupRateMe::Describe(Engine::Fields& fields) {
    PopupRateBase::Describe(fields);
    LIST_FIELDS(fields, plainText, rateContainer);
}

void PopupRateMe::OnCreate() {
    PopupRateBase::OnCreate();
    ASSERT_PRESENT(plainText, rateContainer);
}

void PopupRateMe::OnEnable() {
    PopupRateBase::OnEnable();
    SwitchToRateMode();
}

// The first question: does the player like the game? Players who have rated an earlier version are asked about the changes.
void PopupRateMe::SwitchToRateMode() {
    state = Status::Rating;
    plainText->GetObject().SetActive(false);
    rateContainer->SetActive(true);
    const std::string ratedVersion = DataFramework::Get<AutoPopupLogic>()->GetPopupConfirmation(autoPopupName);
    const bool hasRated = ratedVersion != "False";   // saved instead of a version for players who haven't
    SetTexts(hasRated ? LocTextUpdateRate : LocTextFirstRate, "pu_rateMe_good", "pu_rateMe_bad");
}

// The second question, for players who don't like the game: do they want to tell the support team why?
void PopupRateMe::SwitchToFeedbackMode() {
    state = Status::Feedback;
    rateContainer->SetActive(false);   // hides the first question
    plainText->SetText(Translate("pu_rateMe_nagUs"));
    plainText->GetObject().SetActive(true);
    SetButtonTexts("button_yes", "button_no");
}

// First, the popup asks whether the player likes the game. If not, it asks whether they want to write to the support team.
void PopupRateMe::OnPositiveAnswer() {
    if (state == Status::Feedback) {
        OnFeedbackConfirmed();
    } else {
        SubmitRating();
    }
}

// Players who don't like the game are asked whether they want to write to the support team, but only from a certain level.
void PopupRateMe::OnNegativeAnswer() {
    const int levelNumber = GetPlayer().GetProgress().GetCurrentLevelNumber();
    const int minFeedbackLevel = DataFramework::Get<GameConfigBehaviour>()->GetUI().rateMePopup.minFeedbackLevel;
    const bool mayAskForFeedback = state == Status::Rating && levelNumber >= minFeedbackLevel;
    if (!mayAskForFeedback) return ClosePopup();
    SwitchToFeedbackMode();
}

void PopupRateMe::OnFeedbackConfirmed() {
    TrackRating(1, "Complaint directed via mail");
    DataFramework::Get<HelpshiftBehaviour>()->ShowChat();
    ClosePopup();
}

}  // namespace Corvex::Zuzivaz
