#include "game/play/popups/entry/TutorialChoice.h"

#include "game/board/content/LevelContext.h"
#include "game/play/popups/entry/BoosterForVideo.h"
#include "game/tutorials/EntryTutorials.h"
#include "game/tutorials/FTUEManager.h"
#include "game/tutorials/UndoAvailability.h"

namespace Corvex::Zuzivaz {

using Engine::Handle;
using enum LevelData::FeatureFlags;

namespace {

FTUEManager& GetTutorials() { return *FTUEManager::GetInstance(); }

Handle<Engine::Button> GetButton(const InterfaceBoost& slot) { return slot.GetSelection().GetButton(); }

// There is a tutorial which explains that players can take a flashlight into a level. Returns true if it can start before this
// level.
bool CanLearnFlashlightBooster(const LevelData& level) {
    const FTUEManager& tutorials = GetTutorials();
    const WorldLevelIndex index = level.worldLevelIndex;
    const bool isTutorialLevel = tutorials.IsLevelOf<HighlightPrelevelBoostFTUE>(index);
    if (isTutorialLevel) return true;
    // Players who are already further see the tutorial in the next level that has no tutorial of its own.
    const bool isLaterLevel = tutorials.IsAfterLevelOf<HighlightPrelevelBoostFTUE>(index);
    return isLaterLevel && !tutorials.IsLevelOfAnyTutorial(index);
}

}  // namespace

template <class FTUE>
bool TutorialChoice::IsItsLevel() const { return GetTutorials().IsLevelOf<FTUE>(level.worldLevelIndex); }

bool TutorialChoice::IsNew(Features feature, const char* tutorial) const {
    return (level.GetFeatures() & feature) != None && !GetTutorials().HasPlayedFTUE(tutorial);
}

// Tries to start these tutorials one after another. Each function returns true if it has started one, and `||` then skips the rest.
// In BoostTypes, the dog is called Bunny.
void TutorialChoice::StartFTUE() {
    if (GetTutorials().IsRunning()) return;
    TryGoals() || TryInItsLevel<IntermatchablesFTUE>() || TryInItsLevel<SpecialTilesFTUE>() || TryUnlimitedTime() ||
        boosterForVideo.StartFTUE() || TryBooster<BombBoostFTUE>(BoostTypes::TwoAdditionalBombs) || TryTiles() ||
        TryBooster<ScoreBoostFTUE>(BoostTypes::ScoreMultiplier) || TryBooster<DogBoostFTUE>(BoostTypes::Bunny) ||
        TryInItsLevel<ComboSpecialFTUE>() || TryInItsLevel<DogTileFTUE>() || TryFlashlight();
}

template <class FTUE>
bool TutorialChoice::TryInItsLevel() { return IsItsLevel<FTUE>() && GetTutorials().TryStartFTUE<FTUE>({}); }

// Starts a tutorial that explains a goal of levels, such as clearing golden tiles.
template <class FTUE>
bool TutorialChoice::TryGoal(bool isDue) {
    return isDue && GetTutorials().TryStartFTUE<FTUE>([this](FTUE& tutorial) {
        tutorial.playButton = playButton;
        tutorial.goalIndicators = goalIndicators;
    });
}

// Starts the tutorial about a goal that is new in this level. Most of these tutorials belong to a certain level. The one about
// trunks starts in the first level that has a trunk. Players can't choose boosters during these tutorials, but may need some for
// their next try. So each tutorial comes only once, except the one of the very first level, whose board was made for it.
bool TutorialChoice::TryGoals() {
    const bool hasBegun = TryGoal<FirstLvlFTUE>(IsItsLevel<FirstLvlFTUE>());
    if (hasBegun) {
        boosters.AddForFree(BoostTypes::HighlightPlayableTiles);   // a free flashlight for the first level
        return true;
    }
    const FTUEManager& tutorials = GetTutorials();
    return TryGoal<TeddyFTUE>(IsItsLevel<TeddyFTUE>() && !tutorials.HasPlayedFTUE<TeddyFTUE>()) ||
           TryGoal<GoldFTUE>(IsItsLevel<GoldFTUE>() && !tutorials.HasPlayedFTUE<GoldFTUE>()) ||
           TryGoal<TrunkFTUE>(IsNew(Luggage, "TrunkFTUE"));
}

// Starts the tutorial about a kind of tile that is new in this level.
bool TutorialChoice::TryTiles() {
    return TryInItsLevel<StoneFTUE>() || TryInItsLevel<SuperStoneFTUE>() || TryInItsLevel<BlockFTUE>() ||
           (IsNew(OpaqueEnvelope, "OpaqueNormalEnvelopeFTUE") && GetTutorials().TryStartFTUE<OpaqueNormalEnvelopeFTUE>({})) ||
           (IsNew(OpaqueSuperEnvelope, "OpaqueSuperEnvelopeFTUE") && GetTutorials().TryStartFTUE<OpaqueSuperEnvelopeFTUE>({}));
}

// Starts a tutorial that points at the slot of a booster. The player can use this booster once for free.
template <class FTUE>
bool TutorialChoice::TrySlot(InterfaceBoost& slot) {
    const bool hasBegun = GetTutorials().TryStartFTUE<FTUE>([&](FTUE& tutorial) { tutorial.boost = GetButton(slot); });
    if (hasBegun) boosters.OfferInTutorial(slot);
    return hasBegun;
}

// Players can win unlimited boosters: for some time, they can use a booster in each level. Explains that before a level, if it is
// the case for the first time. Returns true if the tutorial has started.
bool TutorialChoice::TryUnlimitedTime() {
    if (GetTutorials().HasPlayedFTUE<UnlimitedTimeBoostFTUE>()) return false;
    for (const BoosterKind& kind : boosterKinds) {
        InterfaceBoost& slot = boosters.GetSlot(kind);
        if (slot.IsLocked() || !slot.IsUnlimitedTime()) continue;
        // The tutorial also gives the player one booster for free, in case the unlimited time ends before the level starts.
        if (TrySlot<UnlimitedTimeBoostFTUE>(slot)) return true;
    }
    return false;
}

template <class FTUE>
bool TutorialChoice::TryBooster(BoostTypes type) { return IsItsLevel<FTUE>() && TrySlot<FTUE>(boosters.GetSlot(type)); }

// Starts the tutorial about the flashlight, a booster that highlights free tiles. Returns true if the tutorial has started.
bool TutorialChoice::TryFlashlight() {
    // The tutorial belongs to a certain level, and starts each time the player opens that level. Before other levels, it only
    // starts if they have missed it.
    const bool isTutorialLevel = IsItsLevel<HighlightPrelevelBoostFTUE>();
    if (!isTutorialLevel && GetTutorials().HasPlayedFTUE<HighlightPrelevelBoostFTUE>()) return false;

    // In older versions of the game, the flashlight had a button below the board, and another tutorial. Players who know it from
    // there only need to learn that it has moved.
    const bool knowsOldFlashlight = GetTutorials().HasPlayedFTUE("HighlightBoostFTUE");
    const bool onlySaysThatItHasMoved = knowsOldFlashlight && !isTutorialLevel;
    InterfaceBoost& slot = boosters.GetSlot(flashlight);
    const bool hasBegun = GetTutorials().TryStartFTUE<HighlightPrelevelBoostFTUE>([&](auto& tutorial) {
        tutorial.boost = GetButton(slot);
        tutorial.descriptionLoc = onlySaysThatItHasMoved ? "ftue_PLBhighlightBoost_1" : "ftue_highlightBoost_1_v2";
    });
    if (!hasBegun) return false;
    const bool canDeselect = knowsOldFlashlight;   // other players may deselect the flashlight by accident
    boosters.OfferInTutorial(slot, /*isForced=*/!canDeselect);
    return true;
}

// Returns true if the player has undo, or gets it in this level. In older versions of the game, the flashlight had the place of
// undo below the board. Players who know it from there get undo when they learn that the flashlight is now a booster.
bool TutorialChoice::HasUndoIn(const LevelData& level) {
    return UndoAvailability::IsUndoUnlocked() || CanLearnFlashlightBooster(level);
}

// Before a level, players choose boosters. Returns true if the flashlight ("highlight" in the code) is one of them. A tutorial in
// an early level introduces it, so it is available from that level on.
bool TutorialChoice::IsFlashlightBoosterAvailable(const LevelData& level, const LevelContext& context) {
    if (!HasUndoIn(level)) return false;   // the flashlight then has a button below the board instead, in the place of undo
    const FTUEManager& tutorials = GetTutorials();
    // Levels of the tile set event have no place on the map, so they aren't before or after the tutorial's level.
    const bool isOfTileSetEvent = dynamic_cast<const TileSetLevelContext*>(&context) != nullptr;
    if (isOfTileSetEvent) return tutorials.HasPlayedFTUE<HighlightPrelevelBoostFTUE>();
    // The Lantern Festival is for players who have finished all cities, so they have passed the tutorial's level long ago.
    const bool isFestivalLevel = dynamic_cast<const EOCLevelContext*>(&context) != nullptr;
    return isFestivalLevel || tutorials.IsLevelOf<HighlightPrelevelBoostFTUE>(level.worldLevelIndex) ||
           tutorials.IsAfterLevelOf<HighlightPrelevelBoostFTUE>(level.worldLevelIndex);
}

}  // namespace Corvex::Zuzivaz
