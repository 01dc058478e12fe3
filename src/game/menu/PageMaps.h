#pragma once

#include "game/menu/UIPageBase.h"

namespace Corvex {

// What the menu asks of the map that lies in its page.
class IMapOnPage {
public:
    virtual ~IMapOnPage() = default;
    virtual void SetWidth(float width) = 0;
};

// The page with the levels, in the middle of the menu. It is never locked.
class PageMaps : public UIPageBase {
public:
    bool IsScrolledIn() const { return isScrolledIn; }

    int GetMinAbsLevel() const override { return -1; }
    void OnScreenScrolledIn() override;
    void OnScreenScrolledOut() override { isScrolledIn = false; }

    void Describe(Engine::Fields& fields) override;

protected:
    void OnWidthChanged() override;

private:
    Engine::Handle<IMapOnPage> levelMap;
    bool isScrolledIn = true;
};

}  // namespace Corvex
