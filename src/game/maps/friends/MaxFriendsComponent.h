#pragma once

#include "engine/scene/Transform.h"

namespace Corvex {

// A row of friends, of which at most `maxCount` are visible. While the row is folded, they overlap. A tap spreads them out.
class MaxFriendsComponent : public Engine::Component {
public:
    enum class Side { Left, Right };   // to which side the row extends

    void SetSide(Side newSide);
    void Add(Engine::Transform& picture);
    void UpdateVisibility();           // call this after adding or removing friends

    bool IsEmpty() const { return friendCount == 0; }
    bool IsPile() const { return friendCount > 1; }
    bool IsSpreadOut() const { return isSpreadOut; }
    void SetSpreadOut(bool isWanted);
    void FoldInstantly();

    void Describe(Engine::Fields& fields) override;

private:
    float GetSpacing() const { return spacing; }
    void SetSpacing(float newSpacing);
    void UpdateArrow();

    static constexpr float overlappingSpacing = 10, wideSpacing = 76;

    int maxCount = 5;
    Side side = Side::Left;
    Engine::Handle<Engine::Transform> arrow;   // shows in which direction a tap moves the row

    int friendCount = 0;
    bool isSpreadOut = false;
    float spacing = overlappingSpacing;
    Engine::RunningRoutine spreading;
};

}  // namespace Corvex
