#pragma once

#include "engine/graphics/Image.h"
#include "engine/text/Text.h"
#include "game/config/records/ContentContainer.h"
#include "game/widgets/progress/ProgressBar.h"

namespace Corvex::Zuzivaz {

// The card of a tile set that is being collected: its picture, its name, and how many stones are there.
class BaseTileSetItem : public Engine::Component {
public:
    void LoadTileSetInformation(const ContentContainer::TileSet& tileSet);
    void UpdateValues(int justWon = 0);   // as before those stones came
    CommandLibrary::CommandDelegate ProgressTo(int value);
    int GetTileSetId() const { return tileSetId; }

    void Describe(Engine::Fields& fields) override;

protected:
    virtual void SetDaysLeft(int days);   // -1: there is no end

private:
    int tileSetId = -1;
    bool isLoaded = false;
    Engine::Handle<Engine::Image> tileSetIcon;
    Engine::Handle<ProgressBarWithText> progressBar;
    Engine::Handle<Engine::SceneObject> timeLeftSceneObject;
    Engine::Handle<Engine::Text> timeLeftText, tileSetNameText;
};

}  // namespace Corvex::Zuzivaz
