#pragma once

#include <filesystem>

#include "engine/scene/Component.h"

namespace Corvex {

namespace Zuzivaz {
class GameController;
}

// Saves a picture of the board that is played, with or without what lies around it. The menu isn't in it.
class GameViewExtractor : public Engine::Component {
public:
    std::filesystem::path Extract(Zuzivaz::GameController& gameController) const;   // empty: it can't be written

    void Describe(Engine::Fields& fields) override;

private:
    std::string outputPath;   // below the data folder
    bool uiEnabled = false;
};

}  // namespace Corvex
