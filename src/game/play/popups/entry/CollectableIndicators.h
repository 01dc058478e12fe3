#pragma once

#include <vector>

#include "engine/graphics/Image.h"

namespace Corvex::Zuzivaz {

struct SouvenirAssets;

// A souvenir that the player can get in a level, with a mark if they already have it.
class CollectableIndicator : public Engine::Component {
public:
    void SetClaimed(bool isClaimed) { claimedObject->SetActive(isClaimed); }
    void UpdateIndicator(const SouvenirAssets& souvenirAsset);

    void Describe(Engine::Fields& fields) override;

private:
    Engine::Handle<Engine::Image> icon;
    Engine::Handle<Engine::SceneObject> claimedObject;
};

// The row of souvenirs that the player can get in a level of the selected city. The row begins at the object's own position, and
// the object is as wide as the row.
class CollectableIndicators : public Engine::Component {
public:
    void UpdateCollectables(const std::vector<int>& obtainableCollectables);   // indices of the souvenirs

    void Describe(Engine::Fields& fields) override;

private:
    static constexpr float DistanceBetweenItems = 135;

    void ShowPictures(const std::vector<int>& souvenirs);

    Engine::Handle<CollectableIndicator> indicatorTemplate;
    std::vector<Engine::Handle<CollectableIndicator>> currentIndicators;
};

}  // namespace Corvex::Zuzivaz
