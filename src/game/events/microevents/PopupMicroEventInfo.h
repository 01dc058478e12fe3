#pragma once

#include <memory>
#include <vector>

#include "engine/graphics/Image.h"
#include "engine/text/Text.h"
#include "game/config/liveops/MicroEvent.h"
#include "game/popups/framework/PopupBase.h"

namespace Corvex::Zuzivaz {

struct MicroEventInfoPopupData : PopupDataBase {
    std::shared_ptr<const MicroEvent> config;
};

// Explains a micro event.
class PopupMicroEventInfo : public PopupBase {
public:
    float GetBgAlpha() const override { return 0.75f; }
    void Describe(Engine::Fields& fields) override;

protected:
    void UpdatePopup(const PopupData& newData) override;

private:
    static MicroEvent::InfoTags GetTags(const MicroEvent& microEvent);

    Engine::Handle<Engine::Image> popupImage;
    std::vector<Engine::Handle<Engine::Text>> infoTexts;   // one for each of infoTag1 to infoTag4
    Engine::Handle<Engine::Text> timeText, lastText;
};

}  // namespace Corvex::Zuzivaz
