#pragma once

#include <vector>

#include "engine/graphics/Image.h"

namespace Corvex::Zuzivaz {

struct SouvenirAssets;

// One souvenir that a level can give, with a mark if the player has it.
class CollectableIndicator : public Engine::Component {
public:
    void SetClaimed(bool isClaimed) { claimedObject->SetActive(isClaimed); }
    void UpdateIndicator(const SouvenirAssets& souvenirAsset);

    void Describe(Engine::Fields& fields) override;

private:
    Engine::Handle<Engine::Image> icon;
    Engine::Handle<Engine::SceneObject> claimedObject;
};

// The row of those of the selected city. It begins at its place; who wants it in the middle places it by its width.
class CollectableIndicators : public Engine::Component {
public:
    void UpdateCollectables(const std::vector<int>& obtainableCollectables);   // souvenirs, by their index

    void Describe(Engine::Fields& fields) override;

private:
    static constexpr float DistanceBetweenItems = 135;

    Engine::Handle<CollectableIndicator> indicatorTemplate;
    std::vector<Engine::Handle<CollectableIndicator>> currentIndicators;
};

}  // namespace Corvex::Zuzivaz
