#pragma once

#include <vector>

#include "game/foundation/commands/Holders.h"
#include "game/popups/framework/PopupBase.h"
#include "game/widgets/help/HelpDefinition.h"

namespace Corvex::Zuzivaz {

class HelpImageComponent;
class HelpRegionComponent;
class HelpTextComponent;

struct HelpPuData : PopupDataBase {
    explicit HelpPuData(HelpPuType helpType) : helpType(helpType) {}

    HelpPuType helpType;
    CommandLibrary::Token spinner;   // held until the popup opens
};

// Explains a screen in sections that the player can expand and collapse.
class PopupHelp : public PopupBase {
public:
    float GetBgAlpha() const override { return 0.85f; }
    void Describe(Engine::Fields& fields) override;

protected:
    void OnEnable() override;
    void OnDisable() override;
    void UpdatePopup(const PopupData& newData) override;

private:
    void AddRegion(const HelpDefinition::HelpRegion& region);
    Engine::SceneObject& MakeEntry(const HelpDefinition::HelpEntry& entry);
    void ClearList();
    // Updates all positions. Then moves the section at openedIndex to the top, or as far up as the list can scroll. If openedIndex
    // is -1, the list doesn't move.
    Engine::Routine UpdateLayout(int openedIndex);
    void ScrollTo(const Engine::Transform& region);

    std::vector<HelpDefinition> helpDefinitions;
    Engine::Handle<Engine::Transform> list;
    Engine::Handle<HelpRegionComponent> regionTemplate;
    Engine::Handle<HelpTextComponent> textTemplate;
    Engine::Handle<HelpImageComponent> imageTemplate;
    std::vector<Engine::Handle<HelpRegionComponent>> regions;
    float baseOffset = -1;   // initial y position of the list; -1 until the first UpdatePopup()
};

}  // namespace Corvex::Zuzivaz
