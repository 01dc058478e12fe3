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

// The help consists of texts and pictures. Some of them explain the undo button, and others replace these for players who can't get
// this button. Returns true if the player should see `entry`.
bool IsShown(const HelpDefinition::HelpEntry& entry) {
    const bool hasUndo = UndoAvailability::CanStartUndoFTUE();   // also true if the player only unlocks it later
    switch (entry.showCondition) {
        case HelpDefinition::ShowCondition::OnlyOnUndo: return hasUndo;
        case HelpDefinition::ShowCondition::OnlyNotOnUndo: return !hasUndo;
        default: return true;
    }
}

Engine::SpriteRef LoadPicture(const std::string& name) {
    return name.empty() ? nullptr : Engine::Sprite::Find("HelpSystem/" + name);
}

}  // namespace

void PopupHelp::Describe(Engine::Fields& fields) {
    PopupBase::Describe(fields);
    LIST_FIELDS(fields, helpDefinitions, list, regionTemplate, textTemplate, imageTemplate);
}

// Called before the popup opens. Fills it with the help for one screen. The popup's template contains the help for all screens, in
// `helpDefinitions`.
void PopupHelp::UpdatePopup(const PopupData& newData) {
    const bool isFirstTime = baseOffset < 0;
    if (isFirstTime) baseOffset = list->GetAnchoredPosition().y;   // where the list is before the player scrolls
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

// The help is a list of regions: titles that the player can tap to show or hide the texts below. Called after such a tap, and when
// the popup opens. First arranges the list, and then scrolls to the region that was opened. Each step has a frame of its own.
Engine::Routine PopupHelp::UpdateLayout(int openedIndex) {
    co_await Engine::NextFrame{};
    list->GetComponent<Engine::LayoutGroup>()->Rebuild();
    co_await Engine::NextFrame{};
    const bool wasRegionOpened = openedIndex >= 0;   // otherwise -1
    if (wasRegionOpened) ScrollTo(regions[openedIndex]->GetTransform());
}

// Scrolls until the region is at the top, or as far as the list can scroll.
void PopupHelp::ScrollTo(const Engine::Transform& region) {
    const float heightAbove = -(region.GetLocalPosition().y + region.GetRect().GetMax().y);   // y is negative below the list's top
    const float maxScroll = std::max(list->GetSize().y - list->GetParent()->GetSize().y, 0.0f);
    // `baseOffset` is the position of a list that hasn't scrolled.
    list->SetAnchoredPosition({0, baseOffset + std::min(heightAbove, maxScroll)});
}

}  // namespace Corvex::Zuzivaz
