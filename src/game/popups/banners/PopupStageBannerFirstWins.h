#pragma once

#include "game/popups/framework/PopupBase.h"

namespace Corvex {
class SnowGlobeItem;
}

namespace Corvex::Zuzivaz {

struct StageBannerFirstWinsData : PopupDataBase {
    int retryCount = 0;   // how often the player has lost the level
    std::function<void()> clickAction;
};

// Appears before levels that the player hasn't won yet, during the tournament of first wins. The snow globe shows how much the
// first win is worth: the more often the player has lost the level, the less. Disappears after two seconds, or after a tap.
class PopupStageBannerFirstWins : public PopupBase {
public:
    void OnBannerClicked();

    PoolableEventGroupTags GetEventGroup() const override { return PoolableEventGroupTags::StageBannerFirstWin; }
    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void UpdatePopup(const PopupData& newData) override;

private:
    Engine::Handle<SnowGlobeItem> snowGlobe;
    Engine::Handle<Engine::Button> bannerButton;
    std::function<void()> clickAction;
};

}  // namespace Corvex::Zuzivaz
