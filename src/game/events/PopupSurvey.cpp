#include "game/events/PopupSurvey.h"

#include "engine/core/Encoding.h"
#include "engine/platform/Platform.h"
#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "engine/ui/Button.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/config/liveops/CorvexEvent.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/state/events/SurveySetting.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserProgress.h"
#include "sdk/orbix/OrbixService.h"

namespace Corvex::Zuzivaz {

REGISTER_COMPONENT(PopupSurvey)

const Survey* PopupSurvey::GetCurrentConfig() { return GetPlayer().GetProgress().GetEvent<SurveySetting>().GetCurrentConfig(); }

void PopupSurvey::Describe(Engine::Fields& fields) {
    PopupBase::Describe(fields);
    LIST_FIELDS(fields, descriptionText, surveyButton);
}

void PopupSurvey::OnCreate() {
    PopupBase::OnCreate();
    ASSERT_PRESENT(descriptionText);
    surveyButton->clicked.Add(this, &PopupSurvey::OnSurveyClick);
}

ErrorType PopupSurvey::CheckOpenConditions(const PopupData&) {
    return GetCurrentConfig() ? ErrorType::None : ErrorType::Silent;
}

// Called when the player agrees to answer some questions about the game. Opens the survey in the browser. Its link contains the
// publisher's ID of this phone ("ORBIX"), and the ID of the player's account. So the survey knows which player answers.
void PopupSurvey::OnSurveyClick() {
    const Survey* survey = GetCurrentConfig();
    if (survey) {   // null if the survey has ended while the popup was open
        const std::string phoneId = Vantor::OrbixSdk::OrbixService::GetService().GetOrbix();
        const std::string& accountId = DataFramework::Get<GameConfigBehaviour>()->GetGameConfiguration()->myLinkedCognitoId;
        Engine::Platform::OpenUrl(FillLink(*survey, phoneId, accountId));
    }
    ClosePopup();
}

// Replaces the placeholders in the survey's link, so that the survey knows which player answers.
std::string PopupSurvey::FillLink(const Survey& survey, std::string_view orbixId, std::string_view cognitoId) {
    const std::pair<std::string_view, std::string> placeholders[] = {{"{orbix}", Engine::EscapeUrl(orbixId)},
                                                                     {"{cognitoId}", Engine::EscapeUrl(cognitoId)},
                                                                     {"{surveyId}", std::to_string(survey.numericId)}};
    std::string link = survey.link;
    for (const auto& [placeholder, value] : placeholders) {
        for (auto at = link.find(placeholder); at != link.npos; at = link.find(placeholder, at + value.size())) {
            link.replace(at, placeholder.size(), value);
        }
    }
    return link;
}

}  // namespace Corvex::Zuzivaz
