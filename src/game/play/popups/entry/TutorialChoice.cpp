#include "game/play/popups/entry/TutorialChoice.h"

#include "game/board/content/LevelContext.h"
#include "game/tutorials/EntryTutorials.h"
#include "game/tutorials/FTUEManager.h"
#include "game/tutorials/UndoAvailability.h"

namespace Corvex::Zuzivaz {

using Engine::Handle;
using enum LevelData::FeatureFlags;

namespace {

FTUEManager& GetTutorials() { return *FTUEManager::GetInstance(); }

Handle<Engine::Button> GetButton(const InterfaceBoost& slot) { return slot.GetSelection().GetButton(); }

}  // namespace

template <class FTUE>
bool TutorialChoice::IsBound() const { return GetTutorials().HasLevelBoundFTUE<FTUE>(level.worldLevelIndex); }

bool TutorialChoice::IsNew(Features feature, const char* tutorial) const {
    return (level.GetFeatures() & feature) != None && !GetTutorials().HasPlayedFTUE(tutorial);
}

void TutorialChoice::StartFTUE() {
    if (GetTutorials().IsRunning()) return;
    TryGoals() || TryBound<IntermatchablesFTUE>() || TryBound<SpecialTilesFTUE>() || TryUnlimitedTime() ||
        TryBooster<BombBoostFTUE>(BoostTypes::TwoAdditionalBombs) || TryTiles() ||
        TryBooster<ScoreBoostFTUE>(BoostTypes::ScoreMultiplier) || TryBooster<DogBoostFTUE>(BoostTypes::Bunny) ||
        TryBound<ComboSpecialFTUE>() || TryBound<DogTileFTUE>() || TryHighlight();
}

template <class FTUE>
bool TutorialChoice::TryBound() {
    if (!IsBound<FTUE>()) return false;
    GetTutorials().TryStartFTUE<FTUE>({});
    return true;
}

template <class FTUE>
bool TutorialChoice::TryGoal(bool isDue) {
    if (!isDue) return false;
    GetTutorials().TryStartFTUE<FTUE>([this](FTUE& tutorial) {
        tutorial.playButton = playButton;
        tutorial.goalIndicators = goalIndicators;
    });
    return true;
}

// Trunks are taught wherever the player meets them first.
bool TutorialChoice::TryGoals() {
    if (TryGoal<FirstLvlFTUE>(IsBound<FirstLvlFTUE>())) {
        boosters.AddForFree(BoostTypes::HighlightPlayableTiles);
        return true;
    }
    return TryGoal<TeddyFTUE>(IsBound<TeddyFTUE>()) || TryGoal<GoldFTUE>(IsBound<GoldFTUE>()) ||
           TryGoal<TrunkFTUE>(IsNew(Luggage, "TrunkFTUE"));
}

bool TutorialChoice::TryTiles() {
    if (TryBound<StoneFTUE>() || TryBound<SuperStoneFTUE>() || TryBound<BlockFTUE>()) return true;
    if (IsNew(OpaqueEnvelope, "OpaqueNormalEnvelopeFTUE")) {
        GetTutorials().TryStartFTUE<OpaqueNormalEnvelopeFTUE>({});
    } else if (IsNew(OpaqueSuperEnvelope, "OpaqueSuperEnvelopeFTUE")) {
        GetTutorials().TryStartFTUE<OpaqueSuperEnvelopeFTUE>({});
    } else {
        return false;
    }
    return true;
}

bool TutorialChoice::TryUnlimitedTime() {
    if (GetTutorials().HasPlayedFTUE<UnlimitedTimeBoostFTUE>()) return false;
    for (const BoosterKind& kind : boosterKinds) {
        const InterfaceBoost& slot = boosters.GetSlot(kind);
        if (!kind.IsReached() || !slot.IsUnlimitedTime()) continue;
        GetTutorials().TryStartFTUE<UnlimitedTimeBoostFTUE>([&](auto& tutorial) { tutorial.boost = GetButton(slot); });
        return true;
    }
    return false;
}

template <class FTUE>
bool TutorialChoice::TryBooster(BoostTypes type) {
    if (!IsBound<FTUE>()) return false;
    GetTutorials().TryStartFTUE<FTUE>([&](FTUE& tutorial) { tutorial.boost = GetButton(boosters.Teach(type)); });
    return true;
}

bool TutorialChoice::TryHighlight() {
    const bool isBound = IsBound<HighlightPrelevelBoostFTUE>();
    if (!boosters.GetSlot(boosterKinds[0]).GetObject().IsActiveSelf()) return false;
    if (!isBound && GetTutorials().HasPlayedFTUE<HighlightPrelevelBoostFTUE>()) return false;
    const bool knowsHighlight = GetTutorials().HasPlayedFTUE("HighlightBoostFTUE");
    GetTutorials().TryStartFTUE<HighlightPrelevelBoostFTUE>([&](auto& tutorial) {
        tutorial.boost = GetButton(boosters.Teach(BoostTypes::HighlightPlayableTiles, !knowsHighlight));
        tutorial.descriptionLoc = knowsHighlight && !isBound ? "ftue_PLBhighlightBoost_1" : "ftue_highlightBoost_1_v2";
    });
    return true;
}

bool TutorialChoice::CanKnowUndo(const LevelData& level) {
    const FTUEManager& tutorials = GetTutorials();
    const WorldLevelIndex index = level.worldLevelIndex;
    if (UndoAvailability::IsUndoUnlocked() || tutorials.HasLevelBoundFTUE<HighlightPrelevelBoostFTUE>(index)) return true;
    return tutorials.IsOverFTUELevel<HighlightPrelevelBoostFTUE>(index) && !tutorials.HasAnyLevelBoundFTUE(index);
}

// The highlight became a booster when undo took its place in the bar: it is there for those who have undo, from its own level on.
bool TutorialChoice::IsHighlightBoosterAvailable(const LevelData& level, const LevelContext& context) {
    if (!CanKnowUndo(level)) return false;
    const FTUEManager& tutorials = GetTutorials();
    const bool isBound = tutorials.HasLevelBoundFTUE<HighlightPrelevelBoostFTUE>(level.worldLevelIndex);
    const bool isPast = tutorials.IsOverFTUELevel<HighlightPrelevelBoostFTUE>(level.worldLevelIndex);
    if (dynamic_cast<const TileSetLevelContext*>(&context)) return tutorials.HasPlayedFTUE<HighlightPrelevelBoostFTUE>();
    return isBound || isPast || dynamic_cast<const EOCLevelContext*>(&context);
}

}  // namespace Corvex::Zuzivaz
