#include "engine/core/Clock.h"
#include "engine/graphics/Canvas.h"
#include "engine/graphics/Screen.h"
#include "engine/ui/Button.h"
#include "game/Play.h"
#include "game/backend/AWSCognitoLambda.h"
#include "game/popups/framework/PopupManager.h"
#include "game/popups/messages/PopupMessage.h"
#include "game/store/lives/PopUpNewHearts.h"
#include "game/store/purchases/StoreTest.h"
#include "game/tutorials/FTUEManager.h"

namespace Corvex {

using Popup::PopupManager;
using Zuzivaz::PopupBase;

// A popup that was closed stays visible until the popup above it is gone.
TEST_F(StoreTest, ClosingPopupsSellNothing) {
    const struct {
        const char *type, *button;
        Zuzivaz::PopupData data = {};
    } sellers[] = {{"PopUpNewHearts", "/Refill", Zuzivaz::HeartsPuData()},
                   {"PopupEOCCruiseShop", "/Buy"},
                   {"PopupPiggyBankOverviewFull", "/Break/Button"},
                   {"PopupShop", "/Buy"}};
    Engine::Screen::SetSize(Engine::Canvas::referenceSize);
    for (const auto& [type, button, data] : sellers) {
        SCOPED_TRACE(type);
        Start();
        ASSERT_TRUE(StepUntil([] { return DataFramework::Get<AWSCognitoLambda>()->HasSeenServer(); }));
        FTUEManager::GetInstance()->SaveAsPlayed("PiggyBankFTUE", false);
        UserConsumables& owned = GetPlayer().GetConsumables();
        owned.SetHearts(0);
        owned.SetLastHeartAt(Engine::Clock::GetUtc());
        owned.SetGold(5000);
        owned.SetShell(5000);
        owned.SetPiggyBankGold(5000);
        const auto isSold = [&] { return !results.empty() || owned.GetGold() != 5000 || owned.GetShell() != 5000; };

        PopupManager& popups = PopupManager::GetInstance();
        for (const bool isLeaving : {true, false}) {
            PopupBase& popup = popups.ShowPopup(popups.TakePopup(type), Popup::OpenFlags::None, data);
            Play::For(2);
            const auto buttons = popup.GetComponentsInChildren<Engine::Button>();
            const auto sale = std::ranges::find_if(buttons, [&](const auto& each) {
                return each->GetObject().GetPath().ends_with(button) && Play::FindTouchPoint(*each);
            });
            ASSERT_NE(sale, buttons.end());
            if (isLeaving) {
                Zuzivaz::ShowNotice("Ahoy!");
                Play::For(2);
                popups.ClosePopup();
                Play::For(0.3);
                popup.ClosePopup();
            }
            do Play::Tap((*sale)->GetTransform());
            while (isLeaving && popup.GetObject().IsActive());
            Play::For(2);
            EXPECT_EQ(isSold(), !isLeaving);
        }
        results.clear();
    }
}

}  // namespace Corvex
