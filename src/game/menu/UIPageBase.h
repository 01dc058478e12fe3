#pragma once

#include <string>

#include "engine/graphics/Canvas.h"
#include "engine/text/Text.h"
#include "game/foundation/logging/Assert.h"
#include "game/foundation/settings/Setting.h"
#include "game/widgets/layout/IResizable.h"

namespace Corvex {

// A page of the main menu. The bottom bar lays all pages side by side, and tells one when it has come to rest in view, and
// when the player has left it. Some are locked until the player has reached a level.
class UIPageBase : public Engine::Component, public Zuzivaz::IResizable {
public:
    virtual int GetMinAbsLevel() const { return 0; }           // the level from which it is open
    virtual std::string GetBlockText() const { return {}; }    // what its lock says
    virtual void OnScreenScrolledIn() {}
    virtual void OnScreenScrolledOut() {}

    void SetShown(bool isShown);   // what is out of view is neither drawn nor touched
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
