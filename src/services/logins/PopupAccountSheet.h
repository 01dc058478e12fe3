#pragma once

#include <functional>
#include <string>

#include "engine/text/Text.h"
#include "game/backend/records/SyncRecords.h"
#include "game/popups/framework/PopupBase.h"

namespace Services {

// The sheet on which a login service asks who is there.
class PopupAccountSheet : public Corvex::Zuzivaz::PopupBase {
public:
    using Chosen = std::function<void(const std::string& person)>;   // empty: he left

    static void Show(Corvex::ThirdPartyLoginTypes provider, Chosen chosen);

    float GetBgAlpha() const override { return 0.7f; }
    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void UpdatePopup(const Corvex::Zuzivaz::PopupData& newData) override;

private:
    Engine::Handle<Engine::SceneObject> row;
    Engine::Handle<Engine::Transform> people;
    Engine::Handle<Engine::Text> question;
    std::shared_ptr<std::string> person;   // who was chosen
};

}  // namespace Services
