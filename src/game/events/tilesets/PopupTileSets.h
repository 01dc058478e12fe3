#pragma once

#include <map>
#include <set>

#include "engine/ui/Layout.h"
#include "game/content/AddressableManager.h"
#include "game/events/tilesets/PopupTileSetItem.h"
#include "game/popups/framework/PopupBase.h"

namespace Corvex::Zuzivaz {

// The collection: every tile set that there is. Those that the player owns can be chosen for his boards, which takes effect
// once the popup has gone and the tile set is on the device.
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
    void MakeItems();
    void UpdateTileSets();
    static TileSetState GetTileSetState(const ContentContainer::TileSet& tileSet);
    void SetSelectedTileSetId(int id);
    void OnTileSetItemClick(int id);
    static void Switch(int id, bool isFirstTry = true);

    Engine::Handle<PopupTileSetItem> itemTemplate;
    Engine::Handle<Engine::Transform> eventRect, ownedRect;   // what can be collected, and what is owned
    Engine::Handle<Engine::SceneObject> eventLabel, moreComingSoonMessage, lockImage;
    Engine::Handle<Engine::Text> levelUnlockText;

    std::map<int, Engine::Handle<PopupTileSetItem>> shownTileSetItems;
    int selectedTileSetId = 0;
};

}  // namespace Corvex::Zuzivaz
