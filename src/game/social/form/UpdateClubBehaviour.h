#pragma once

#include <functional>
#include <memory>

#include "engine/ui/InputField.h"
#include "game/backend/records/BasicClubProfile.h"
#include "game/popups/profile/ClubBadge.h"
#include "game/social/form/ChoiceFields.h"
#include "game/store/purchases/PurchaseGuard.h"
#include "game/widgets/buttons/YieldButton.h"

namespace Corvex {
class CloudFrontRequest;
}

namespace Corvex::Zuzivaz {

// The form in which a player creates a club or changes their club. Its button is locked until the server has responded, so
// there is only one request at a time. The player only pays if the request succeeds.
class UpdateClubBehaviour : public Engine::Component {
public:
    using SuccessCallback = std::function<void()>;   // called when the club is as the player wants it

    // Call Init(), and then UpdateContent(), whenever the form is shown. If clubData is null, the form creates a new club,
    // and keeps the texts and the badge that the player has entered before.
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
    void OpenBadgeSelection();
    Engine::Routine OnAcceptButtonPressed();
    Engine::Routine Submit(Clubs::ClubData club);
    std::shared_ptr<const CloudFrontRequest> SendClub(const Clubs::ClubData& club);

    Engine::Handle<Engine::InputField> clubNameInputField, descriptionInputField, requiredLevelInputField;
    Engine::Handle<UI::YieldButton> acceptButton;
    Engine::Handle<Engine::Text> buttonText;
    Engine::Handle<ChoiceTextFieldBehaviour> teamTypeInputBehaviour, regionInputBehaviour;
    Engine::Handle<Engine::Button> badgeSelectionButton;
    Engine::Handle<ClubBadge> clubBadge;

    SuccessCallback successCallback;
    bool isCreate = true;
    int costs = 0;
    PurchaseGuard purchaseGuard;
    int badgeId = 0;
    Clubs::ClubData clubBefore;   // the values before the player has changed anything
    std::unique_ptr<BoolChoiceTextField> teamTypeInput;   // true if anybody may join
    std::unique_ptr<StringChoiceTextField> regionInput;
};

}  // namespace Corvex::Zuzivaz
