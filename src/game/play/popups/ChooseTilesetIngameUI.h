#pragma once

#include <vector>

#include "game/popups/framework/PopupBase.h"

namespace Corvex::Zuzivaz {

class PopupTileSetItem;

// On the first board some new players choose their tiles: the usual ones, or those of an experiment, which are theirs in any
// case.
class ChooseTilesetIngameUI : public PopupBase {
public:
    void TileSetButtonClicked(int tileSetId);
    void OkButtonClicked();

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void UpdatePopup(const PopupData& newData) override;

private:
    std::vector<Engine::Handle<PopupTileSetItem>> chooseTileSetButtons;   // the usual tiles, the others
    Engine::Handle<Engine::SceneObject> okButton;
    int chosen = 0;
};

}  // namespace Corvex::Zuzivaz
