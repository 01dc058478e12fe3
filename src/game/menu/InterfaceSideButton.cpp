#include "game/menu/InterfaceSideButton.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/foundation/commands/Commands.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserProgress.h"
#include "game/widgets/layout/CanvasScalerInitializer.h"

namespace Corvex {

using CommandLibrary::Commands;
using CommandLibrary::Ease;

REGISTER_COMPONENT(InterfaceSideButton)
REGISTER_COMPONENT(InterfaceSideButtonContainer)

namespace {

constexpr double glideDuration = 0.2;   // in seconds

}  // namespace

void InterfaceSideButton::Describe(Engine::Fields& fields) { AUTHORED(fields, slotHeight, footerHeight, fromLevel, look); }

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

void InterfaceSideButton::OnLateUpdate() {
    const bool isSeen = IsSeen();
    if (std::exchange(wasSeen, isSeen) != isSeen) activationStateChanged();
}

void InterfaceSideButtonContainer::Describe(Engine::Fields& fields) { AUTHORED(fields, sceneButtons); }

void InterfaceSideButtonContainer::OnCreate() {
    for (const auto& button : sceneButtons) {
        button->activationStateChanged.Add(this, &InterfaceSideButtonContainer::Rearrange);
    }
}

void InterfaceSideButtonContainer::OnStart() {
    PlaceButtons(false);
    StartRoutine(Zuzivaz::ResizeInNextFrame(*this));
}

void InterfaceSideButtonContainer::ResizeUI() {
    using Zuzivaz::CanvasScalerInitializer;
    auto& column = GetTransform();
    column.SetOffsets(column.GetOffsetMin() + Engine::Vector2(0, CanvasScalerInitializer::GetBottomOffset()),
                      column.GetOffsetMax() - Engine::Vector2(0, CanvasScalerInitializer::GetTopOffset()));
    PlaceButtons(false);
}

void InterfaceSideButtonContainer::AddButton(InterfaceSideButton& button) {
    button.activationStateChanged.Remove(this, &InterfaceSideButtonContainer::Rearrange);
    button.activationStateChanged.Add(this, &InterfaceSideButtonContainer::Rearrange);
    button.GetTransform().SetParent(&GetTransform(), false);
    sceneButtons.push_back(&button);
    Rearrange();
}

void InterfaceSideButtonContainer::PlaceButtons(bool isAnimated) {
    std::erase_if(sceneButtons, [](const auto& button) { return !button; });   // remove destroyed buttons
    float height = 0, last = 0, footers = 0;
    for (const auto& button : sceneButtons) {
        if (!button->IsSeen()) continue;
        height += last = button->GetSlotHeight();
        footers += button->GetFooterHeight();
    }
    const float room = GetTransform().GetSize().y - footers;
    const float closeness = room > 0 && height - last > room ? room / (height - last) : 1;

    struct Way {
        Engine::Handle<Engine::Transform> button;
        Engine::Vector2 from, to;
        float startScale;
    };
    std::vector<Way> ways;
    const auto before = std::exchange(placed, {});
    float y = 0;
    for (const auto& button : sceneButtons) {
        if (!button->IsSeen()) continue;
        auto& place = button->GetTransform();
        const Engine::Vector2 from = place.GetAnchoredPosition(), to(from.x, y);
        const bool isNew = std::ranges::count(before, button) == 0;
        ways.push_back({place, isNew ? to : from, to, isNew ? 0 : place.GetLocalScale().x});
        placed.push_back(button);
        y -= button->GetSlotHeight() * closeness + button->GetFooterHeight();
    }
    const auto move = [ways](double share) {
        for (const Way& way : ways) {
            if (!way.button) continue;
            way.button->SetAnchoredPosition(glm::mix(way.from, way.to, static_cast<float>(share)));
            way.button->SetLocalScale(Engine::Vector3(glm::mix(way.startScale, 1.0f, static_cast<float>(share))));
        }
    };
    gliding.Stop();
    move(isAnimated ? 0 : 1);
    if (isAnimated) gliding = Commands::RunOn(Commands::Duration(move, glideDuration, Ease::OutSin()), *this);
}

}  // namespace Corvex
