#pragma once

#include "engine/text/Text.h"
#include "game/popups/framework/PopupBase.h"
#include "game/state/storage/ConflictDialogs.h"

namespace Corvex::Zuzivaz {

struct ProgressSelectPuData : PopupDataBase {
    ProgressSelectData choice;
};

// Lets the player keep the state of this device or take that of the cloud. Whoever picks the one that is behind is asked
// again first, and comes back here if he changes his mind.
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

    Data TakeData();   // once, when the player has chosen
    static void Confirm(const Data& data, const char* header, std::string text, void (*select)(const Data& data));
    static void SelectLocal(const Data& data);
    static void SelectOther(const Data& data);

    Engine::Handle<Engine::Text> localText, otherText;
    Engine::Handle<Engine::Button> localButton, otherButton;
    Data data;
};

}  // namespace Corvex::Zuzivaz
