#pragma once

namespace Corvex::Zuzivaz {

// Sizes of maps, for tools that create cities. The game doesn't use them.
struct GlobalParameters {
    static constexpr int LevelBaseHeight = 1600;
    static constexpr int LevelHeight = 140;
    static constexpr int LevelMapBgTextureWidth = 512;
    static constexpr int LevelMapBgTextureHeight = 256;
    static constexpr int WorldHeight = 991;
};

}  // namespace Corvex::Zuzivaz
