#pragma once

#include <vector>

#include "engine/text/Text.h"
#include "game/config/records/Bundle.h"
#include "game/popups/framework/PopupBase.h"
#include "game/widgets/help/ScrollHelpPage.h"

namespace Corvex::Zuzivaz {

// A text that shows how much of a good the player can win in the whole city pass.
struct BattlePassRewardQuantity {
    GoodType type{};
    Engine::Handle<Engine::Text> text;

    void Describe(Engine::Fields& fields);
};

// Explains the city pass, and shows everything that the player can win.
class PopupBattlePassHelp : public PopupBase {
public:
    float GetBgAlpha() const override { return 0.75f; }

    void Describe(Engine::Fields& fields) override;

protected:
    void UpdatePopup(const PopupData& newData) override;

private:
    using Panels = std::vector<BattlePassRewardQuantity>;

    static void ShowTotals(const Panels& panels, const std::vector<Bundle>& rewards);

    Engine::Handle<ScrollHelpPage> scrollHelpPage;
    Panels freeQuantityPanels, paidQuantityPanels;
};

}  // namespace Corvex::Zuzivaz
