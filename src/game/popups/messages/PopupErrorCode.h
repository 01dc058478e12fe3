#pragma once

#include "engine/text/Text.h"
#include "game/backend/ComposedErrorCode.h"
#include "game/popups/framework/PopupBase.h"

namespace Corvex::Zuzivaz {

struct PopupErrorCodeData : PopupDataBase {
    explicit PopupErrorCodeData(ComposedErrorCode errorCode) : errorCode(std::move(errorCode)) {}

    ComposedErrorCode errorCode;
};

// Tells the player that a request to the server failed. Shows an error code for the support team.
class PopupErrorCode : public PopupBase {
public:
    float GetBgAlpha() const override { return 0.6f; }
    void Describe(Engine::Fields& fields) override;

protected:
    void UpdatePopup(const PopupData& newData) override;
    void FillViewAnalytics(AnalyticsDataDispatching::AnalyticsNavigationData& view) override;

private:
    Engine::Handle<Engine::Text> messageText;
    std::shared_ptr<PopupErrorCodeData> data;
};

}  // namespace Corvex::Zuzivaz
