#include "game/popups/messages/PopupErrorCode.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/analytics/records/AppRecords.h"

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
    auto& details = view.GetDataDict();
    details["popup.errorCode"] = error.ToString();
    if (!error.originJsonData.is_null()) details["popup.errorJsonData"] = error.originJsonData.dump();
    if (const auto& request = error.originCFException) {
        details["popup.errorCFException.message"] = request->what();
        details["popup.errorCFException.responseCode"] = request->responseCode;
        details["popup.errorCFException.responseText"] = request->responseText;
    }
}

}  // namespace Corvex::Zuzivaz
