#pragma once

#include <functional>

#include "engine/graphics/Image.h"
#include "engine/text/Text.h"
#include "engine/ui/Button.h"
#include "game/config/records/SmallSections.h"
#include "game/store/purchases/GoldOffer.h"

namespace Corvex {

// A picture or frame in a list. A tap uses it, buys it, or explains how to unlock it.
class ProfileSelectionObject : public Engine::Component {
public:
    // Returns false if the entry can't be shown.
    bool UpdateWithData(const ProfileSelectionData& data, std::function<void()> updateAction,
                        std::function<void(int price)> onInsufficientFunds);
    void UpdateButton();
    bool IsMarkedAsNew() const { return newGO->IsActiveSelf(); }

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;

private:
    void ShowPreview();
    void OnButton();
    void OnUseButtonClicked();
    void OnBuyButtonClicked();
    GoldOffer MakeOffer() const;
    void Buy(const GoldOffer& offer);
    void OnLockedButtonClicked();

    Engine::Handle<Engine::Image> picture, frame;
    Engine::Handle<Engine::Text> description;
    Engine::Handle<Engine::Button> button;
    Engine::Handle<Engine::SceneObject> lockedImage, selectedBG, newGO;
    ProfileSelectionData data;
    std::function<void()> updateAction;
    std::function<void(int price)> onInsufficientFunds;
};

}  // namespace Corvex
