#include "game/store/purchases/PopupSaleResult.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/audio/AudioController.h"
#include "game/foundation/commands/Commands.h"
#include "game/foundation/extensions/Translation.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserConsumables.h"

namespace Corvex::Zuzivaz {

using CommandLibrary::Commands;

REGISTER_COMPONENT(PopupSaleResult)

// The player has bought an additional life. From now on, their lives refill up to a higher maximum, which the popup shows.
SaleResultData SaleResultData::OfExtraLife() {
    SaleResultData data;
    data.success = true;
    data.headerLocKey = "pu_saleResult_SucessHeader";
    data.textLocKey = "pu_saleResult_Sucess";
    data.amountText = Translate("max_heart_message", GetPlayer().GetConsumables().GetMaxHearts());
    data.goodsIcon = Engine::Sprite::Find("shop/extra_life");
    return data;
}

void PopupSaleResult::Describe(Engine::Fields& fields) {
    PopupBase::Describe(fields);
    LIST_FIELDS(fields, resultText, headerText, amountText, background, goodsBox, goodsIcon, heightBoxOn, heightBoxOff);
}

// Without goods, the popup only shows a text, and is smaller.
void PopupSaleResult::UpdatePopup(const PopupData& newData) {
    const auto data = Expect<SaleResultData>(newData);
    if (!data) return;
    isSuccess = data->success;
    headerText->SetText(Translate(data->headerLocKey));
    resultText->SetText(Translate(data->textLocKey));
    const bool hasGoods = !data->amountText.empty();
    goodsBox->SetActive(hasGoods);
    background->SetHeight(hasGoods ? heightBoxOn : heightBoxOff);
    goodsIcon->SetSprite(data->goodsIcon);
    amountText->SetText(data->amountText);
}

void PopupSaleResult::OnEnable() {
    PopupBase::OnEnable();
    if (isSuccess) Commands::RunOn(Commands::Delayed(0.2, Commands::PlayAudio(SoundEffectType::GoldBought)), *this);
}

}  // namespace Corvex::Zuzivaz
