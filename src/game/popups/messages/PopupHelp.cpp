#include "game/popups/messages/PopupHelp.h"

#include <algorithm>

#include "engine/scene/Fields.h"
#include "engine/ui/Layout.h"
#include "game/foundation/extensions/Translation.h"
#include "game/popups/framework/PopupManager.h"
#include "game/tutorials/UndoAvailability.h"
#include "game/widgets/help/HelpRows.h"

namespace Corvex::Zuzivaz {

using Engine::SceneObject;
using Popup::PopupManager;

REGISTER_COMPONENT(PopupHelp)

namespace {

bool IsShown(const HelpDefinition::HelpEntry& entry) {
    using enum HelpDefinition::ShowCondition;
    if (entry.showCondition == Normal) return true;
    return UndoAvailability::CanStartUndoFTUE() == (entry.showCondition == OnlyOnUndo);
}

Engine::SpriteRef LoadPicture(const std::string& name) {
    return name.empty() ? nullptr : Engine::Sprite::Find("HelpSystem/" + name);
}

}  // namespace

void PopupHelp::Describe(Engine::Fields& fields) {
    PopupBase::Describe(fields);
    AUTHORED(fields, helpDefinitions, list, regionTemplate, textTemplate, imageTemplate);
}

void PopupHelp::UpdatePopup(const PopupData& newData) {
    if (baseOffset < 0) baseOffset = list->GetAnchoredPosition().y;
    const auto data = Expect<HelpPuData>(newData);
    if (!data) return;
    data->spinner = nullptr;
    ClearList();
    const auto definition = std::ranges::find(helpDefinitions, data->helpType, &HelpDefinition::type);
    if (definition == helpDefinitions.end()) return;
    for (const auto& region : definition->regions) AddRegion(region);
}

void PopupHelp::AddRegion(const HelpDefinition::HelpRegion& region) {
    HelpRegionComponent& view = SceneObject::Instantiate(regionTemplate, list.Get());
    view.Init(LoadPicture(region.icon), region.text, !region.isClosed, static_cast<int>(regions.size()),
              [this](int index) { StartRoutine(UpdateLayout(index)); });
    for (const auto& entry : region.entries) {
        if (IsShown(entry)) view.AddObject(MakeEntry(entry));
    }
    regions.emplace_back(view);
}

SceneObject& PopupHelp::MakeEntry(const HelpDefinition::HelpEntry& entry) {
    if (entry.type == HelpDefinition::HelpObjType::Image) {
        HelpImageComponent& view = SceneObject::Instantiate(imageTemplate, list.Get());
        view.SetImage(LoadPicture(entry.value));
        return view.GetObject();
    }
    const bool isHeadline = entry.type == HelpDefinition::HelpObjType::HeaderText;
    HelpTextComponent& view = SceneObject::Instantiate(textTemplate, list.Get());
    view.SetText(Translate(entry.value),
                 isHeadline ? HelpTextComponent::TextType::Headline : HelpTextComponent::TextType::Default);
    return view.GetObject();
}

void PopupHelp::ClearList() {
    while (list->GetChildCount() > 0) list->GetChild(0).GetObject().DestroyImmediately();
    regions.clear();
}

void PopupHelp::OnEnable() {
    PopupBase::OnEnable();
    StartRoutine(UpdateLayout(-1));
}

void PopupHelp::OnDisable() {
    ClearList();
    PopupBase::OnDisable();
}

Engine::Routine PopupHelp::UpdateLayout(int index) {
    co_await Engine::NextFrame{};
    list->GetComponent<Engine::LayoutGroup>()->Rebuild();
    co_await Engine::NextFrame{};
    if (index < 0) co_return;
    const Engine::Transform& region = regions[index]->GetTransform();
    const float heightAbove = -(region.GetLocalPosition().y + region.GetRect().GetMax().y);
    const float maxScroll = std::max(list->GetSize().y - list->GetParent()->GetSize().y, 0.0f);
    list->SetAnchoredPosition({0, baseOffset + std::min(heightAbove, maxScroll)});
}

}  // namespace Corvex::Zuzivaz
