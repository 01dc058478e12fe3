#pragma once

#include <string>

#include "game/popups/framework/PopupBase.h"

namespace Corvex::Zuzivaz {

// Lets the player choose a language, which is used from the next start of the game.
class PopupLanguages : public PopupBase {
public:
    void OnLanguageSelected(const std::string& language);

    float GetBgAlpha() const override { return 0.6f; }
    void Describe(Engine::Fields& fields) override;

protected:
    void OnEnable() override;
    void OnDisable() override;

private:
    Engine::Handle<Engine::Transform> scrollView;
    Engine::Handle<Engine::SceneObject> itemTemplate;
    std::vector<Engine::Handle<Engine::SceneObject>> itemList;
};

}  // namespace Corvex::Zuzivaz
