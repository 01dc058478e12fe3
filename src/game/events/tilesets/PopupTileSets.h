#pragma once

#include <map>
#include <set>

#include "engine/ui/Layout.h"
#include "game/content/AddressableManager.h"
#include "game/events/tilesets/PopupTileSetItem.h"
#include "game/popups/framework/PopupBase.h"

namespace Corvex::Zuzivaz {

// The collection of all tile sets. The player can select any tile set that they own. The selection takes
// effect after the popup has closed and the tile set has been downloaded.
class PopupTileSets : public PopupBase, public IAddressesRegister {
public:
    float GetBgAlpha() const override { return 0.6f; }

    std::set<std::string> GetDynamicAddressesToStay() const override;
    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void UpdatePopup(const PopupData& newData) override;
    void OnEnable() override;
    void OnDisable() override;
    void OnDestroy() override;

private:
    void CreateCards();
    void UpdateTileSets();
    static TileSetState GetTileSetState(const ContentContainer::TileSet& tileSet);
    void SetSelectedTileSetId(int id);
    void OnTileSetItemClick(int id);
    static void LoadAndSelect(int id, bool isFirstTry = true);

    Engine::Handle<PopupTileSetItem> itemTemplate;
    // Parents of the cards: `eventRect` for tile sets to collect, `ownedRect` for those that the player owns.
    Engine::Handle<Engine::Transform> eventRect, ownedRect;
    Engine::Handle<Engine::SceneObject> eventLabel, moreComingSoonMessage, lockImage;
    Engine::Handle<Engine::Text> levelUnlockText;

    std::map<int, Engine::Handle<PopupTileSetItem>> shownTileSetItems;
    int selectedTileSetId = 0;
};

}  // namespace Corvex::Zuzivaz
