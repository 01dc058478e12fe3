#pragma once

#include <filesystem>

#include "engine/scene/Component.h"

namespace Corvex {

namespace Zuzivaz {
class GameController;
}

// Saves a picture of the current level, without the debug menu. `uiEnabled` decides if the UI around the board is visible.
class GameViewExtractor : public Engine::Component {
public:
    // Returns an empty path if the picture can't be saved.
    std::filesystem::path Extract(Zuzivaz::GameController& gameController) const;

    void Describe(Engine::Fields& fields) override;

private:
    std::string outputPath;   // relative to the data folder
    bool uiEnabled = false;
};

}  // namespace Corvex
