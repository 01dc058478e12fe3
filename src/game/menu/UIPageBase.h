#pragma once

#include <string>

#include "engine/graphics/Canvas.h"
#include "engine/text/Text.h"
#include "game/foundation/logging/Assert.h"
#include "game/foundation/settings/Setting.h"
#include "game/widgets/layout/IResizable.h"

namespace Corvex {

// A page of the main menu. BottomUi shows one page at a time, and tells pages when they have come into view or are left.
// Some pages are locked until the player has reached a certain level.
class UIPageBase : public Engine::Component, public Zuzivaz::IResizable {
public:
    virtual int GetMinAbsLevel() const { return 0; }           // number of the level that unlocks the page
    virtual std::string GetBlockText() const { return {}; }    // text on the locked page
    virtual void OnScreenScrolledIn() {}
    virtual void OnScreenScrolledOut() {}

    void SetShown(bool isShown);   // hidden pages aren't drawn, and take no touches
    float GetWidth() const { return width; }
    void SetWidth(float newWidth);

    void ResizeUI() override;
    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override { ASSERT_PRESENT(canvasGroup); }
    void OnStart() override;
    virtual void OnProgressChanged(const SettingTexts& changes);
    virtual void OnWidthChanged() {}

    Engine::Handle<Engine::CanvasGroup> canvasGroup;
    Engine::Handle<Engine::RectTransform> scrollContent, scrollView;
    Engine::Handle<Engine::SceneObject> blockObject;   // covers the page while it is locked
    Engine::Handle<Engine::Text> blockText;

private:
    bool IsReached() const;

    float width = 0;
};

}  // namespace Corvex
