#include "services/partners/PartnerScreen.h"

#include "engine/scene/RenderLayers.h"
#include "game/widgets/input/DragDetector.h"

namespace Services {

using Engine::Input;

void PartnerScreen::OnCreate() { GetObject().SetLayerOfTree(Engine::GetRenderLayer("Partners")); }

void PartnerScreen::OnEnable() {
    screen = Corvex::Zuzivaz::DragDetector::SetActiveBlock(Corvex::Popup::UiBlocker::PartnerScreen);
    Input::SetSelected(GetObject());
}

// The back key deselects the selected object, and does nothing else. So this screen selects itself whenever nothing is
// selected, and treats OnDeselect() as the back key.
void PartnerScreen::OnUpdate() {
    if (!Input::GetSelected()) Input::SetSelected(GetObject());
}

void PartnerScreen::OnDeselect() {
    if (!Input::GetSelected() && IsActiveAndEnabled()) OnBack();
}

void PartnerScreen::OnDisable() {
    screen = nullptr;
    Input::SetSelected(nullptr);
}

}  // namespace Services
