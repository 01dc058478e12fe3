#include "engine/input/Input.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/config/GameConfigurationWrapper.h"
#include "game/events/offers/BaseOfferGroup.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/play/LevelTest.h"
#include "game/play/controller/LevelEnd.h"
#include "game/play/popups/PopupContinue.h"
#include "game/popups/framework/PopupManager.h"
#include "game/state/liveops/OffersSetting.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/store/purchases/IAPHandler.h"
#include "game/store/purchases/StoreTroubles.h"
#include "services/Services.h"

namespace Corvex::Zuzivaz {
namespace {

using Popup::PopupManager;

struct PhonesStore {
    PhonesStore() {
        Services::Install();
        StoreTroubles::Get().answerAfter = 0;
    }
    ~PhonesStore() {
        StoreTroubles::Get() = {};
        IStore::instance.reset();
    }
};

// A player without a shuffle, to whom an offer is open that has some.
class RescueTest : PhonesStore, public LevelTest {
protected:
    void OpenOffer() {
        StepUntil([] { return IAPHandler::IsInitialized(); });
        const CorvexOffer& offer = *std::ranges::find(GetConfiguration().offers, "rescue", &CorvexOffer::id);
        OfferSetting& setting = GetPlayer().GetSettings().GetOffers()[offer];
        setting.Assign(offer);
        setting.MakeAvailable();
        setting.Activate(offer, Placements::None, "");
        GetPlayer().GetConsumables().GetGoodSetting(GoodType::PowerUpShuffle)->SetValue(0);
    }
};

TEST_F(RescueTest, AnOfferSavesALevelWithoutMoves) {
    OpenOffer();
    Start(DrawRow("aabbccddeeff"));
    controller->GetEnd().RunOutOfMoves();
    StepUntil([] { return PopupManager::GetInstance().GetCurrentPopupName() == "PopupContinueNoShuffle"; });
    Step(1);
    const auto popup = PopupManager::GetInstance().GetCurrentPopup();
    const auto group = popup->GetComponentInChildren<Offers::BaseOfferGroup>();
    ASSERT_TRUE(group);
    TapAt(group->GetBuyButton()->GetTransform());
    for (int i = 0; i < 60 && PopupManager::GetInstance().HasOpenPu(); ++i) {
        if (PopupManager::GetInstance().GetCurrentPopupName() == "GiftEffect") Engine::Input::Tap({375, 667});
        Step(0.5);
    }
    WaitForPlayer();
    EXPECT_FALSE(IsOver());
    EXPECT_EQ(GetPlayer().GetConsumables().GetPowerUpAmount(SpecialType::Shuffle), 3 - 1);
    PlayToWin();
}

}  // namespace
}  // namespace Corvex::Zuzivaz
