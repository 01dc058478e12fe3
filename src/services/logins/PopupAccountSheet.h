#pragma once

#include <functional>
#include <string>

#include "engine/text/Text.h"
#include "game/backend/records/SyncRecords.h"
#include "game/popups/framework/PopupBase.h"

namespace Services {

// The popup of a login service, in which the player chooses an account.
class PopupAccountSheet : public Corvex::Zuzivaz::PopupBase {
public:
    using Chosen = std::function<void(const std::string& person)>;   // `person` is empty if the player has closed the popup

    static void Show(Corvex::ThirdPartyLoginTypes provider, Chosen chosen);

    float GetBgAlpha() const override { return 0.7f; }
    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void UpdatePopup(const Corvex::Zuzivaz::PopupData& newData) override;

private:
    void Choose(const std::string& personId);

    Engine::Handle<Engine::SceneObject> row;
    Engine::Handle<Engine::Transform> people;
    Engine::Handle<Engine::Text> question;
    std::shared_ptr<std::string> chosenPersonId;   // shared with the caller of Show(), who reads it when the popup closes
};

}  // namespace Services
