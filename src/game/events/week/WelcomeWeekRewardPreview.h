#pragma once

#include <map>

#include "engine/animation/Animator.h"
#include "game/config/records/Bundle.h"
#include "game/popups/rewards/RewardItemCreator.h"

namespace Corvex::Zuzivaz {

// Shows what the final gift of the week contains so far. Today's part flies to this preview, and is counted when it arrives.
class WelcomeWeekRewardPreview : public Engine::Component {
public:
    void PreparePreview(const Bundle& gathered, const Bundle& arriving);   // `arriving` is a part of `gathered`
    void Open() { previewAnimator->SetTrigger("OpenRewardPreview"); }
    void OnArrived(GoodType type);
    void Close() { previewAnimator->SetTrigger("CloseRewardPreview"); }

    Engine::Handle<Engine::SceneObject> GetPlace(GoodType type) const;   // null if the good isn't shown

    static constexpr int ItemAmountInRow = 4, WidthPerLane = 90, HightPerLane = 120, Margin = 40;
    struct Lanes {
        int first, width;   // number of items in the first lane, and in the longest lane
        int count;
        Engine::Vector2 GetPanelSize() const;
    };
    static Lanes Arrange(int items);

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;

private:
    static void Show(RewardItemCreator& item, GoodType type, int amount);

    Engine::Handle<RewardItemCreator> itemCreatorPrefab;
    Engine::Handle<Engine::Transform> lane1, lane2, panel;
    Engine::Handle<Engine::Animator> previewAnimator;
    std::map<GoodType, Engine::Handle<RewardItemCreator>> createdObjects;
    Bundle goods;
};

}  // namespace Corvex::Zuzivaz
