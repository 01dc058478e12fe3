#include "game/play/popups/PopupContinue.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/foundation/extensions/Translation.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/play/GameController.h"
#include "game/state/storage/UserDataBehaviour.h"

namespace Corvex::Zuzivaz {

using AnalyticsDataDispatching::AnalyticsItemReceivedData;
using AnalyticsDataDispatching::ItemAction;
using AnalyticsDataDispatching::ItemReceivedReason;
using AnalyticsDataDispatching::ItemReceivedReasonGroup;

REGISTER_COMPONENT(PopupContinue)
REGISTER_COMPONENT(PopupContinueNoShuffle)

namespace {

struct Offer {
    SpecialType type;
    const char* picture;
    const char* header;
    const char* text;
};
constexpr Offer offers[] = {
    {SpecialType::Bomb, "goods/bomb", "game_outOfMoves", "ftue_continue_bomb"},
    {SpecialType::Shuffle, "goods/shuffle", "game_outOfMoves", "ftue_continue_shuffle"},
    {SpecialType::Time, "goods/time", "game_outOfTime", "ftue_continue_time"},
};

}  // namespace

void PopupContinue::Describe(Engine::Fields& fields) {
    PopupYesNo::Describe(fields);
    fields("offerImage", offerImage);
    fields("tilesLeftText", tilesLeftText);
}

void PopupContinue::UpdatePopup(const PopupData& newData) {
    const auto data = Expect<ContinuePUData>(newData);
    if (!data) return;
    gameController = data->gameController;
    specialType = data->specialType;

    const auto offer = std::ranges::find(offers, specialType, &Offer::type);
    offerImage->SetSprite(Engine::Sprite::Find(offer->picture));
    tilesLeftText->SetText(Translate("pu_continue_tilesLeft", data->tilesLeft));
    YesNoData question;
    question.locaIdHeader = offer->header;
    question.locaIdText = offer->text;
    question.locaIdOption1 = "pu_continue_yes";
    question.locaIdOption2 = "pu_continue_no";
    question.onOption1 = [this] { Accept(); };
    question.onOption2 = question.onBackButton = [this] { gameController->OnContinueDeclined(); };
    question.onClose = data->onClose;
    PopupYesNo::UpdatePopup(question);
}

// Buying one is still to come: who has none goes on for nothing.
void PopupContinue::Accept() {
    UserConsumables& consumables = DataFramework::Get<UserDataBehaviour>()->GetConsumables();
    const auto good = UserConsumables::GetPowerUpGoodType(specialType);
    if (good && consumables.GetPowerUpAmount(specialType) > 0) {
        const AnalyticsItemReceivedData reason(ItemAction::Use, ItemReceivedReason::ContinueConsumePowerUp,
                                               ItemReceivedReasonGroup::ContinuePU);
        consumables.UpdateVirtualGoods(reason, nullptr, {{*good, 1}});
    }
    ClosePU();
    gameController->OnContinueAccepted(specialType);
}

}  // namespace Corvex::Zuzivaz
