#pragma once

#include <functional>
#include <memory>

#include "engine/ui/InputField.h"
#include "game/backend/records/BasicClubProfile.h"
#include "game/popups/profile/ClubBadge.h"
#include "game/social/form/ChoiceFields.h"
#include "game/widgets/buttons/YieldButton.h"

namespace Corvex::Zuzivaz {

// The form in which a player founds a club, or changes his own. Its button stays busy until the backend has answered: so
// there is one attempt at a time, and gold is taken once, for a club that exists.
class UpdateClubBehaviour : public Engine::Component {
public:
    using SuccessCallback = std::function<void(const Clubs::BasicClubProfile& club)>;

    // Each time it is shown, in this order. Without data a club is founded, and what he has typed before stays.
    void Init(SuccessCallback successCallback);
    void UpdateContent(const Clubs::ClubData* clubData);
    void UpdateSelectedBadge(int newBadgeId);

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;

private:
    void RefreshAcceptButton();
    void ShowClub(const Clubs::ClubData& club);
    int GetHighestLevel() const;
    Clubs::ClubData ReadClub() const;
    Clubs::ClubData ChangeClub(const Clubs::ClubData& present) const;
    void OpenBadgeSelection();
    Engine::Routine OnAcceptButtonPressed();
    Engine::Routine Submit(Clubs::ClubData club);

    Engine::Handle<Engine::InputField> clubNameInputField, descriptionInputField, requiredLevelInputField;
    Engine::Handle<UI::YieldButton> acceptButton;
    Engine::Handle<Engine::Text> buttonText;
    Engine::Handle<ChoiceTextFieldBehaviour> teamTypeInputBehaviour, regionInputBehaviour;
    Engine::Handle<Engine::Button> badgeSelectionButton;
    Engine::Handle<ClubBadge> clubBadge;

    SuccessCallback successCallback;
    bool isCreate = true;
    int costs = 0;
    int badgeId = 0;
    Clubs::ClubData shown;   // what the form said before he touched it
    std::unique_ptr<BoolChoiceTextField> teamTypeInput;   // whether anybody may join
    std::unique_ptr<StringChoiceTextField> regionInput;
};

}  // namespace Corvex::Zuzivaz
