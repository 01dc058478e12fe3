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

std::optional<AvatarWalk::Path> AvatarWalk::FindPath(const ProgressStruct& progress) const {
    LevelMapBehaviour& map = GetMap();
    const int current = map.GetWorldSetting().GetCurrentLevel().GetIndex();
    const int lastGate = GetComponent<LevelEntry>()->lastProgressAtGateIndex;
    const auto getPlace = [](const auto& thing) { return thing->GetAvatarAnchor().GetPosition(); };
    const auto button = map.GetButton(current);
    if (!button || !map.GetAvatar()) return {};
    if (progress.closedGateReached) {
        const int gate = map.GetWorldSetting().GetProgressAtGateIndex();
        if (gate == -1 || gate == lastGate) return {};
        return Path{getPlace(button), getPlace(map.GetGates().at(gate)), nullptr};
    }
    if (progress.hasGateProgress) return Path{getPlace(map.GetGates().at(progress.unlockedGateIndex)), getPlace(button), button};
    if (lastGate != -1) return Path{getPlace(map.GetGates().at(lastGate)), getPlace(button), button};
    const auto before = map.GetButton(current - 1);
    if (!before) return {};
    return Path{getPlace(before), getPlace(button), button};
}

void AvatarWalk::PlaceAtStart(const ProgressStruct& progress) {
    const auto path = FindPath(progress);
    if (!path) return;
    GetMap().GetAvatar()->GetTransform().SetPosition(path->from);
    if (path->newLevel) path->newLevel->SetActiveAnimationMode(true);
}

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
    if (path->newLevel) co_yield path->newLevel->GetUnlockAnimationCommand();
}

}  // namespace Corvex
