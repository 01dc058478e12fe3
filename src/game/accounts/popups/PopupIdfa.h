#pragma once

#include "engine/text/Text.h"
#include "game/config/records/AdsRecords.h"
#include "game/popups/framework/PopupBase.h"

namespace Corvex::Zuzivaz {

struct IdfaData : PopupDataBase {
    IdfaPlacement placement = IdfaPlacement::None;
    IdfaConfiguration configuration;
};

// Explains why the system is about to ask for permission to track the player. The system asks only once. So if the
// player declines in this popup, the system doesn't ask yet, and the popup opens again some levels later.
class PopupIdfa : public PopupBase {
public:
    ErrorType CheckOpenConditions(const PopupData& data) override;
    float GetBgAlpha() const override { return 0.6f; }
    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void UpdatePopup(const PopupData& newData) override;

private:
    void ShowTexts(const std::string& variant, int gold);

    Engine::Handle<Engine::Text> bullet1Text, bullet2Text, bannerText;
    Engine::Handle<Engine::Button> acceptButton, denyButton;
};

}  // namespace Corvex::Zuzivaz
