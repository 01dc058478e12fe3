#include "game/tournaments/mini/PlayerProfile.h"

namespace Corvex {

const PlayerProfile PlayerProfile::all[164] = {
    {"LotusBlossom", 10}, {"JadeLeaf", 3}, {"GoldenSunrise", 17}, {"MountainBreeze", 1}, {"CherryBlossom", 19},
    {"RainyCloud", 15}, {"ParisExplorer", 8}, {"TokyoWanderer", 0}, {"RioTraveler", 14}, {"VeniceVoyager", 5},
    {"SkylineDreamer", 12}, {"TileMaster", 9}, {"ZuzivazQueen", 6}, {"PuzzleGuru", 2}, {"ZenSolver", 18},
    {"TileWhiz", 11}, {"PandaLover", 20}, {"CheetahChaser", 7}, {"OwlWisdom", 16}, {"TigerPaw", 4},
    {"KoalaHugger", 13}, {"HappyTraveler", 3}, {"CalmMind", 1}, {"LuckyTiles", 19}, {"BrightSpirit", 14},
    {"CleverFox", 8}, {"MysticRiver", 5}, {"SnowyPeaks", 0}, {"SunsetDreamer", 17}, {"MajesticTiger", 7},
    {"WanderlustSoul", 12}, {"DesertRose", 11}, {"OceanWhisper", 2}, {"SkyPathfinder", 19}, {"MountainSage", 18},
    {"TravelGoddess", 16}, {"GentleBreeze", 9}, {"MoonlitDreamer", 6}, {"GoldenPuzzle", 14}, {"ForestWhisper", 4},
    {"SereneCloud", 1}, {"WindyHills", 7}, {"StarryVoyage", 10}, {"PuzzleSeeker", 13}, {"CalmWater", 15},
    {"SunriseSoul", 0}, {"BambooPath", 3}, {"WandererSpirit", 19}, {"PeacefulTiles", 8}, {"SpringBlossom", 12},
    {"HorizonChaser", 20}, {"MajesticPanda", 18}, {"NatureExplorer", 2}, {"SolitudeSeeker", 5},
    {"MysticWanderer", 16}, {"RadiantTiles", 13}, {"TravelerBliss", 11}, {"BlossomPath", 9}, {"GoldenTiles", 4},
    {"FloralVoyage", 6}, {"MountainTrekker", 1}, {"SerenitySolver", 0}, {"ZenWanderer", 17}, {"SunsetExplorer", 7},
    {"TileTrekker", 5}, {"ZenPath", 10}, {"WanderHeart", 3}, {"TranquilSolver", 18}, {"PuzzleNomad", 14},
    {"SeekerOfPeace", 8}, {"JourneyMind", 19}, {"ExplorerSoul", 11}, {"SereneTraveler", 9}, {"HarmonyTiles", 15},
    {"TilePathfinder", 12}, {"WhisperingWind", 6}, {"RadiantMind", 4}, {"PandaTiles", 20}, {"LotusPath", 3},
    {"ExplorerTiles", 2}, {"StarTraveler", 0}, {"ZenTiles", 17}, {"GoldenHorizon", 7}, {"BlossomTiles", 14},
    {"PeacefulWanderer", 8}, {"MysticTiles", 19}, {"PuzzleJourney", 16}, {"WandererMind", 1}, {"SereneTiles", 13},
    {"HarmonyMind", 12}, {"GoldenPuzzleMaster", 4}, {"WanderlustTiles", 10}, {"SerenitySolver", 9}, {"ZenJourney", 6},
    {"ExplorerSpirit", 18}, {"TranquilTiles", 5}, {"GoldenExplorer", 17}, {"PandaWhisper", 2}, {"StarryDreamer", 15},
    {"WindChimeSolver", 20}, {"BlossomWhisper", 7}, {"PuzzleSunrise", 3}, {"MysticPuzzle", 0}, {"SereneMind", 14},
    {"TranquilPath", 9}, {"MoonlitExplorer", 6}, {"PuzzleWanderer", 1}, {"HarmonySeeker", 8}, {"WandererOfTiles", 13},
    {"NaturePath", 17}, {"MajesticWhisper", 11}, {"LotusVoyage", 5}, {"PeacefulExplorer", 2}, {"PuzzleHorizon", 18},
    {"ZenPuzzle", 10}, {"RadiantVoyager", 12}, {"GoldenPath", 19}, {"SereneSolver", 0}, {"ExplorerOfTiles", 15},
    {"MysticSeeker", 9}, {"PuzzleSunset", 3}, {"WhisperingExplorer", 4}, {"JourneyOfTiles", 14}, {"PeacefulMind", 6},
    {"WandererTiles", 8}, {"GoldenLotus", 16}, {"MajesticSolver", 13}, {"TranquilVoyager", 7}, {"ZenDreamer", 20},
    {"PuzzleStar", 2}, {"BlossomSeeker", 18}, {"WindyTraveler", 12}, {"HorizonSolver", 1}, {"WhisperingTiles", 9},
    {"PeacefulStar", 19}, {"PuzzleWanderer", 5}, {"MountainVoyager", 4}, {"SerenityMind", 0}, {"LotusSunset", 13},
    {"PandaExplorer", 3}, {"MysticTraveler", 10}, {"GoldenJourney", 14}, {"HarmonyTraveler", 7},
    {"WhisperingHorizon", 18}, {"TranquilSeeker", 8}, {"ZenSolver", 5}, {"BlossomExplorer", 12}, {"StarSolver", 1},
    {"GoldenDreamer", 16}, {"WindySolver", 20}, {"SereneSeeker", 2}, {"PuzzleVoyager", 4}, {"WanderlustTiles", 19},
    {"MysticDreamer", 9}, {"ExplorerOfPuzzles", 6}, {"HarmonyOfTiles", 3}, {"GoldenSerenity", 11},
    {"TranquilMind", 13}, {"WhisperingPuzzle", 17}, {"PeacefulJourney", 15}, {"PuzzleOfWander", 8},
    {"ExplorerOfMystic", 14}, {"SerenityTiles", 0}, {"ZenPuzzleMaster", 7},
};

}  // namespace Corvex
