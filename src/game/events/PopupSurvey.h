#pragma once

#include "engine/text/Text.h"
#include "game/popups/framework/PopupBase.h"

namespace Corvex {
struct Survey;
}

namespace Corvex::Zuzivaz {

// Invites the player to a survey on the web.
class PopupSurvey : public PopupBase {
public:
    void OnSurveyClick();
    static const Survey* GetCurrentConfig();   // null if there is no survey

    // Replaces the placeholders in the survey's link: "https://example.org/{surveyId}?device={orbix}&player={cognitoId}"
    static std::string FillLink(const Survey& survey, std::string_view orbixId, std::string_view cognitoId);

    ErrorType CheckOpenConditions(const PopupData& data) override;
    PoolableEventGroupTags GetEventGroup() const override { return PoolableEventGroupTags::Survey; }
    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;

private:
    Engine::Handle<Engine::Text> descriptionText;
    Engine::Handle<Engine::Button> surveyButton;
};

}  // namespace Corvex::Zuzivaz
