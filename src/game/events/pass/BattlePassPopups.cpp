#include "game/events/pass/BattlePassPopups.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"

namespace Corvex::Zuzivaz {

REGISTER_COMPONENT(PopupBattlePassEnter)
REGISTER_COMPONENT(PopupBattlePassExit)

void PopupBattlePassEnter::Describe(Engine::Fields& fields) {
    PopupBase::Describe(fields);
    LIST_FIELDS(fields, title);
}

void PopupBattlePassEnter::UpdatePopup(const PopupData& newData) {
    if (const auto data = Expect<BattlePassEnterPopupData>(newData)) title->SetKey(data->title);
}

void PopupBattlePassExit::Describe(Engine::Fields& fields) {
    PopupBase::Describe(fields);
    LIST_FIELDS(fields, text);
}

void PopupBattlePassExit::UpdatePopup(const PopupData& newData) {
    const auto data = Expect<BattlePassExitPopupData>(newData);
    if (data) text->SetKey(data->hasGifts ? "cityPass_exit_text" : "cityPass_exit_noGifts");
}

}  // namespace Corvex::Zuzivaz
