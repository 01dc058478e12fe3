#pragma once

#include "game/maps/world/CitySign.h"
#include "game/popups/framework/PopupBase.h"

namespace Corvex::Zuzivaz {

struct StampEffectData : PopupDataBase {
    Engine::Handle<CitySign> signTemplate;   // the city's sign on the world map
    int landmarkIndex = 0;
};

// Shows how a city's sign gets the stamp of a new landmark. Closes by itself.
class StampEffect : public PopupBase {
public:
    bool GetPlayOpenSound() const override { return false; }
    bool GetPlayCloseSound() const override { return false; }
    float GetBgAlpha() const override { return 0.6f; }

    void Describe(Engine::Fields& fields) override;

protected:
    void UpdatePopup(const PopupData& newData) override;
    void OnEnable() override;
    void OnDisable() override;
    void OnCloseButton() override {}

private:
    CommandLibrary::CommandEnumerator Present();

    Engine::Handle<Engine::Transform> effect;   // parent of the sign's copy
    std::shared_ptr<StampEffectData> data;
    Engine::Handle<CitySign> signCopy;
};

}  // namespace Corvex::Zuzivaz
