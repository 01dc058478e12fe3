#include "game/events/streak/StreakEventNodeView.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/audio/AudioController.h"
#include "game/foundation/commands/Commands.h"
#include "game/words/SoundEffectType.h"

namespace Corvex::Zuzivaz {

using CommandLibrary::CommandDelegate;
using CommandLibrary::Commands;

REGISTER_COMPONENT(StreakEventNodeView)

void StreakEventNodeView::Describe(Engine::Fields& fields) {
    LIST_FIELDS(fields, base, floor, terrace, litFloor, sparks, beam, goldPlate, silverPlate, balcony, checkpoint, floorNumber,
                regularGift, regularCheck, finalGift, finalCheck);
}

// Turns this object into a floor of the lighthouse, its base, or its top. Checkpoints have a golden number plate and a balcony.
void StreakEventNodeView::Init(const NodeViewData& newData) {
    data = newData;
    base->SetActive(data.nodeViewType == NodeViewType::Base);
    floor->SetActive(IsFloor());
    terrace->SetActive(data.nodeViewType == NodeViewType::Terrace);
    if (data.activeFloorAsset) litFloor->SetSprite(data.activeFloorAsset);   // each floor has other windows when it is lit
    goldPlate->SetActive(data.isCheckPoint);
    silverPlate->SetActive(!data.isCheckPoint);
    balcony->SetActive(data.isCheckPoint);
    floorNumber->SetText(fmt::to_string(data.nodeId));
    UpdateUI(data, /*movingUp=*/false);
}

float StreakEventNodeView::GetPictureHeight() const {
    const Part& part = IsFloor() ? floor : data.nodeViewType == NodeViewType::Base ? base : terrace;
    return part->GetTransform().GetSize().y;
}

// The player climbs a lighthouse. Shows whether they have reached this floor, and whether they have already got its reward.
// `movingUp` is true if they are just passing the floor on their way up.
void StreakEventNodeView::UpdateUI(const NodeViewData& newData, bool movingUp) {
    data = newData;
    if (data.nodeViewType == NodeViewType::Base) return;   // the base, where everybody starts, has no lights and no reward
    litFloor->GetObject().SetActive(data.isNodeActive);
    beam->SetActive(data.isNodeActive);   // the light of the lamp, which is only visible at the top of the lighthouse
    if (movingUp) LightUp();
    checkpoint->SetActive(data.isCheckPoint && data.isNodeActive);   // a garland
    GetGift()->SetActive(data.containRewards && !data.claimed);
    GetCheck()->SetActive(data.containRewards && data.claimed);
}

// Switches on the lights of this floor of the lighthouse, because the player has reached it.
void StreakEventNodeView::LightUp() {
    AudioController::GetInstance().PlayAudio(SoundEffectType::Streakevent_LightSwitch);
    beam->SetActive(true);   // the light of the lamp, which is only visible at the top of the lighthouse
    if (!IsFloor()) return;
    litFloor->GetObject().SetActive(true);
    sparks->SetActive(false);   // restarts the effect
    sparks->SetActive(true);
    Commands::RunOn(Commands::PlayScaleHighlight(floor, 0.36f), *this);
}

// Shakes the gift. The caller has to open it afterwards.
CommandDelegate StreakEventNodeView::PlayReward() const {
    return Commands::Sequence(Commands::PlayAudio(SoundEffectType::Streakevent_Rattle),
                              Commands::RotationWobble(GetGift(), 12, 4, IsFloor() ? 1.1 : 1.02),
                              Commands::PlayAudio(SoundEffectType::Streakevent_Open));
}

CommandDelegate StreakEventNodeView::PlayCheckPoint() const {
    return Commands::Sequence(Commands::PlayAudio(SoundEffectType::Streakevent_GarLand),
                              Commands::Appear(checkpoint));
}

CommandDelegate StreakEventNodeView::ShowClaimed() const {
    return Commands::Parallel(Commands::PlayAudio(SoundEffectType::Streakevent_GreenTick),
                              Commands::Appear(GetCheck()));
}

}  // namespace Corvex::Zuzivaz
