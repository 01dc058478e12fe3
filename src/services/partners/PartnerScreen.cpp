#include "services/partners/PartnerScreen.h"

#include "engine/scene/RenderLayers.h"
#include "game/widgets/input/DragDetector.h"

namespace Services {

using Corvex::Popup::UiBlocker;
using Corvex::Zuzivaz::DragDetector;
using Engine::Input;

void PartnerScreen::OnCreate() { GetObject().SetLayerOfTree(Engine::GetRenderLayer("Partners")); }

void PartnerScreen::OnEnable() {
    DragDetector::SetActiveBlock(true, UiBlocker::PartnerScreen);
    Input::SetSelected(GetObject());
}

// The back key takes the selection from what has it, and does no more: so this holds it whenever nothing within does.
void PartnerScreen::OnUpdate() {
    if (!Input::GetSelected()) Input::SetSelected(GetObject());
}

void PartnerScreen::OnDeselect() {
    if (!Input::GetSelected() && IsActiveAndEnabled()) OnBack();
}

void PartnerScreen::OnDisable() {
    DragDetector::SetActiveBlock(false, UiBlocker::PartnerScreen);
    Input::SetSelected(nullptr);
}

}  // namespace Services
