#pragma once

#include "game/menu/UIPageBase.h"

namespace Corvex {

// Interface to the map on PageMaps. The map's class is in a higher layer, so this file can't use it directly.
class IMapOnPage {
public:
    virtual ~IMapOnPage() = default;
    virtual void SetWidth(float width) = 0;
};

// The page with the map. It is never locked.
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
