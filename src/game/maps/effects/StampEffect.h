#pragma once

#include "game/maps/world/CitySign.h"
#include "game/popups/framework/PopupBase.h"

namespace Corvex::Zuzivaz {

struct StampEffectData : PopupDataBase {
    Engine::Handle<CitySign> signTemplate;   // of the world map
    int landmarkIndex = 0;
};

// The city's sign comes down and gets the stamp of a new landmark. It closes by itself.
class StampEffect : public PopupBase {
public:
    bool GetPlayOpenSound() const override { return false; }
    bool GetPlayCloseSound() const override { return false; }   // the sign has left by then
    float GetBgAlpha() const override { return 0.6f; }

    void Describe(Engine::Fields& fields) override;

protected:
    void UpdatePopup(const PopupData& newData) override;
    void OnEnable() override;
    void OnDisable() override;
    void OnCloseButton() override {}

private:
    CommandLibrary::CommandEnumerator Present();

    Engine::Handle<Engine::Transform> effect;   // where the sign hangs
    std::shared_ptr<StampEffectData> data;
    Engine::Handle<CitySign> sign;
};

}  // namespace Corvex::Zuzivaz
