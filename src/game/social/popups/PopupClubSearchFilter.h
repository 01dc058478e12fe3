#pragma once

#include "engine/text/Text.h"
#include "engine/ui/Button.h"
#include "engine/ui/InputField.h"
#include "game/social/ClubPopups.h"
#include "game/social/popups/ClubPopup.h"

namespace Corvex::Zuzivaz {

// Lets the player enter criteria for a club search.
class PopupClubSearchFilter : public ClubPopup {
public:
    void SelectCountry(const std::string& countryCode);

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void UpdatePopup(const PopupData& newData) override;

private:
    static constexpr int MinimumSearchLength = 3;

    void RefreshSearchButton();
    void OpenCountrySelection();
    void OnSearchButtonClicked();
    int GetRequiredLevelInput() const;

    Engine::Handle<Engine::InputField> clubNameInputField, requiredLevelInputField;
    Engine::Handle<Engine::Button> selectCountryButton, searchButton;
    Engine::Handle<Engine::Text> selectedCountryText;
    Engine::Handle<Engine::Toggle> showFullClubsToggle;
    std::shared_ptr<ClubSearchFilterPopupData> data;
    std::string selectedCountryCode;
};

}  // namespace Corvex::Zuzivaz
