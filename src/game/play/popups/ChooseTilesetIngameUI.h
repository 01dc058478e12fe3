#pragma once

#include <vector>

#include "game/popups/framework/PopupBase.h"

namespace Corvex::Zuzivaz {

class PopupTileSetItem;

// Lets some new players choose a tile set on their first board: the default set, or the set of an experiment. They own both
// sets afterwards.
class ChooseTilesetIngameUI : public PopupBase {
public:
    void TileSetButtonClicked(int tileSetId);
    void OkButtonClicked();

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void UpdatePopup(const PopupData& newData) override;

private:
    std::vector<Engine::Handle<PopupTileSetItem>> chooseTileSetButtons;   // the default tile set, and the set of the experiment
    Engine::Handle<Engine::SceneObject> okButton;
    int chosen = 0;
};

}  // namespace Corvex::Zuzivaz
