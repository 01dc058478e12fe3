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
    AUTHORED(fields, base, floor, terrace, litFloor, sparks, beam, goldPlate, silverPlate, balcony, checkpoint, floorNumber,
             regularGift, regularCheck, finalGift, finalCheck);
}

// Turns this object into a floor of the lighthouse, its base, or its top. Checkpoints have a golden number plate and a balcony.
void StreakEventNodeView::Init(const NodeViewData& newData) {
    data = newData;
    base->SetActive(data.nodeViewType == NodeViewType::Base);
    floor->SetActive(IsFloor());
    terrace->SetActive(data.nodeViewType == NodeViewType::Terrace);
    if (data.activeFloorAsset) litFloor->SetSprite(data.activeFloorAsset);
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

// Shows whether the player has reached the floor, and whether they have claimed its reward. `movingUp` is true while the player's
// basket passes the floor on its way up.
void StreakEventNodeView::UpdateUI(const NodeViewData& newData, bool movingUp) {
    data = newData;
    if (data.nodeViewType == NodeViewType::Base) return;
    litFloor->GetObject().SetActive(data.isNodeActive);
    beam->SetActive(data.isNodeActive);
    if (movingUp) LightUp();
    checkpoint->SetActive(data.isCheckPoint && data.isNodeActive);
    GetGift()->SetActive(data.containRewards && !data.claimed);
    GetCheck()->SetActive(data.containRewards && data.claimed);
}

// Switches the lights of this floor on, when the player reaches it. The top of the lighthouse has no windows, but a lamp with a
// beam.
void StreakEventNodeView::LightUp() {
    AudioController::GetInstance().PlayAudio(SoundEffectType::Streakevent_LightSwitch);
    beam->SetActive(true);   // belongs to the picture of the top, so other floors don't show it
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
