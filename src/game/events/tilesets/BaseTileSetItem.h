#pragma once

#include "engine/graphics/Image.h"
#include "engine/text/Text.h"
#include "game/config/records/ContentContainer.h"
#include "game/widgets/progress/ProgressBar.h"

namespace Corvex::Zuzivaz {

// A card for a tile set that the player is collecting. It shows the tile set's picture
// and name, and how many of its stones the player has.
class BaseTileSetItem : public Engine::Component {
public:
    void LoadTileSetInformation(const ContentContainer::TileSet& tileSet);
    void ShowProgress(int stonesToLeaveOut = 0);   // without the last `stonesToLeaveOut` stones
    CommandLibrary::CommandDelegate ProgressTo(int value);
    int GetTileSetId() const { return tileSetId; }

    void Describe(Engine::Fields& fields) override;

protected:
    static constexpr int unlimited = -1;
    virtual void SetDaysLeft(int days);   // `unlimited` hides the text

private:
    int tileSetId = -1;
    bool isLoaded = false;
    Engine::Handle<Engine::Image> tileSetIcon;
    Engine::Handle<ProgressBarWithText> progressBar;
    Engine::Handle<Engine::SceneObject> timeLeftSceneObject;
    Engine::Handle<Engine::Text> timeLeftText, tileSetNameText;
};

}  // namespace Corvex::Zuzivaz
