#pragma once

#include <vector>

#include "engine/text/Text.h"
#include "engine/ui/Button.h"
#include "game/social/ClubPopups.h"
#include "game/social/popups/ClubPopup.h"

namespace Corvex::Zuzivaz {

class PopupCountrySelection;

class CountrySelectionItem : public Engine::Component {
public:
    void Init(const std::string& countryCode, const std::string& name, PopupCountrySelection& popup);

    void Describe(Engine::Fields& fields) override;

private:
    Engine::Handle<Engine::Text> countryName;
    Engine::Handle<Engine::Button> selectButton;
};

// Lists all countries. The option for any country comes first, and then the player's own country.
class PopupCountrySelection : public ClubPopup {
public:
    static constexpr const char* AllCountriesCode = "club_search_countryAll";   // also the translation key for "all countries"

    static std::string GetCountryName(const std::string& countryCode);
    void SelectCountry(const std::string& countryCode);

    void Describe(Engine::Fields& fields) override;

protected:
    void UpdatePopup(const PopupData& newData) override;

private:
    void AddCountry(const std::string& countryCode, const std::string& name);

    Engine::Handle<CountrySelectionItem> countryTemplate;
    Engine::Handle<Engine::Transform> selectionArea;
    std::vector<Engine::Handle<CountrySelectionItem>> countryItems;
    std::shared_ptr<CountrySelectionData> data;
};

}  // namespace Corvex::Zuzivaz
