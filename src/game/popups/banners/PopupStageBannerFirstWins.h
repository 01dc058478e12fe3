#pragma once

#include "game/popups/framework/PopupBase.h"

namespace Corvex {
class SnowGlobeItem;
}

namespace Corvex::Zuzivaz {

struct StageBannerFirstWinsData : PopupDataBase {
    int retryCount = 0;
    std::function<void()> clickAction;
};

// Shows, before a level that was lost before, what its first win is worth by now. A tap sends it away.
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
