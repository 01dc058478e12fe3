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
    CommandLibrary::Token spinner;   // until it is there
};

// Explains a screen, in regions that fold.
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
    Engine::Routine UpdateLayout(int index);   // and scroll there, unless it is -1

    std::vector<HelpDefinition> helpDefinitions;
    Engine::Handle<Engine::Transform> list;
    Engine::Handle<HelpRegionComponent> regionTemplate;
    Engine::Handle<HelpTextComponent> textTemplate;
    Engine::Handle<HelpImageComponent> imageTemplate;
    std::vector<Engine::Handle<HelpRegionComponent>> regions;
    float baseOffset = -1;   // where the list begins; known once it was filled
};

}  // namespace Corvex::Zuzivaz
