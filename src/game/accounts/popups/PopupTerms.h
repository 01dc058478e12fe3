#pragma once

#include "game/config/records/SmallSections.h"
#include "game/popups/framework/PopupBase.h"

namespace Corvex::Zuzivaz {

struct TermsPopupData : PopupDataBase {
    PolicyConfig policyConfig;
};

// Asks the player to accept the terms of service and the privacy policy whenever there is a new version.
class PopupTerms : public PopupBase {
public:
    void OnAccept();

    float GetBgAlpha() const override { return 0.6f; }
    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void UpdatePopup(const PopupData& newData) override;

private:
    Engine::Handle<Engine::Button> tosButton, privacyButton, summaryButton, acceptButton;
    PolicyConfig policies;
};

}  // namespace Corvex::Zuzivaz
