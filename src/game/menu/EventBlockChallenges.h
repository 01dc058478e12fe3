#pragma once

#include <vector>

#include "game/menu/EventBlock.h"

namespace Corvex {

namespace Zuzivaz {
class ChallengeItem;
}

// The daily tasks whose rewards the player hasn't taken yet.
class EventBlockChallenges : public EventBlock {
public:
    bool IsReached() const override;
    int GetFirstLevel() const override;
    void Refresh() override;
    int GetClaimableCount() const override;

    void Describe(Engine::Fields& fields) override;

private:
    Engine::Handle<Zuzivaz::ChallengeItem> itemTemplate;
    Engine::Handle<Engine::Transform> list;
    Engine::Handle<Engine::SceneObject> description;   // tells that there will be new tasks tomorrow
    std::vector<Engine::Handle<Zuzivaz::ChallengeItem>> rows;   // also the hidden ones, which are used again
};

}  // namespace Corvex
