#include "game/social/popups/PopupClubSearchFilter.h"

#include "engine/core/Encoding.h"
#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/social/form/FormFields.h"
#include "game/social/popups/PopupCountrySelection.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserProgress.h"

namespace Corvex::Zuzivaz {

REGISTER_COMPONENT(PopupClubSearchFilter)

namespace {

int GetHighestLevel() { return GetPlayer().GetProgress().GetMaxEngagedLevel(); }

}  // namespace

void PopupClubSearchFilter::Describe(Engine::Fields& fields) {
    PopupBase::Describe(fields);
    LIST_FIELDS(fields, clubNameInputField, requiredLevelInputField, selectCountryButton, selectedCountryText, showFullClubsToggle,
                searchButton);
}

// Enter starts the search, like the button.
void PopupClubSearchFilter::OnCreate() {
    PopupBase::OnCreate();
    KeepFreeOfEmojis(*clubNameInputField);
    SetUpLevelField(*requiredLevelInputField, GetHighestLevel);
    clubNameInputField->changed.Add(*this, [this](const std::string&) { RefreshSearchButton(); });
    for (const auto& field : {clubNameInputField, requiredLevelInputField}) {
        field->submitted.Add(*this, [this](const std::string&) {
            if (searchButton->IsInteractable()) OnSearchButtonClicked();
        });
    }
    selectCountryButton->clicked.Add(this, &PopupClubSearchFilter::OpenCountrySelection);
    searchButton->clicked.Add(this, &PopupClubSearchFilter::OnSearchButtonClicked);
}

void PopupClubSearchFilter::UpdatePopup(const PopupData& newData) {
    data = Expect<ClubSearchFilterPopupData>(newData);
    clubNameInputField->SetText("");
    requiredLevelInputField->SetText("");
    showFullClubsToggle->SetOn(true);
    SelectCountry(PopupCountrySelection::AllCountriesCode);
}

void PopupClubSearchFilter::SelectCountry(const std::string& countryCode) {
    selectedCountryCode = countryCode;
    selectedCountryText->SetText(PopupCountrySelection::GetCountryName(countryCode));
}

void PopupClubSearchFilter::OpenCountrySelection() {
    CountrySelectionData selection;
    selection.countrySelected = [self = Engine::Handle(this)](const std::string& countryCode) {
        if (self) self->SelectCountry(countryCode);
    };
    ShowClubPopup("PopupCountrySelection", selection);
}

// Locks the button if the player has typed a name that is too short for a search.
void PopupClubSearchFilter::RefreshSearchButton() {
    const int length = Engine::CountUtf16Units(clubNameInputField->GetText());
    searchButton->SetInteractable(length == 0 || length >= MinimumSearchLength);
}

// Closes the popup, and passes the player's criteria to the page that has opened it.
void PopupClubSearchFilter::OnSearchButtonClicked() {
    ClosePopup();
    const bool isAnyCountry = selectedCountryCode == PopupCountrySelection::AllCountriesCode;
    const Clubs::SearchFilter filter = {.clubName = clubNameInputField->GetText(),
                                        .showFullClubs = showFullClubsToggle->IsOn(),
                                        .levelRequired = GetRequiredLevelInput(),
                                        .countryCode = isAnyCountry ? "" : selectedCountryCode};
    if (data && data->searchButtonClicked) data->searchButtonClicked(filter);
}

int PopupClubSearchFilter::GetRequiredLevelInput() const { return ReadLevel(*requiredLevelInputField).value_or(0); }

}  // namespace Corvex::Zuzivaz
