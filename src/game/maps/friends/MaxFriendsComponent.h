#pragma once

#include "engine/scene/Transform.h"

namespace Corvex {

// Friends in a row: they lie on each other until a tap spreads them. It shows as many as there is room for.
class MaxFriendsComponent : public Engine::Component {
public:
    enum class Side { Left, Right };   // to which it opens

    void SetSide(Side newSide);
    void Add(Engine::Transform& friendTag);
    void UpdateVisibility();           // after one has come or gone

    bool IsEmpty() const { return friendCount == 0; }
    bool IsPile() const { return friendCount > 1; }
    bool IsFoldedOut() const { return isFoldedOut; }
    void SetFoldedOut(bool isOut);
    void InstantFoldIn();

    void Describe(Engine::Fields& fields) override;

private:
    float GetSpacing() const { return spacing; }
    void SetSpacing(float newSpacing);

    static constexpr float closedSpacing = 10, openSpacing = 76;

    int maxCount = 5;
    Side side = Side::Left;
    Engine::Handle<Engine::Transform> arrow;   // points to where the others will go

    int friendCount = 0;
    bool isFoldedOut = false;
    float spacing = closedSpacing;
    Engine::RunningRoutine unfolding;
};

}  // namespace Corvex
