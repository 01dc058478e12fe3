#include "game/play/popups/PopupFail.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/play/popups/ILevelStartLocation.h"
#include "game/audio/AudioController.h"
#include "game/popups/framework/PopupManager.h"
#include "game/state/storage/UserDataBehaviour.h"

namespace Corvex::Zuzivaz {

REGISTER_COMPONENT(PopupFail)

void PopupFail::Describe(Engine::Fields& fields) {
    PopupBase::Describe(fields);
    fields("heartsText", heartsText);
}

void PopupFail::UpdatePopup(const PopupData& newData) {
    const auto data = Expect<FailPUData>(newData);
    if (!data) return;
    levelStarter = data->levelStarter;
    onClose = data->onClose;
    heartsText->SetText(fmt::to_string(DataFramework::Get<UserDataBehaviour>()->GetConsumables().GetHearts()));
    AudioController::GetInstance().PlayAudio(SoundEffectType::LevelLost);
}

void PopupFail::ClosePU(int closeLevel) {
    Popup::PopupManager::GetInstance().ClosePU(
        closeLevel, [starter = levelStarter] { starter->LeaveLevel(LeaveLevelType::Lose, {}); });
}

}  // namespace Corvex::Zuzivaz
