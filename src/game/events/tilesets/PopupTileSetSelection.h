#pragma once

#include <optional>
#include <vector>

#include "engine/graphics/Image.h"
#include "game/foundation/commands/CommandDelegate.h"
#include "game/popups/framework/PopupBase.h"

namespace Corvex::Zuzivaz {

class PopupTileSetItem;

struct PopupTileSetSelectionData : PopupDataBase {
    bool swapTilesPositions = false;
};

// Asks the player after their first win which of two tile sets they like better. The player owns both from then on. The popup
// also shows the map's button where they can change the tile set later.
class PopupTileSetSelection : public PopupBase {
public:
    static CommandLibrary::CommandEnumerator ShowIfOffered();

    float GetBgAlpha() const override { return 0.75f; }
    void OnTileSetSelected(int tileSetId);

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void OnFadedIn() override;
    void UpdatePopup(const PopupData& newData) override;

private:
    void PrepareCopyOfMapButton();
    static void ShowChoice(PopupTileSetItem& choice, int tileSetId, float x);
    void OnTileSetLoaded(int tileSetId);

    std::vector<Engine::Handle<PopupTileSetItem>> choices;
    std::vector<int> tileSetIds;   // IDs of the tile sets in `choices`
    float leftSideX = -130, rightSideX = 130;
    Engine::Handle<Engine::Transform> tilesFakeButton;   // looks like the map's button, which is hidden while a popup is open
    Engine::Handle<Engine::Image> tilesFakeSymbol;
    std::optional<Engine::Vector3> tilesButtonPlace;
    bool isChosen = false;
};

}  // namespace Corvex::Zuzivaz
