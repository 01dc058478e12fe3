#pragma once

#include <map>
#include <vector>

#include "game/popups/framework/PopupBase.h"
#include "game/popups/rewards/RewardItemCreator.h"

namespace Corvex::Zuzivaz {

struct GiftBoxPreviewData : PopupDataBase {
    std::map<GoodType, int> list;
    bool isBrand = false;
};

// Shows what is in a gift box that the player can't open yet.
class PopupBattlePassPreview : public PopupBase {
public:
    float GetBgAlpha() const override { return 0.75f; }

    void Describe(Engine::Fields& fields) override;

protected:
    void UpdatePopup(const PopupData& newData) override;

private:
    void ShowGoods(const std::vector<std::pair<GoodType, int>>& goods);

    Engine::Handle<RewardItemCreator> itemTemplate;
    Engine::Handle<Engine::SceneObject> brandBox, standardBox;
    std::vector<Engine::Handle<Engine::Transform>> lanes;   // the rows, from top to bottom
    // The panel's height is the height of the rows plus heightAbove.
    Engine::Handle<Engine::Transform> panel;
    float heightAbove = 0;
    std::vector<Engine::Handle<RewardItemCreator>> createdObjects;
};

}  // namespace Corvex::Zuzivaz
