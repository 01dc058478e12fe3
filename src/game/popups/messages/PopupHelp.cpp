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

// Some help sections are only for players who have undo or will unlock it. Others are only for players who never will.
bool IsShown(const HelpDefinition::HelpEntry& entry) {
    const bool canLearnUndo = UndoAvailability::CanStartUndoFTUE();
    switch (entry.showCondition) {
        case HelpDefinition::ShowCondition::OnlyOnUndo: return canLearnUndo;
        case HelpDefinition::ShowCondition::OnlyNotOnUndo: return !canLearnUndo;
        default: return true;
    }
}

Engine::SpriteRef LoadPicture(const std::string& name) {
    return name.empty() ? nullptr : Engine::Sprite::Find("HelpSystem/" + name);
}

}  // namespace

void PopupHelp::Describe(Engine::Fields& fields) {
    PopupBase::Describe(fields);
    AUTHORED(fields, helpDefinitions, list, regionTemplate, textTemplate, imageTemplate);
}

// Fills the popup with the help for one screen. The template contains the help for all screens.
void PopupHelp::UpdatePopup(const PopupData& newData) {
    const bool isFirstTime = baseOffset < 0;
    if (isFirstTime) baseOffset = list->GetAnchoredPosition().y;   // where the list is before it scrolls
    const auto data = Expect<HelpPuData>(newData);
    if (!data) return;
    data->spinner = nullptr;   // hides the spinner that was visible while the popup loaded
    ClearList();
    const auto definition = std::ranges::find(helpDefinitions, data->helpType, &HelpDefinition::type);
    if (definition == helpDefinitions.end()) return;
    for (const auto& region : definition->regions) AddRegion(region);
}

// Adds a title with the texts and pictures that belong to it. A tap on the title shows or hides them.
void PopupHelp::AddRegion(const HelpDefinition::HelpRegion& region) {
    HelpRegionComponent& view = SceneObject::Instantiate(regionTemplate, list.Get());
    const auto onToggled = [this](int openedIndex) { StartRoutine(UpdateLayout(openedIndex)); };   // -1 if the region was closed
    view.Init(LoadPicture(region.icon), region.text, !region.isClosed, static_cast<int>(regions.size()), onToggled);
    for (const auto& entry : region.entries) {
        if (IsShown(entry)) view.AddObject(MakeEntry(entry));
    }
    regions.emplace_back(view);
}

// Creates a picture, a headline or a text.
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

// Called when a region was opened or closed. Arranges the list in the next frame. In the frame after that, scrolls to the opened
// region. So the player first sees it open in its old place.
Engine::Routine PopupHelp::UpdateLayout(int openedIndex) {
    co_await Engine::NextFrame{};
    list->GetComponent<Engine::LayoutGroup>()->Rebuild();
    co_await Engine::NextFrame{};
    if (openedIndex < 0) co_return;   // no region was opened
    const Engine::Transform& region = regions[openedIndex]->GetTransform();
    const float heightAbove = -(region.GetLocalPosition().y + region.GetRect().GetMax().y);
    const float maxScroll = std::max(list->GetSize().y - list->GetParent()->GetSize().y, 0.0f);
    // `baseOffset` is the position of a list that hasn't scrolled.
    list->SetAnchoredPosition({0, baseOffset + std::min(heightAbove, maxScroll)});
}

}  // namespace Corvex::Zuzivaz
