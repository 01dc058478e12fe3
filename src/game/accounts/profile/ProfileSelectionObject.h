#pragma once

#include <functional>

#include "engine/graphics/Image.h"
#include "engine/text/Text.h"
#include "engine/ui/Button.h"
#include "game/config/records/SmallSections.h"

namespace Corvex {

// A picture or frame in its list. A tap uses it, buys it, or tells what unlocks it.
class ProfileSelectionObject : public Engine::Component {
public:
    bool UpdateWithData(const ProfileSelectionData& data, std::function<void()> updateAction,
                        std::function<void()> onInsufficientFunds);   // false: it can't be shown
    void UpdateButton();

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;

private:
    void OnButton();
    void OnUseButtonClicked();
    void OnBuyButtonClicked();
    void Buy();
    void OnLockedButtonClicked();

    Engine::Handle<Engine::Image> picture, frame;
    Engine::Handle<Engine::Text> description;
    Engine::Handle<Engine::Button> button;
    Engine::Handle<Engine::SceneObject> lockedImage, selectedBG, newGO;
    ProfileSelectionData data;
    std::function<void()> updateAction, onInsufficientFunds;
};

}  // namespace Corvex
