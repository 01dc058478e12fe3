#include "game/popups/messages/PopupErrorCode.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/foundation/hub/ManagersToCome.h"

namespace Corvex::Zuzivaz {

REGISTER_COMPONENT(PopupErrorCode)

void PopupErrorCode::Describe(Engine::Fields& fields) {
    PopupBase::Describe(fields);
    fields("messageText", messageText);
}

void PopupErrorCode::UpdatePopup(const PopupData& newData) {
    data = Expect<PopupErrorCodeData>(newData);
    if (data) messageText->SetText(data->errorCode.Localize(true));
}

void PopupErrorCode::FillViewAnalytics(AnalyticsDataDispatching::AnalyticsNavigationData& view) {
    if (!data) return;
    const ComposedErrorCode& error = data->errorCode;
    view.details.emplace_back("popup.errorCode", error.ToString());
    if (!error.originJsonData.is_null()) view.details.emplace_back("popup.errorJsonData", error.originJsonData.dump());
    if (const auto& request = error.originCFException) {
        view.details.emplace_back("popup.errorCFException.message", request->what());
        view.details.emplace_back("popup.errorCFException.responseCode", std::to_string(request->responseCode));
        view.details.emplace_back("popup.errorCFException.responseText", request->responseText);
    }
}

}  // namespace Corvex::Zuzivaz
