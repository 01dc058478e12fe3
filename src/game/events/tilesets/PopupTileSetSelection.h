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

// After his first win a player may be asked which of two tile sets he likes better. He owns both from then on, and sees with which
// button of the map he can change them.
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
    void OnTileSetLoaded(int tileSetId);

    std::vector<Engine::Handle<PopupTileSetItem>> choices;
    std::vector<int> tileSetIds;   // of the choices
    float leftSideX = -130, rightSideX = 130;
    Engine::Handle<Engine::Transform> tilesFakeButton;   // stands where that of the map does, which has to leave for popups
    Engine::Handle<Engine::Image> tilesFakeSymbol;
    std::optional<Engine::Vector3> tilesButtonPlace;
    bool isChosen = false;
};

}  // namespace Corvex::Zuzivaz
