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
bool IsFlower(TileView& tile) {
    const auto* face = tile.GetTileModel()->As<FaceTileModel>();
    return face && FaceTypeExtensions::IsFlower(face->GetFaceType());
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
    // Explains a kind of tile at the start of its first level, and highlights all uncovered tiles of that kind. The dog is welcomed
    // first.
    CommandEnumerator Run() override {
        co_yield WaitForLevelStart();
        BlockOtherInput();
        const Kind& kind = *std::ranges::find(kinds, name, &Kind::lesson);
        if (kind.lesson == "DogTileFTUE") {
            co_yield ShowBubbleUntilTap({.text = Say("ftue_dogtile_1"), .characterIndex = IconType::Dog, .withMask = true});
        } else {
            co_yield Commands::WaitForFrames(1);   // first draws a frame of the level without the mask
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
    // Called when something happens in the level. Prepares a hint for the level to show: a pair of seasons at the start, and a pair
    // of flowers after the first match, unless that match was already a pair of flowers.
    void StepFTUE(FTUEGameState state, Handle<Engine::Transform> comboDropletTarget) override {
        using enum FaceType;
        hint.reset();
        const int step = internalStepId;   // the level's start is step 0, and the first match is step 1
        if (state == FTUEGameState::LevelStart || state == FTUEGameState::Match) ++internalStepId;
        if (state == FTUEGameState::LevelStart && step == 0) {
            ShowPairOf({SeasonsAutumn, SeasonsSpring, SeasonsSummer, SeasonsWinter});
        } else if (state == FTUEGameState::Match && step == 1 && !HasMatchedFlowers()) {
            ShowPairOf({FlowersBamboo, FlowersChrysanthemum, FlowersOrchid, FlowersPlum});
        }
        LevelLesson::StepFTUE(state, comboDropletTarget);
    }
    std::optional<SpecialResult> GetSpecialFtueResult() const override { return hint; }

private:
    // Explains that any two seasons match, and waits for a match. Then explains the same about flowers, unless the player has just
    // found out by matching two of them.
    CommandEnumerator Run() override {
        co_yield WaitForLevelStart();
        const Scope noPause = ForbidPause();
        co_yield Commands::WaitForFrames(1);   // first draws a frame of the level without the mask
        // Both explanations highlight all free tiles, not only the seasons or the flowers.
        const Tiles tiles = GetTiles([](TileView& tile) { return !tile.IsBlocked(); });
        flowerCountAtStart = GetTiles(IsFlower).size();
        LiftTiles(tiles);
        co_yield ShowBubbleAndWait({.text = Say("ftue_intermatchables_1_v2"), .offset = {0, -144}, .about = GetObjects(tiles)});
        co_yield WaitForEvent(FTUEGameState::Match);
        co_yield HideBubbleAndWait();
        co_yield Commands::WaitForSeconds(0.1);
        if (!HasMatchedFlowers()) {
            co_yield ShowBubbleAndWait({.text = Say("ftue_intermatchables_2_v2"), .offset = {0, 146}, .about = GetObjects(tiles)});
            co_yield WaitForEvent(FTUEGameState::Match);
        }
        SaveAsPlayed();
    }

    bool HasMatchedFlowers() { return GetTiles(IsFlower).size() < flowerCountAtStart; }

    // Lets the level highlight two tiles with any of these faces.
    void ShowPairOf(std::vector<FaceType> faces) {
        HintSpecialResult result;
        result.remainingHighlights = 1;
        result.requiredFaceTypesToHint = std::move(faces);
        hint = result;
    }

    std::optional<SpecialResult> hint;
    std::size_t flowerCountAtStart = 0;
};
const RegisteredLesson<Intermatchables> intermatchables;

}  // namespace
}  // namespace Corvex
