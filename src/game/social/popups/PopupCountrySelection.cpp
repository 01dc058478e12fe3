#include "game/social/popups/PopupCountrySelection.h"

#include <algorithm>

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/foundation/extensions/TextList.h"
#include "game/foundation/extensions/Translation.h"

namespace Corvex::Zuzivaz {

REGISTER_COMPONENT(CountrySelectionItem)
REGISTER_COMPONENT(PopupCountrySelection)

namespace {

const std::string countryKeyPrefix = "Countries/";   // start of the translation keys of all countries; the country's code follows

}  // namespace

void CountrySelectionItem::Describe(Engine::Fields& fields) { LIST_FIELDS(fields, countryName, selectButton); }

void CountrySelectionItem::Init(const std::string& countryCode, const std::string& name, PopupCountrySelection& popup) {
    countryName->SetText(name);
    selectButton->clicked.Add(popup, [&popup, countryCode] { popup.SelectCountry(countryCode); });
}

void PopupCountrySelection::Describe(Engine::Fields& fields) {
    PopupBase::Describe(fields);
    LIST_FIELDS(fields, countryTemplate, selectionArea);
}

std::string PopupCountrySelection::GetCountryName(const std::string& countryCode) {
    return Translate(countryCode == AllCountriesCode ? countryCode : countryKeyPrefix + countryCode);
}

// Called when the player opens the list of countries, to search for clubs in one of them. "All countries" comes first, and then the
// player's own country.
void PopupCountrySelection::UpdatePopup(const PopupData& newData) {
    data = Expect<CountrySelectionData>(newData);
    if (!countryItems.empty()) return;   // the list still exists from the last time
    AddCountry(AllCountriesCode, GetCountryName(AllCountriesCode));

    // The names of all countries are translations. Their keys end with the country's code, for example "Countries/AR".
    auto keysAndNames = FindTexts(countryKeyPrefix);
    const auto isOwnCountry = [ownKey = countryKeyPrefix + GetConfiguration().country](const auto& keyAndName) {
        return keyAndName.first == ownKey;
    };
    std::ranges::stable_partition(keysAndNames, isOwnCountry);   // moves the player's own country to the beginning
    for (const auto& [key, name] : keysAndNames) AddCountry(/*countryCode=*/key.substr(countryKeyPrefix.size()), name);
}

void PopupCountrySelection::AddCountry(const std::string& countryCode, const std::string& name) {
    CountrySelectionItem& item = Engine::SceneObject::Instantiate(countryTemplate, &*selectionArea);
    item.GetObject().SetName("Country_" + countryCode);
    item.Init(countryCode, name, *this);
    item.GetObject().SetActive(true);
    countryItems.emplace_back(&item);
}

void PopupCountrySelection::SelectCountry(const std::string& countryCode) {
    if (data && data->countrySelected) data->countrySelected(countryCode);
    ClosePopup();
}

}  // namespace Corvex::Zuzivaz
