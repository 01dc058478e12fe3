#include "game/maps/AvatarWalk.h"

#include "engine/graphics/Drifting.h"
#include "engine/scene/ComponentTypes.h"
#include "game/foundation/commands/Commands.h"
#include "game/maps/LevelEntry.h"
#include "game/maps/LevelMapBehaviour.h"
#include "game/maps/MapScroll.h"
#include "game/maps/city/CityGate.h"
#include "game/maps/city/LevelButton.h"
#include "game/state/trees/WorldSetting.h"

namespace Corvex {

using CommandLibrary::CommandEnumerator;
using CommandLibrary::Commands;
using CommandLibrary::Ease;

REGISTER_COMPONENT(AvatarWalk)

LevelMapBehaviour& AvatarWalk::GetMap() const { return *GetComponent<LevelMapBehaviour>(); }

// After a level, the player's avatar walks along the road to the next level. If a closed gate is in front of that level, the avatar
// stops at the gate until the player opens it. Returns an empty value if the avatar stays where it is.
std::optional<AvatarWalk::Path> AvatarWalk::FindPath(const ProgressStruct& progress) const {
    constexpr int noGate = -1;
    LevelMapBehaviour& map = GetMap();
    const int gateBeforeWalk = GetComponent<LevelEntry>()->gateAtEntry;   // `noGate` if the avatar was standing at a level
    const auto getStandingPlace = [](const auto& buttonOrGate) { return buttonOrGate->GetAvatarAnchor().GetPosition(); };
    const int furthestUnlockedLevel = map.GetWorldSetting().GetCurrentLevel().GetIndex();
    const auto furthestButton = map.GetButton(furthestUnlockedLevel);
    if (!furthestButton || !map.GetAvatar()) return {};
    if (progress.closedGateReached) {   // the next level is still locked: the avatar walks from the won level to the gate
        const int closedGate = map.GetWorldSetting().GetReachedGate();
        const bool isAlreadyThere = closedGate == gateBeforeWalk;
        if (closedGate == noGate || isAlreadyThere) return {};
        return Path{getStandingPlace(furthestButton), getStandingPlace(map.GetGates().at(closedGate)), /*newLevel=*/nullptr};
    }
    // The next level was unlocked. The avatar walks there from the gate at which it was standing, or from the previous level.
    const int gateAtStart = progress.hasGateProgress ? progress.unlockedGateIndex : gateBeforeWalk;
    if (gateAtStart != noGate) {
        return Path{getStandingPlace(map.GetGates().at(gateAtStart)), getStandingPlace(furthestButton), furthestButton};
    }
    const auto previousButton = map.GetButton(furthestUnlockedLevel - 1);
    if (!previousButton) return {};
    return Path{getStandingPlace(previousButton), getStandingPlace(furthestButton), furthestButton};
}

// Moves the player's avatar back to where it stood before the level, so that WalkOn() can show how it walks on.
void AvatarWalk::PlaceAtStart(const ProgressStruct& progress) {
    const auto path = FindPath(progress);
    if (!path) return;
    GetMap().GetAvatar()->GetTransform().SetPosition(path->from);
    if (path->newLevel) path->newLevel->SetActiveAnimationMode(true);   // looks locked until WalkOn() unlocks it
}

// Shows how the player's avatar walks on after a level, while the map scrolls with it. If the path leads to the next level,
// that level is unlocked when the avatar arrives. The map stops scrolling when the player does something else, because
// `attention` is over then.
CommandEnumerator AvatarWalk::WalkOn(ProgressStruct progress, Attention attention) {
    constexpr double duration = 0.5;
    const auto path = FindPath(progress);
    if (!path) co_return;
    LevelMapBehaviour& map = GetMap();
    const auto avatar = map.GetAvatar();
    avatar->GetTransform().SetPosition(path->from);
    avatar->GetComponent<Engine::Drifting>()->SetEnabled(false);   // a drifting object may be drawn at half the frame rate
    co_yield Commands::Parallel(
        GetComponent<MapScroll>()->FocusView(attention, map.GetWorldSetting().GetCurrentLevel().GetIndex()),
        Commands::MoveBy(avatar, path->to - path->from, duration, Ease::InOutSin()));
    avatar->GetComponent<Engine::Drifting>()->SetEnabled(true);
    if (path->newLevel) co_yield path->newLevel->PlayUnlockAnimation();
}

}  // namespace Corvex
