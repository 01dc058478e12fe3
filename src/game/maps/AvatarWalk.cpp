#include "game/maps/AvatarWalk.h"

#include "engine/graphics/Drifting.h"
#include "engine/scene/ComponentTypes.h"
#include "game/foundation/commands/Commands.h"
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

namespace {

constexpr int noGate = -1;

// Returns the place at which the player's avatar stands if it has reached a level or a gate on the map.
Engine::Vector3 GetStandingPlace(const auto& levelOrGate) { return levelOrGate->GetAvatarAnchor().GetPosition(); }

}  // namespace

// After a level, the player's avatar walks along the road to the next level. If a closed gate is in front of that level, the avatar
// stops at the gate until the player opens it. Returns an empty value if the avatar stays where it is.
std::optional<AvatarWalk::Path> AvatarWalk::FindPath(const ProgressStruct& progress) const {
    const int lastUnlockedLevel = GetMap().GetWorldSetting().GetCurrentLevel().GetIndex();
    const bool isOnMap = GetMap().GetButton(lastUnlockedLevel) && GetMap().GetAvatar();   // false if the map shows another city
    const bool wasAlreadyAtGate = progress.closedGateReached && !progress.closedGateReachedJustNow;   // and has won an old level
    if (!isOnMap || wasAlreadyAtGate) return {};
    return progress.closedGateReached ? FindPathToGate(lastUnlockedLevel) : FindPathToNewLevel(lastUnlockedLevel, progress);
}

// Returns the way of the player's avatar from the last level before a closed gate to the gate.
std::optional<AvatarWalk::Path> AvatarWalk::FindPathToGate(int levelBeforeGate) const {
    const int closedGate = GetMap().GetWorldSetting().GetReachedGate();
    if (closedGate == noGate) return {};
    const auto gate = GetMap().GetGates().at(closedGate);
    return Path{GetStandingPlace(GetMap().GetButton(levelBeforeGate)), GetStandingPlace(gate), /*newLevel=*/nullptr};
}

// Returns the way of the player's avatar to a level that was just unlocked. It usually starts at the level before. But if the
// player has just opened a gate between the two, the avatar was standing there.
std::optional<AvatarWalk::Path> AvatarWalk::FindPathToNewLevel(int newLevel, const ProgressStruct& progress) const {
    const auto newButton = GetMap().GetButton(newLevel);
    if (progress.hasGateProgress) {
        const auto openedGate = GetMap().GetGates().at(progress.unlockedGateIndex);
        return Path{GetStandingPlace(openedGate), GetStandingPlace(newButton), newButton};
    }
    const auto previousButton = GetMap().GetButton(newLevel - 1);
    if (!previousButton) return {};   // the first level of a city
    return Path{GetStandingPlace(previousButton), GetStandingPlace(newButton), newButton};
}

// Moves the player's avatar back to where it stood before the level, so that WalkOn() can show how it walks on.
void AvatarWalk::PlaceAtStart(const ProgressStruct& progress) {
    const auto path = FindPath(progress);
    if (!path) return;
    GetMap().GetAvatar()->GetTransform().SetPosition(path->from);
    if (path->newLevel) path->newLevel->SetMustLookLocked(true);   // until WalkOn() unlocks it
}

// After a level, shows how the player's avatar walks to the next level, which is then unlocked, or to a closed gate in front of it.
// The map scrolls with the avatar. `attention` ends when the player does something else, and the map stops scrolling then.
CommandEnumerator AvatarWalk::WalkOn(ProgressStruct progress, Attention attention) {
    constexpr double duration = 0.5;
    const auto path = FindPath(progress);
    if (!path) co_return;   // the avatar is already there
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
