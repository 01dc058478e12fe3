#pragma once

#include "engine/text/Text.h"
#include "game/popups/framework/PopupBase.h"

namespace Corvex::Zuzivaz {

struct StageBannerData : PopupDataBase {
    explicit StageBannerData(std::string text) : text(std::move(text)) {}

    std::string text;
};

// Shows a short text across the board, for example while the board is being shuffled.
class PopupStageBanner : public PopupBase {
public:
    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void UpdatePopup(const PopupData& newData) override;

private:
    Engine::Handle<Engine::Text> bannerText;
};

}  // namespace Corvex::Zuzivaz
