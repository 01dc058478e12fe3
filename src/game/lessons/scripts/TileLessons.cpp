#include <algorithm>

#include "game/board/model/TileModels.h"
#include "game/lessons/LevelLesson.h"
#include "game/tutorials/EntryTutorials.h"

namespace Corvex {

using namespace Zuzivaz;

namespace {

template <class Model>
bool IsOf(TileView& tile) { return tile.GetTileModel()->Is<Model>(); }
template <StoneType type>
bool IsIn(TileView& tile) { return tile.GetStoneType() == type; }
bool IsDog(TileView& tile) {
    const auto* face = tile.GetTileModel()->As<FaceTileModel>();
    return face && face->GetFaceType() == FaceType::Bunny;
}
bool IsFreeFlower(TileView& tile) {
    const auto* face = tile.GetTileModel()->As<FaceTileModel>();
    return face && FaceTypeExtensions::IsFlower(face->GetFaceType()) && !tile.IsBlocked();
}

struct Kind {
    std::string_view lesson;
    bool (*isWanted)(TileView& tile);
    const char* text;
    float y;   // preferred height of the speech bubble
};
constexpr Kind kinds[] = {
    {"BlockFTUE", IsOf<BlockTileModel>, "ftue_block_1_v2", -264},
    {"StoneFTUE", IsIn<StoneType::Normal>, "ftue_stone_1_v2", -264},
    {"SuperStoneFTUE", IsIn<StoneType::Super>, "ftue_superStone_1_v2", -345},
    {"OpaqueNormalEnvelopeFTUE", IsIn<StoneType::OpaqueNormal>, "ftue_opaqueEnvelopeN_1_v2", -264},
    {"OpaqueSuperEnvelopeFTUE", IsIn<StoneType::OpaqueSuper>, "ftue_opaqueEnvelopeS_1", -264},
    {"SpecialTilesFTUE", IsOf<SpecialTileModel>, "ftue_specialTiles_1_v2", 0},
    {"DogTileFTUE", IsDog, "ftue_dogtile_2_v2", 0},
};

class TileLesson : public LevelLesson {
protected:
    // There is a tutorial for each special kind of tile, at the start of the first level with such tiles. This function runs all of
    // these tutorials. It explains the tiles in a speech bubble, and darkens the rest of the screen.
    CommandEnumerator Run() override {
        co_yield WaitForLevelStart();
        BlockOtherInput();
        const Kind& kind = *std::ranges::find(kinds, name, &Kind::lesson);   // `kinds` is a table with the texts
        if (kind.lesson == "DogTileFTUE") {
            // First the dog itself says something.
            co_yield ShowBubbleUntilTap({.text = Say("ftue_dogtile_1"), .characterIndex = IconType::Dog, .withMask = true});
        } else {
            co_yield Commands::WaitForFrames(1);   // shows the level once before the screen gets dark
        }
        const Tiles tiles = GetTiles([&kind](TileView& tile) { return !tile.IsCovered() && kind.isWanted(tile); });
        co_yield ShowBubbleUntilTap({.text = Say(kind.text), .offset = {0, kind.y}, .about = GetObjects(tiles), .withMask = true});
        SaveAsPlayed();
    }
};
template <class FTUE, int step>
using Tile = LessonOn<FTUE, step, FTUEType::Game, TileLesson>;

const RegisteredLesson<Tile<BlockFTUE, 38>> block;
const RegisteredLesson<Tile<StoneFTUE, 22>> stone;
const RegisteredLesson<Tile<SuperStoneFTUE, 34>> superStone;
const RegisteredLesson<Tile<OpaqueNormalEnvelopeFTUE, 39>> opaqueEnvelope;
const RegisteredLesson<Tile<OpaqueSuperEnvelopeFTUE, 42>> opaqueSuperEnvelope;
const RegisteredLesson<Tile<SpecialTilesFTUE, 8>> specialTiles;
const RegisteredLesson<Tile<DogTileFTUE, 20>> dogTile;

// Explains that any two seasons match, and any two flowers. The level highlights a pair of seasons at its start, and a pair of
// flowers after the first match.
class Intermatchables : public LessonOn<IntermatchablesFTUE, 7, FTUEType::Game, LevelLesson> {
public:
    // This tutorial explains that all seasons match each other, and all flowers. To show what it means, the level highlights two
    // seasons at its start, and two flowers after the first match. This function is called when something happens in the level. It
    // sets `hint`, which the level asks for afterwards.
    void StepFTUE(FTUEGameState state, Handle<Engine::Transform> comboDropletTarget) override {
        using enum FaceType;
        hint.reset();   // by default, nothing is highlighted
        const bool isLevelStart = state == FTUEGameState::LevelStart && internalStepId == 0;
        const bool isFirstMatch = state == FTUEGameState::Match && internalStepId == 1;
        if (state == FTUEGameState::LevelStart || state == FTUEGameState::Match) ++internalStepId;
        if (isLevelStart) ShowPairOf({SeasonsAutumn, SeasonsSpring, SeasonsSummer, SeasonsWinter});
        if (isFirstMatch) ShowPairOf({FlowersBamboo, FlowersChrysanthemum, FlowersOrchid, FlowersPlum});
        LevelLesson::StepFTUE(state, comboDropletTarget);
    }
    std::optional<SpecialResult> GetSpecialFtueResult() const override { return hint; }

private:
    // Usually, only tiles with the same picture match. This tutorial explains the exceptions: all seasons match each other, and all
    // flowers. It shows a text about seasons until the player has matched two tiles, and then a text about flowers.
    CommandEnumerator Run() override {
        co_yield WaitForLevelStart();
        const Scope noPause = ForbidPause();   // until the end of the tutorial
        co_yield Commands::WaitForFrames(1);   // shows the level once before the screen gets dark
        // The player may match any free tiles, so all of them stay bright. The level itself highlights two seasons or flowers.
        const Tiles freeTiles = GetTiles([](TileView& tile) { return !tile.IsBlocked(); });
        HighlightTiles(freeTiles);
        co_yield ShowBubbleAndWait(
            {.text = Say("ftue_intermatchables_1_v2"), .offset = {0, -144}, .about = GetObjects(freeTiles)});
        co_yield WaitForEvent(FTUEGameState::Match);
        co_yield HideBubbleAndWait();
        co_yield Commands::WaitForSeconds(0.1);
        const bool canMatchFlowers = GetTiles(IsFreeFlower).size() >= 2;   // usually false if the player has just matched two
        if (canMatchFlowers) {
            co_yield ShowBubbleAndWait(
                {.text = Say("ftue_intermatchables_2_v2"), .offset = {0, 146}, .about = GetObjects(freeTiles)});
            co_yield WaitForEvent(FTUEGameState::Match);
        }
        SaveAsPlayed();
    }

    // Lets the level highlight two tiles with any of these faces. The level gets `hint` from GetSpecialFtueResult().
    void ShowPairOf(std::vector<FaceType> faces) {
        HintSpecialResult result;
        result.remainingHighlights = 1;   // one pair
        result.requiredFaceTypesToHint = std::move(faces);
        hint = result;
    }

    std::optional<SpecialResult> hint;
};
const RegisteredLesson<Intermatchables> intermatchables;

}  // namespace
}  // namespace Corvex
