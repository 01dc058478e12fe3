#pragma once

#include <memory>
#include <optional>

#include "engine/scene/Component.h"
#include "game/foundation/commands/CommandDelegate.h"
#include "game/words/WorldLevelIndex.h"

namespace Corvex {

class LevelMapBehaviour;

namespace Zuzivaz {
class LevelData;
struct LevelContext;
}  // namespace Zuzivaz

// The way from the map into a level: the popup before it, or the one for who has no life left; then, behind the bushes, the
// board is laid out.
class LevelEntry : public Engine::Component {
public:
    using LevelRef = std::shared_ptr<Zuzivaz::LevelData>;
    using ContextRef = std::shared_ptr<Zuzivaz::LevelContext>;

    void ShowPlayPU(LevelRef level, ContextRef context, bool force);   // forced: also while the map is busy
    bool PlayCurrentLevel();
    void PlayWorldLevel(int levelIndex);        // or what opens the gate before it
    static int CalculateWatermarkCount(const Zuzivaz::LevelData& level, const Zuzivaz::LevelContext& context);

    // The level that was entered, until the way back from it is over; and the gate at which the player stood then, or -1.
    std::optional<int> levelIndex;
    int lastProgressAtGateIndex = -1;

protected:
    void OnCreate() override;

private:
    LevelMapBehaviour& GetMap() const;
    void ShowMissingHearts(LevelRef level, ContextRef context);
    static void GiveBackBoosts(const Zuzivaz::LevelContext& context);
    void EnterLevel(LevelRef level, ContextRef context);
    CommandLibrary::CommandEnumerator Enter(LevelRef level, ContextRef context);
};

}  // namespace Corvex
