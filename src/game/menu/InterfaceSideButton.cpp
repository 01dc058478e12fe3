#include "game/menu/InterfaceSideButton.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/widgets/layout/CanvasScalerInitializer.h"

namespace Corvex {

REGISTER_COMPONENT(InterfaceSideButton)
REGISTER_COMPONENT(InterfaceSideButtonContainer)

void InterfaceSideButton::Describe(Engine::Fields& fields) { AUTHORED(fields, slotHeight, fromLevel, look); }

void InterfaceSideButton::OnCreate() {
    if (fromLevel <= 1) return;
    GetPlayer().ProgressChanged().Add(this, &InterfaceSideButton::OnProgressChanged);
    OnProgressChanged({});
}

void InterfaceSideButton::OnProgressChanged(const SettingTexts&) {
    const bool isReached = GetPlayer().GetProgress().GetMax() >= WorldLevelIndex{0, fromLevel - 1};
    GetObject().SetActive(isReached);
    if (isReached) GetPlayer().ProgressChanged().Remove(this, &InterfaceSideButton::OnProgressChanged);
}

bool InterfaceSideButton::IsSeen() const { return GetObject().IsActiveSelf() && (!look || look->IsActiveSelf()); }

void InterfaceSideButton::SetFooterHeight(float height) {
    if (std::exchange(footerHeight, height) != height) activationStateChanged();
}

void InterfaceSideButton::OnUpdate() {
    if (std::exchange(wasSeen, IsSeen()) != wasSeen) activationStateChanged();
}

void InterfaceSideButtonContainer::Describe(Engine::Fields& fields) { AUTHORED(fields, sceneButtons); }

void InterfaceSideButtonContainer::OnCreate() {
    for (const auto& button : sceneButtons) {
        button->activationStateChanged.Add(this, &InterfaceSideButtonContainer::PlaceButtons);
    }
}

void InterfaceSideButtonContainer::OnStart() {
    PlaceButtons();
    StartRoutine(Zuzivaz::ResizeInNextFrame(*this));
}

void InterfaceSideButtonContainer::ResizeUI() {
    using Zuzivaz::CanvasScalerInitializer;
    auto& column = GetTransform();
    column.SetOffsets(column.GetOffsetMin() + Engine::Vector2(0, CanvasScalerInitializer::GetBottomOffset()),
                      column.GetOffsetMax() - Engine::Vector2(0, CanvasScalerInitializer::GetTopOffset()));
    PlaceButtons();
}

void InterfaceSideButtonContainer::AddButton(InterfaceSideButton& button) {
    button.activationStateChanged.Remove(this, &InterfaceSideButtonContainer::PlaceButtons);
    button.activationStateChanged.Add(this, &InterfaceSideButtonContainer::PlaceButtons);
    button.GetTransform().SetParent(&GetTransform(), false);
    sceneButtons.push_back(&button);
    PlaceButtons();
}

void InterfaceSideButtonContainer::PlaceButtons() {
    std::erase_if(sceneButtons, [](const auto& button) { return !button; });   // destroyed
    float height = 0, last = 0;
    for (const auto& button : sceneButtons) {
        if (button->IsSeen()) height += last = button->GetSlotHeight();
    }
    const float room = GetTransform().GetSize().y;
    const float closeness = room > 0 && height - last > room ? room / (height - last) : 1;
    float y = 0;
    for (const auto& button : sceneButtons) {
        if (!button->IsSeen()) continue;
        button->GetTransform().SetAnchoredPosition({button->GetTransform().GetAnchoredPosition().x, y});
        y -= button->GetSlotHeight() * closeness;
    }
}

}  // namespace Corvex
