#pragma once

#include "engine/text/Text.h"
#include "game/popups/framework/PopupBase.h"
#include "game/state/storage/ConflictDialogs.h"

namespace Corvex::Zuzivaz {

struct ProgressSelectPuData : PopupDataBase {
    ProgressSelectData choice;
};

// Lets the player keep the progress of this device, or replace it with the progress from the cloud. If they choose the
// lower progress, they must confirm the choice.
class PopupProgressSelection : public PopupBase {
public:
    void OnLocal();
    void OnCloud();

    float GetBgAlpha() const override { return 0.6f; }
    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void OnDisable() override;
    void UpdatePopup(const PopupData& newData) override;

private:
    using Data = std::shared_ptr<ProgressSelectPuData>;

    Data CloseAndTakeData();   // returns null if the player has already chosen
    static void AskToConfirm(const Data& data, const char* header, std::string text, void (*onConfirmed)(const Data& data));
    static void KeepLocal(const Data& data);
    static void KeepCloud(const Data& data);

    Engine::Handle<Engine::Text> localText, otherText;
    Engine::Handle<Engine::Button> localButton, otherButton;
    Data data;
};

}  // namespace Corvex::Zuzivaz
