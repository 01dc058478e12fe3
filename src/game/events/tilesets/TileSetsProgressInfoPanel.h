#pragma once

#include <vector>

#include "engine/scene/Component.h"
#include "game/popups/rewards/ITileSetsProgressPanel.h"

namespace Corvex::Zuzivaz {

class BaseTileSetItem;

// Shows the progress of several tile sets side by side, as a part of other popups.
class TileSetsProgressInfoPanel : public Engine::Component, public ITileSetsProgressPanel {
public:
    void InjectData(const Stones& justWon) override;
    CommandLibrary::CommandDelegate AnimateProgressDelegate() override;

    void Describe(Engine::Fields& fields) override;

private:
    std::vector<Engine::Handle<BaseTileSetItem>> progressItems;
};

}  // namespace Corvex::Zuzivaz
