#pragma once

#include "game/menu/UIPageBase.h"
#include "game/store/page/Store.h"

namespace Corvex {

// The page with the shop. It is never locked. When the player leaves it, the list of products is collapsed again.
class PageStore : public UIPageBase {
public:
    void FocusOn(Purchasable::ShopFocus focus);
    void SetScrollValue(float value) { store->SetScrollValue(value); }

    int GetMinAbsLevel() const override { return -1; }
    void OnScreenScrolledIn() override;
    void OnScreenScrolledOut() override;
    void Describe(Engine::Fields& fields) override;

protected:
    void OnStart() override;

private:
    Engine::Handle<Purchasable::Store> store;
    bool itemsBought = false;   // the player has bought something since the page came into view
};

}  // namespace Corvex
